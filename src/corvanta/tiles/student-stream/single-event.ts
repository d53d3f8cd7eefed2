/*
 * Shows one event on a screen of its own, with its card expanded. Whether somebody is signed in
 * decides which title bar is drawn, and the card is told as well. Card and bar both speak to the
 * stream's vent, where Stream.listen has put the handlers that act for them.
 */
import { html } from 'lit-html';
import { isSignedIn } from '../../../lib/session';
import { View } from '../../../lib/views';
import type { Event } from '../../records';
import { adornMenus, barInPage, showTitleBar } from '../../views';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '../../events/card';
import { closingBar } from './closing-bar';
import type { Stream } from './stream';

export class SingleEventView extends View<{ model: Event; stream: Stream }> {
  static override className = 'corvanta-event-view';

  private readonly bar = closingBar('Event', this.options.stream.vent);

  override onShow() {
    if (isSignedIn()) adornMenus(this, this.bar).renderAdornMenus();
    else showTitleBar(this.bar);
  }

  override template() {
    const {
      model,
      stream: { vent },
    } = this.options;
    return html`
      ${barInPage(this, () => this.bar)}
      ${this.place('card', () => new EventCard({ model, vent, expanded: true, isLoggedOut: !isSignedIn() }))}`;
  }
}
