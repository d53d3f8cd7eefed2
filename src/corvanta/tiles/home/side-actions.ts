import market from '@tabler/icons/outline/building-store.svg?raw';
import lifebuoy from '@tabler/icons/outline/lifebuoy.svg?raw';
import logout from '@tabler/icons/outline/logout.svg?raw';
import { html } from 'lit-html';
import { gotoPage, showSupport } from '../../../lib/shell';
import { busy, icon, View } from '../../../lib/views';
import type { HomeMenuEntry } from '../../views';
import { closeSideMenu, sideMenu } from '../../views/side-menu';
import { goToStudentId, logOut, personalDetails } from './entries';

const actions: readonly HomeMenuEntry[] = [
  ...personalDetails,
  { left: 'Market place', icon: market, action: () => gotoPage('corvanta_market_place_tile') },
  { left: 'Support', icon: lifebuoy, action: showSupport },
  { left: 'Logout', icon: logout, action: logOut },
];

export function openSideMenu(logo?: string) {
  sideMenu({ collectionView: new SideActions({}), logo }).on('click:studentstreamsidemenucardclick', () => leaveFor(goToStudentId));
}

class SideActions extends View {
  static override tag = 'nav';
  static override className = 'rows';

  override template() {
    return actions.map(({ left, icon: picture, action }) => html`
      <button type="button" @click=${(click: Event) => busy(click, () => leaveFor(action))}>${icon(picture!)}<span>${left}</span></button>`);
  }
}

function leaveFor(action?: () => unknown) {
  closeSideMenu();
  return action?.();
}
