/*
 * Shows the event cards to somebody who is signed in, under a bar with a refresh button. The cards
 * and the last visited event come from the Stream, which outlives this view, so that opened cards
 * are still open after a look at another screen.
 */
import { html } from 'lit-html';
import { icon, View } from '../../../lib/views';
import { adornMenus, boardTitle, ProjectIcons } from '../../views';
import type { Stream } from './stream';

/** The events of the resident's property. */
export class CorvantaStudentStreamTileStudentStreamView extends View<{ stream: Stream }> {
  static override className = 'veska-corvanta-student_stream_tile-student_stream-view veska-corvanta-content-wrapper';

  private readonly cards = this.options.stream.cards();
  private readonly menus = adornMenus(this, {
    ...boardTitle('EVENT', 'BOARD'),
    leftText: icon(ProjectIcons.iconRefresh),
    leftLabel: 'Refresh',
    leftClass: 'leftAction',
    leftAction: () => this.options.stream.refresh(),
  });

  override onShow() {
    const { lastVisited } = this.options.stream;
    this.menus.renderAdornMenus();
    // With 'nearest' nothing moves if the card is in sight already. Where the list has no card for
    // that event, the scrolling is left out.
    if (lastVisited) this.cards.viewOf(lastVisited)?.el.scrollIntoView({ block: 'nearest' });
  }

  override template() {
    return html`<h1 class="in-title-bar">Event board</h1>${this.place('cards', () => this.cards)}`;
  }
}
