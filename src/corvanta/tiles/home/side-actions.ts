/*
 * Fills the side menu with the rows of `sidemenuItems` and opens it. Rows and card both leave
 * through `leaveFor`, so the menu is closed whichever is pressed.
 */
import { html } from 'lit-html';
import { busy, icon, View } from '../../../lib/views';
import { shared } from '../../state';
import { closeSideMenu, sideMenu } from '../../views/side-menu';
import { goToAccount, goToStudentId, sidemenuItems } from './entries';

export function openSideMenu(logo?: string) {
  sideMenu({ collectionView: new SideActions({}), logo }).on('click:studentstreamsidemenucardclick', () =>
    leaveFor(shared.resident ? goToStudentId : goToAccount),
  );
}

class SideActions extends View {
  static override tag = 'nav';
  static override className = 'rows';

  override template() {
    return sidemenuItems().map(
      ({ left, icon: picture, action }) => html`
      <button type="button" @click=${(click: Event) => busy(click, () => leaveFor(action))}>${icon(picture!)}<span>${left}</span></button>`,
    );
  }
}

/**
 * Closes the menu before the action runs, and returns the action's result so that `busy` receives
 * it.
 */
function leaveFor(action?: () => unknown) {
  closeSideMenu();
  return action?.();
}
