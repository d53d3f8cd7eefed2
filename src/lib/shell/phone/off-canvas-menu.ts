/*
 * Draws the app's menu as a panel at the side and keeps whether it is open. Opening and closing
 * both redraw it and raise "toggle". While open, the menu takes over Back and holds the focus, and
 * it hands both back on closing. A chosen entry closes the menu before it is followed.
 */
import pageIcon from '@tabler/icons/outline/file-text.svg?raw';
import closeIcon from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { config, type AppMenuItem } from '../../config';
import { icon, takeBack, View } from '../../views';
import { addressHistory } from '../history';
import { choose, pictureOf, usable } from './app-menu';

/** The menu that slides in from one side. Raises "toggle" when it opens or closes. */
export class MobileOffCanvasMenu extends View<{ entries: readonly AppMenuItem[] }> {
  static override className = 'veska-off-canvas-menu';
  isOpen = false;
  private opener?: HTMLElement;
  private releaseBack?: () => void;

  override template() {
    const side = config.menuSide === 'left' ? 'left' : 'right';
    const state = this.isOpen ? 'active' : '';
    return html`
      <nav aria-label=${config.menuHeading} ?inert=${!this.isOpen} @keydown=${this.closeOnEscape}>
        <ul id="veskaMobileMenu" class=${state} data-side=${side} data-version="v${config.version} (${config.build})">
          <li class="heading">
            <h2>${config.menuHeading}</h2>
            <button type="button" class="round" aria-label="Close" @click=${this.close}>${icon(closeIcon)}</button>
          </li>
          ${usable(this.options.entries).map(entry => this.entry(entry))}
        </ul>
      </nav>
      <div id="veskaMobileMenuHotspot" class=${state} data-side=${side} @click=${this.close}></div>`;
  }

  open() {
    if (this.isOpen) return;
    // Noted before the focus moves into the menu, so that closing can return it.
    this.opener = document.activeElement as HTMLElement;
    this.turn(true);
    this.releaseBack = takeBack(() => this.close());
    // Has to follow the redraw: while closed the menu is inert, and nothing in it can take the
    // focus.
    this.el.querySelector('button')?.focus({ preventScroll: true });
  }

  close() {
    // Back, Escape, the hotspot and a chosen entry all end here. A call on a closed menu must not
    // move the focus.
    if (!this.isOpen) return;
    this.turn(false);
    this.releaseBack?.();
    this.opener?.focus({ preventScroll: true });
  }

  private entry(entry: AppMenuItem) {
    const address = typeof entry.route === 'string' ? entry.route : undefined;
    return html`
      <li class=${entry.className ?? nothing}>
        <a id=${address ?? nothing} href="#${address}" aria-current=${address === addressHistory.address ? 'page' : nothing}
          @click=${(event: Event) => this.pick(event, entry)}>${pictureOf(entry.icon ?? pageIcon)}<span>${entry.name}</span></a>
      </li>`;
  }

  /**
   * The link's own jump is suppressed, since choose acts on the entry. Closing comes first, so
   * that returning the focus cannot take it from the page that follows.
   */
  private pick(event: Event, entry: AppMenuItem) {
    event.preventDefault();
    this.close();
    choose(entry);
  }

  private turn(isOpen: boolean) {
    // Set before the redraw, because the template reads it.
    this.isOpen = isOpen;
    this.render().trigger('toggle');
  }

  private closeOnEscape({ key }: KeyboardEvent) {
    if (key === 'Escape') this.close();
  }
}
