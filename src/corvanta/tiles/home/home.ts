/*
 * Draws the first screen after login: the property's logo and name, a greeting, and the rows of
 * links. The bar with its menu button is prepared when the view is created and rendered when it is
 * shown. The rows come from the entries module and the ways out of the app from the outside
 * module; the template decides by role and platform which of them are passed on to
 * `HomeMenuItems`.
 */
import menu from '@tabler/icons/outline/menu-2.svg?raw';
import { html } from 'lit-html';
import { config } from '../../../lib/config';
import { session } from '../../../lib/session';
import { preloadTile } from '../../../lib/shell';
import { icon, View } from '../../../lib/views';
import type { Property } from '../../places';
import { ownMember, shared } from '../../state';
import { adornMenus, brandImage, brandTitle, HomeMenuItems, logoSource } from '../../views';
import { logOut, portalItems, quickLinksOf, sidemenuItems } from './entries';
import { greeting } from './greeting';
import { openCommunity, openStaffPortal, openWelfareApp } from './outside';
import { openSideMenu } from './side-actions';
import './home.css';

export class CorvantaHomeTileHomeContainerView extends View<{ model: Property }> {
  static override className = 'veska-corvanta-home_tile-home_container-view';

  /**
   * `session.member.id` is read once, at construction: without it the spread adds nothing and the
   * bar has no menu button. The logo is looked up at the press.
   */
  private readonly menus = adornMenus(this, {
    title: 'Home',
    ...(session.member.id && { rightText: icon(menu), rightLabel: 'Menu', rightAction: () => openSideMenu(logoSource(this.model)) }),
  });

  override onShow() {
    this.menus.renderAdornMenus();
    // The card is asked for at doors, where a phone's browser may have no line to fetch it. The board is where most go from here.
    if (shared.resident) for (const slug of ['corvanta_student_id_card_tile', 'corvanta_student_stream_tile']) void preloadTile(slug);
  }

  /**
   * The hour is the device's own, taken at each drawing: 17 gives "Good afternoon" and 18 "Good
   * evening". Without a first name the greeting stands alone, with no comma.
   */
  override template() {
    const property = this.model;
    const logo = logoSource(property);
    // Both halves are needed: the lack of a resident is also true while no user is known, and the
    // way to the staff portal would then be offered to nobody in particular.
    const isStaff = !!shared.currentUser && !shared.resident;
    return html`
      <header class="hero">
        <span class="veska-corvanta-home-tile-logo">${logo ? html`<img src=${logo} alt="">` : brandImage()}</span>
        <div>
          <p>${property.get('name') || brandTitle()}</p>
          <h1>${greeting(new Date().getHours(), ownMember().get('firstname'))}</h1>
        </div>
      </header>
      ${this.place(
        'links',
        () =>
          new HomeMenuItems({
            property,
            places: shared.resident && !config.isApp ? portalItems() : undefined,
            sidemenuItems: sidemenuItems(),
            quickLinks: () => quickLinksOf(property),
            actions: {
              community: openCommunity,
              welfareApp: openWelfareApp,
              staffPortal: isStaff ? openStaffPortal : undefined,
              logout: logOut,
            },
          }),
      )}`;
  }
}
