import hamburger from '@tabler/icons/outline/menu-2.svg?raw';
import { html, nothing } from 'lit-html';
import { vent } from '../../../lib/data';
import { isSignedIn, logoutUser, session } from '../../../lib/session';
import { addressHistory, type Given } from '../../../lib/shell';
import { avatar, busy, icon, View } from '../../../lib/views';
import { makeSubRoutes, userTypeOf } from '../../navigation';
import { shared } from '../../state';
import { brandImage, brandTitle, imageSource } from '../../views';
import { menuHeadings, portfolioMenuPath, propertySections, raising, sections, whereabouts } from './menus';

/** The bar above every page of the staff's portal. */
export class CorvantaMainNavTileMainNavPanelView extends View<Given> {
  static override tag = 'header';
  static override className = 'portal-bar';

  override onShow() {
    this.listenTo(addressHistory, 'change', this.redraw);
    this.listenTo(vent, 'trigger:corvanta:ready', this.followUser);
    this.followUser();
  }

  override template() {
    return html`
      <div class="navigation-top">
        <button type="button" class="round responsive-menu" aria-label="Portfolios" popovertarget="portfolioBar">${icon(hamburger)}</button>
        <a class="brand" href=${userTypeOf(shared.currentUser) ? portfolioMenuPath : '/'}>${brandImage()}${brandTitle()}</a>
      </div>
      ${this.roleMenu()}
      ${isSignedIn() ? this.account() : nothing}`;
  }

  /** On a phone the menu may be longer than the screen. */
  override afterRender() {
    this.el.querySelector('nav [aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  private followUser() {
    if (shared.currentUser) this.listenTo(shared.currentUser, 'sync', this.redraw);
    if (shared.member) this.listenTo(shared.member, 'sync', this.redraw); // The picture comes later.
    this.redraw();
  }

  /** Each section opens for the portfolio or property that is open now. */
  private roleMenu() {
    const heading = menuHeadings[shared.currentUserType ?? ''];
    if (!heading) return nothing;
    const { section: open, property } = whereabouts();
    const scope = open in sections ? makeSubRoutes() : property ? makeSubRoutes().slice(0, 3) : [];
    const links = (named: { [section: string]: string }) =>
      Object.entries(named).map(([section, name]) => {
        const route = [section, ...scope].join('/');
        return html`
          <a href="/${route}" aria-current=${section === open ? 'page' : nothing}
            @click=${raising(this.options.tile, 'trigger:click:redirect', route)}>${name}</a>`;
      });
    return html`
      <nav aria-label=${heading}>
        <h2>${heading}</h2>
        ${links(sections)}
        ${property ? html`<hr aria-hidden="true">${links(propertySections)}` : nothing}
      </nav>`;
  }

  private account() {
    const member = shared.member ?? session.member;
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

const openAccount = async () => (await import('../../views/account')).showAccountSettings();
