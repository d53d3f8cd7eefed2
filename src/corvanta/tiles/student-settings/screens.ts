/*
 * Draws the settings screen: a switch for push notifications where the configuration has them,
 * rows that lead to the profile and to logout, and the version. The switch starts from the wish
 * that SNS holds and hands changes back to it. Where the phone turns out not to be registered, the
 * box is written back to off.
 */
import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import logout from '@tabler/icons/outline/logout.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { CheckBox } from '../../../lib/controls';
import { SNS } from '../../../lib/session/push';
import { gotoPage, screens } from '../../../lib/shell';
import { icon, showMessage, View } from '../../../lib/views';
import { device } from '../../../platform/device';
import type { Property } from '../../places';
import { roleOrLogout, shared } from '../../state';
import { adornMenus, ProjectIcons } from '../../views';
import './settings.css';

class CorvantaStudentSettingsTileStudentSettingsView extends View<{ property: Property }> {
  static override className = 'student-settings';

  override onShow() {
    adornMenus(this, { title: 'Settings' }).renderAdornMenus();
  }

  override template() {
    return html`
      <h1 class="in-title-bar">Settings</h1>
      ${config.registerSns ? html`<div class="card">${this.place('push', () => pushSwitch(this.options.property))}</div>` : nothing}
      <nav class="card rows" aria-label="Account">
        ${row('Profile', ProjectIcons.iconUser, 'corvanta_student_profile_tile', icon(chevron))}${row('Logout', logout, 'logout')}
      </nav>
      <p class="quiet">Version ${config.version}</p>`;
  }
}

/**
 * Logout is a page like the profile, so both rows need no more than gotoPage. The end of a row is
 * optional: Profile gets a chevron there, Logout nothing.
 */
const row = (name: string, sign: string, page: string, end: unknown = nothing) =>
  html`<button type="button" @click=${() => gotoPage(page)}>${icon(sign)}<span>${name}</span>${end}</button>`;

/**
 * The box is returned without waiting for the registration, so the screen does not hang on it. If
 * that later resolves to false, the box changes under the person's eyes.
 */
function pushSwitch(property: Property) {
  const box = new CheckBox({
    label: 'Push notifications',
    notes: `Alerts, notices and welfare checks from ${property.get('name') || 'your property'}.`,
    value: SNS.isWanted(),
    confirmUnCheck: 'Alerts and welfare checks will no longer reach this phone. Do you want to turn notifications off?',
  });
  // Nobody must rely on welfare checks that their phone refuses. Without a connection it says nothing.
  if (SNS.isWanted() && device.isOnline()) void SNS.register().then(isRegistered => isRegistered || box.write(0));
  // When the box is ticked, SNS.want(true) is asked. If it resolves to false, the box goes back to
  // 0 before the alert explains why.
  return box.on('trigger:coreCheckBoxChange', async () => {
    if (await SNS.want(!!box.value)) return;
    box.write(0);
    showMessage('alert', 'Notifications could not be turned on. Please check that your phone allows them for this app.');
  });
}

/**
 * The view is made inside the function, so currentProperty is read when the route opens and not
 * when the module loads.
 */
export default screens({
  title: 'Settings',
  needs: { roleOrLogout },
  routes: { '': () => new CorvantaStudentSettingsTileStudentSettingsView({ property: shared.currentProperty }) },
});
