import { html } from 'lit-html';
import { View, failureText } from '../../lib/views';

/** The class of a dashboard tile's screen. */
export const cardClass = 'card dashboard-tile';

/** A card's heading, with what can be pressed beside it. */
export const cardHeader = (heading: unknown, buttons?: unknown) => html`
  <header>
    <h2 tabindex="-1">${heading}</h2>
    <div class="veska-dashboard-header hide-for-print">${buttons}</div>
  </header>`;

/** Stands in place of a chart whose settings or figures could not be read. */
export class ChartError extends View<{ problem?: unknown }> {
  static override className = cardClass;

  override template() {
    const { problem } = this.options;
    return html`<p class="error" role="alert">The chart could not be loaded. ${problem ? failureText(problem) : 'It came without its data.'}</p>`;
  }
}
