import { html } from 'lit-html';

/** The class of a dashboard tile's screen. */
export const cardClass = 'card dashboard-tile';

/** A card's heading, with what can be pressed beside it. */
export const cardHeader = (heading: unknown, buttons?: unknown) => html`
  <header>
    <h2 tabindex="-1">${heading}</h2>
    <div class="veska-dashboard-header hide-for-print">${buttons}</div>
  </header>`;
