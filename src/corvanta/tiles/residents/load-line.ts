import { html, nothing } from 'lit-html';
import type { AnyList, Emitter } from '../../../lib/data';
import { failureText, View } from '../../../lib/views';
import type { Roll } from './roll';

const widened = html` <b>These are from all of your properties.</b>`;

/** Under the list: how much of it is loaded, or why no more has come. */
export class LoadLine extends View<{ roll: Roll; collection: AnyList; tile: Emitter }> {
  static override tag = 'p';
  static override className = 'load-more';

  override onShow() {
    this.el.role = 'status';
  }

  override template() {
    const {
      roll,
      collection: { isLoading, length },
      tile,
    } = this.options;
    const { problem } = roll;
    if (!problem) return roll.isAnswered ? [roll.loadText, roll.isWidened ? widened : nothing] : nothing;
    if (!length) return nothing; // An empty list says it in place of its rows.
    return html`
      <span class="failure">The residents could not be refreshed. ${failureText(problem)}</span>
      <button type="button" class="button small quiet" aria-busy=${isLoading} @click=${() => tile.trigger('trigger:residentListLoadMore')}>Try again</button>`;
  }
}
