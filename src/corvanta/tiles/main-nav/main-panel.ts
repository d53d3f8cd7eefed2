/*
 * Draws the bar from shared state and draws it again when the address, the current user or the
 * person's own member record changes. Links travel back up: the menu that insertMenu places calls
 * redirect on this view, which passes the route to the tile. The menu gets a function instead of a
 * finished list, so its entries are worked out from the address each time the menu itself is
 * drawn.
 */
import hamburger from '@tabler/icons/outline/menu-2.svg?raw';
import { html, nothing } from 'lit-html';
import { vent } from '../../../lib/data';
import { isSignedIn, logoutUser } from '../../../lib/session';
import { addressHistory, type Given } from '../../../lib/shell';
import { avatar, busy, icon, View } from '../../../lib/views';
import { portfolioMenuPath, userTypeOf } from '../../navigation';
import { ownMember, shared } from '../../state';
import { brandImage, brandTitle, imageSource } from '../../views';
import { menuHeadings, placeSections, propertySections, whereabouts } from './menus';
import { insertMenu, type MenuEntry } from './navigation-menu';
import { openPlace, subRoutesOf } from './open-place';

/** The bar above every page of the staff's portal. */
export class CorvantaMainNavTileMainNavPanelView extends View<Given> {
  static override tag = 'header';
  static override className = 'portal-bar';

  override onShow() {
    this.listenTo(vent, 'trigger:corvanta:ready', this.followUser);
    // The place name under the brand title comes from the address.
    this.listenTo(addressHistory, 'change', this.redraw);
    this.followUser();
  }

  override template() {
    return html`
      <div class="navigation-top">
        <button type="button" class="round responsive-menu" aria-label="Portfolios" popovertarget="portfolioBar">${icon(hamburger)}</button>
        <a class="brand" href=${userTypeOf(shared.currentUser) ? portfolioMenuPath : '/'}>
          ${brandImage()}<span>${brandTitle()}<small>${openPlace()?.text('name')}</small></span>
        </a>
      </div>
      ${this.roleMenu()}
      ${isSignedIn() ? this.account() : nothing}`;
  }

  /**
   * Called by the role menu with a route that has no leading slash, such as "posts/corporate/4".
   */
  redirect(route: string) {
    this.options.tile.trigger('trigger:click:redirect', route);
  }

  /**
   * Runs on show and again at "trigger:corvanta:ready", because the current user may not be there
   * the first time.
   */
  private followUser() {
    if (shared.currentUser) this.listenTo(shared.currentUser, 'sync', this.redraw);
    this.listenTo(ownMember(), 'sync', this.redraw); // The picture comes later.
    this.redraw();
  }

  /**
   * The heading is also the key under which the menu is placed, so PropertyManager and TeamMember,
   * which share a heading, share a menu. An unknown or missing role gives nothing.
   */
  private roleMenu() {
    const heading = menuHeadings[shared.currentUserType ?? ''];
    return heading ? insertMenu(this, () => roleEntries(heading), heading) : nothing;
  }

  private account() {
    const member = ownMember();
    // Either name may be missing: trim then takes away the space left over, and with both missing
    // the name is empty.
    const name = `${member.get('firstname') ?? ''} ${member.get('lastname') ?? ''}`.trim();
    return html`
      <button type="button" class="account veska-corvanta-main-account-nav" popovertarget="ownAccountMenu">
        <span>${name}</span>${avatar(name, member.related('image') && imageSource(member))}
      </button>
      <div class="account-menu" id="ownAccountMenu" popover>
        <p>${member.get('email')}</p>
        <button type="button" @click=${(event: Event) => busy(event, openAccount)}>My account</button>
        <button type="button" @click=${(event: Event) => busy(event, logoutUser)}>Sign out</button>
      </div>`;
  }
}

/**
 * On "/events/corporate/property/7" this gives seven entries: the heading, four sections and two
 * for the property. Where no property is open it gives five.
 */
function roleEntries(heading: string): MenuEntry[] {
  // Sub-routes are asked for per section, since without an open place "residents" can get none
  // where "posts" gets the last place.
  const links = (named: { [section: string]: string }) =>
    Object.entries(named).map(([baseRoute, name]) => ({ name, baseRoute, subRoutes: subRoutesOf(baseRoute) }));
  const ofProperty = whereabouts().property
    ? links(propertySections).map((link, position) => ({ ...link, beginsGroup: position === 0 }))
    : [];
  return [{ name: heading, isSubTitle: true }, ...links(placeSections), ...ofProperty];
}

/**
 * The account screen is loaded at the click, not along with the bar.
 */
const openAccount = async () => (await import('../../views/account')).showAccountSettings();
