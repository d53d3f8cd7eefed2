/*
 * Shows one of two pages that differ only in their heading: below it stands the same list of four
 * words, written out here, with nothing fetched and nothing to click.
 */
import { html } from 'lit-html';
import { View } from '../../../lib/views';
import './corp-portal.css';

class FixedPage extends View<{ heading: string }> {
  override template() {
    return html`
      <header class="page-title"><h1>${this.options.heading}</h1></header>
      <ul class="card rows fixed-words">${['Events', 'Ads', 'Alerts', 'Notifications'].map(word => html`<li>${word}</li>`)}</ul>`;
  }
}

export const logsView = () => new FixedPage({ heading: 'Logs' });

/** The portal has no address for this page. */
export const corporateNotificationsView = () => new FixedPage({ heading: 'Posts' });
