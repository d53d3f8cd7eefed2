/*
 * Draws the row of tabs and marks the current one. A tap goes through pick, which notes the tab
 * and then passes it to choose; a change of address clears that note, and the mark follows the
 * address again.
 */
import { html, nothing } from 'lit-html';
import type { AppMenuItem } from '../../config';
import { slugify } from '../../text';
import { authoredMarkup, View } from '../../views';
import { splitAddress } from '../routes';
import { preloadTile } from '../features';
import { addressHistory } from '../history';
import { choose, pictureOf, usable } from './app-menu';

export class MobileTabMenu extends View<{ tabs: readonly AppMenuItem[] }> {
  static override tag = 'ul';
  /** A tab without a route is the current one until the address changes. */
  private tapped?: AppMenuItem;

  override onShow() {
    this.listenTo(addressHistory, 'change', () => this.mark(undefined));
  }

  override template() {
    return usable(this.options.tabs).map(tab => this.tab(tab));
  }

  private tab(tab: AppMenuItem) {
    const address = typeof tab.route === 'string' ? tab.route : '';
    // Without a tapped tab, the route "news_tile" is active at "news_tile/5". Each string includes
    // the empty one, so a tab without a route has to be ruled out first.
    const isActive = this.tapped ? this.tapped === tab : address !== '' && addressHistory.address.includes(address);
    return html`
      <li class=${isActive ? 'active' : nothing}>
        <a href="#${address}" aria-label=${tab.name} aria-current=${isActive ? 'page' : nothing}
          @pointerdown=${() => preloadTile(splitAddress(address).slug)} @click=${(event: Event) => this.pick(event, tab)}>${contentOf(tab)}</a>
      </li>`;
  }

  private pick(event: Event, tab: AppMenuItem) {
    event.preventDefault();
    // Marked before choose runs, so that a change of address it sets off can still clear the mark.
    this.mark(tab);
    choose(tab);
  }

  private mark(tapped?: AppMenuItem) {
    this.tapped = tapped;
    this.redraw();
  }
}

function contentOf({ html: markup, icon, feature = '', name, show_name }: AppMenuItem) {
  if (markup) return authoredMarkup(markup);
  return html`${pictureOf(icon ?? `img/${slugify(feature)}/icons/${slugify(name)}.svg`)}${show_name ? html`<span>${name}</span>` : nothing}`;
}
