/*
 * Puts a start page for the settings of room changes in front of the documents' administration,
 * and gives the tile the routes of both.
 */
import { html } from 'lit-html';
import { documentsAdministration } from '../../core/documents/administration';
import type { Screens, TileApplication } from '../../lib/shell';
import { View } from '../../lib/views';

class RoomChangeSettings extends View<{ tile: TileApplication }> {
  static override className = 'stack';

  override template() {
    return html`
      <h1>Settings of room changes</h1>
      <section class="card directory"><ul><li><a href=${this.options.tile.href('documents')}>Documents</a></li></ul></section>`;
  }
}

export default function withDocuments({ options }: TileApplication): Screens {
  const hosted = documentsAdministration({ entity: 'RoomChange', plugin_id: options.pluginId });
  // The hosted routes come last, so one with an empty path would replace the start page.
  return { ...hosted, routes: { '': RoomChangeSettings, ...hosted.routes } };
}
