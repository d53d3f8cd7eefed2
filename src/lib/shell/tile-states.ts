/*
 * Draws what a tile shows when its own content cannot be there: a skeleton during loading, and a
 * notice with buttons after a failure. The notice gets the problem and the retry callback through
 * its options, and leaves by raising events on the shared bus.
 */
import unpluggedIcon from '@tabler/icons/outline/plug-connected-x.svg?raw';
import { html, nothing } from 'lit-html';
import { Refused, vent } from '../data';
import { icon, View } from '../views';
import { addressHistory } from './history';

export class TileLoading extends View {
  static override className = 'veska-loading veska-tile-loading';

  override template() {
    return html`<span class="skeleton title" role="status" aria-label="Loading"></span><span class="skeleton card"></span>`;
  }
}

export class TileFailed extends View<{ problem: unknown; isPage: boolean; retry(): void }> {
  static override className = 'veska-empty failed';

  override template() {
    // Only a Refused has its message shown; for any other problem the general sentence has to do.
    const { problem, isPage, retry } = this.options;
    return html`
      <span>${icon(unpluggedIcon)}</span>
      <p role="alert">${isPage ? 'This page' : 'This part of the page'} could not be opened.</p>
      ${problem instanceof Refused ? html`<p><small>${problem.message}</small></p>` : nothing}
      <div class="button-group">
        <button type="button" class="button" @click=${retry}>Try again</button>
        ${isPage ? html`<button type="button" class="button quiet" @click=${this.leave}>Back</button>` : nothing}
      </div>`;
  }

  /**
   * The template hands this over as a bare function, so it must not come to rely on `this`.
   */
  private leave() {
    if (addressHistory.canGoBack) vent.trigger('trigger:app:back');
    else vent.trigger('trigger:menu:gotoRoute', '');
  }
}
