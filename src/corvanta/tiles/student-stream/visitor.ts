/*
 * Draws the board for somebody who is not signed in: a choice of location, the properties of the
 * chosen region, the events offered there and how many were found. The choice is kept in one
 * field, which the template, the count and the filter of the cards all read. A new choice
 * therefore has to redraw both this view and its cards.
 */
import external from '@tabler/icons/outline/external-link.svg?raw';
import pin from '@tabler/icons/outline/map-pin.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { countOf } from '../../../lib/entity';
import { gotoPage } from '../../../lib/shell';
import { addressToOpen, foundStatus, icon, loadDialog, View } from '../../../lib/views';
import { device } from '../../../platform/device';
import { openLink } from '../../links';
import type { Property } from '../../places';
import { shared } from '../../state';
import { barInPage, brandImage, brandTitle, showTitleBar, type TitleBarOptions } from '../../views';
import { allLocations, isOfferedIn, propertiesIn } from './regions';
import type { Stream } from './stream';

const whoMayRegister =
  'The Pelbrook Larchwell is only for eligible Pelbrook residents. ' +
  'If you want to enquire about becoming a Pelbrook resident, ' +
  'then please get in contact with your property manager to assist in registering you.';

/** What somebody sees who is not signed in: the public events and the properties, by region. */
export class CorvantaStudentStreamTileLoggedOutHomeScreenView extends View<{ stream: Stream }> {
  static override className = 'veska-corvanta-student_stream_tile-logged_out_home_screen-view';

  private region = allLocations;
  /**
   * The filter looks up the region each time it runs, so the same cards follow a new choice
   * without being built again.
   */
  private readonly cards = this.options.stream.cards(event => isOfferedIn(this.region, event));

  override onShow() {
    showTitleBar(visitorsBar());
    // The wait before this screen is limited, so these lists may arrive when it already stands.
    // Without the redraw the choice of locations and the property links would stay as they were at
    // first.
    for (const list of [shared.currentRegions, shared.currentPortfolios, shared.currentProperties])
      this.listenTo(list, 'sync', this.redraw);
  }

  override template() {
    return html`
      <h1 class="only-heard">Events at ${brandTitle()}</h1>
      ${config.isApp ? brandPicture() : barInPage(this, visitorsBar)}
      <div class="veska-corvanta-student-stream-home-screen-filter">
        <span class="veska-select">
          ${icon(pin)}
          <select aria-label="Location" @change=${this.onRegionChanged}>
            <option value=${allLocations}>All locations</option>
            ${shared.currentRegions.models.map(
              ({ id, displayText }) => html`
              <option value=${id} .selected=${id === this.region}>${displayText}</option>`,
            )}
          </select>
        </span>
      </div>
      ${this.region === allLocations ? nothing : propertyLinks(propertiesIn(this.region))}
      ${this.place('cards', () => this.cards)}
      ${foundStatus(this.region === allLocations ? undefined : this.found())}`;
  }

  /**
   * Counts by the same test that the cards use for a visitor. The two must change together, or the
   * status would announce another number than the list shows.
   */
  private found() {
    const { models, entity } = shared.currentEvents;
    return countOf(models.filter(event => event.isOffered && isOfferedIn(this.region, event)).length, entity);
  }

  private onRegionChanged({ target }: Event) {
    // The value of an option is text: "5" has to become 5, and "0" has to become 0, because the
    // comparisons with allLocations are strict. The field is set before the two drawings that read
    // it.
    this.region = Number((target as HTMLSelectElement).value);
    this.render();
    this.cards.render();
    // The choice may have been made far down the list, where the bar is pinned.
    this.el.closest('.veska-mobile-content')?.scrollTo(0, 0);
  }
}

const visitorsBar = (): TitleBarOptions => ({
  className: 'veska-corvanta-student-stream-home-screen-header',
  isLoggedOut: true,
  leftText: html`${brandImage()}${brandTitle()}`,
  rightText: 'LOGIN',
  rightAction: () => gotoPage(config.loginTile),
  registerText: 'REGISTER',
  // The dialog is loaded when the button is pressed, not together with the screen.
  registerAction: async () => (await loadDialog()).dialog({ message: whoMayRegister, escKey: true }),
});

/**
 * Used in the app only, where the template draws no bar in the page. Any brand name but this one
 * gets no picture.
 */
const brandPicture = () =>
  config.brandName !== 'PELBROOK'
    ? nothing
    : html`
  <div class="hero veska-corvanta-student-stream-home-screen-image" aria-hidden="true"><span>${brandImage()}${brandTitle()}</span></div>`;

const propertyLinks = (properties: readonly Property[]) => html`
  <nav class="card rows veska-corvanta-region-properties-list" aria-label="Properties">
    ${
      properties.length
        ? properties.map(propertyLink)
        : html`<p class="quiet veska-corvanta-region-properties-empty-view">This region currently has no properties</p>`
    }
  </nav>`;

/**
 * Without an address that can be opened, the property stands as plain text under the same id.
 */
function propertyLink(property: Property) {
  const address = addressToOpen(property.get('url'));
  if (!address) return html`<p id="property${property.id}">${property.displayText}</p>`;
  // Event is the browser's own type here, as the record of that name is not imported. The link
  // keeps its href, but a click is stopped and goes through openLink, which is given the device's
  // way of opening.
  const open = (click: Event) => {
    click.preventDefault();
    void openLink(address, { open: device.openApp });
  };
  return html`<a id="property${property.id}" href=${address} @click=${open}><span>${property.displayText}</span>${icon(external)}</a>`;
}
