import barrier from '@tabler/icons/outline/barrier-block.svg?raw';
import { html } from 'lit-html';
import { config } from '../../lib/config';
import { leavePage, screens } from '../../lib/shell';
import { emptyState, View } from '../../lib/views';
import { allPromise, shared } from '../state';
import { adornMenus, brandTitle } from '../views';

class NotAvailable extends View {
  private readonly menus = adornMenus(this, { title: brandTitle() });

  override onShow() {
    if (config.isApp && shared.currentUser) this.menus.renderAdornMenus();
  }

  override template() {
    return emptyState({
      picture: barrier,
      text: `This part of the ${config.isApp ? 'app' : 'portal'} is not available yet.`,
      actions: html`<button type="button" class="button secondary" @click=${config.isApp ? leavePage : leavePortalPage}>Back</button>`,
    });
  }
}

function leavePortalPage() {
  if (document.referrer.startsWith(`${location.origin}/`) && history.length > 1) history.back();
  else location.assign('/');
}

/** What every tile shows that has its record but no screens yet. */
export default screens({
  // Only the bars of the app depend on who is looking.
  needs: { role: () => config.isApp && allPromise() },
  routes: { '': NotAvailable },
});
