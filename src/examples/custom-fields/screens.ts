/*
 * Lists the room changes and opens the custom field values of the one that is chosen. The choice
 * lives in `model`, which the tile's routes share: the list's `choose` event sets it before
 * navigating, and `showValues` reads it. For administrators the routes of the custom fields'
 * administration are added.
 */
import { html, nothing } from 'lit-html';
import { customFieldsAdministration, showEditCustomFieldsData } from '../../core/custom-fields';
import { config } from '../../lib/config';
import { listOf, type AnyRecord, type EntityList } from '../../lib/data';
import { setTitle, type Screens, type TileApplication } from '../../lib/shell';
import { emptyState, onFirstClick, View } from '../../lib/views';

export default function withCustomFields(tile: TileApplication): Screens {
  const definitions = config.isAdmin ? customFieldsAdministration() : {};
  let model: AnyRecord | undefined;

  async function showRoomChanges() {
    setTitle('Room changes');
    return new RoomChanges({ tile, collection: await listOf('Examples.RoomChange').fetch() }).on('choose', (chosen: AnyRecord) => {
      model = chosen;
      tile.navigate('custom_fields_data');
    });
  }

  // After a reload the address no longer says whose fields these were.
  const showValues = () =>
    model ? showEditCustomFieldsData({ model, name: 'room change', leave: () => tile.navigate('') }) : tile.navigate('', { replace: true });

  // The inner spread is needed because this `routes` replaces the one from `definitions`. Coming
  // last, a route of the administration wins over one of the same name here. For others
  // `definitions` is empty, and spreading its undefined routes adds nothing.
  return { ...definitions, routes: { '': showRoomChanges, custom_fields_data: showValues, ...definitions.routes } };
}

class RoomChanges extends View<{ tile: TileApplication; collection: EntityList<'Examples.RoomChange'> }> {
  static override className = 'stack';

  override template() {
    const rows = this.collection.models.map(
      change => html`<li><button type="button" @click=${() => this.trigger('choose', change)}>${change.displayText}</button></li>`,
    );
    return html`
      <h1>Room changes</h1>
      ${config.isAdmin ? this.definitions() : nothing}
      ${rows.length ? html`<section class="card directory"><ul>${rows}</ul></section>` : emptyState({ text: 'You have not asked to change rooms.' })}`;
  }

  /**
   * Leads to addresses beyond the two routes named above, so it is drawn under the same
   * `config.isAdmin` test that brings in the administration.
   */
  private definitions() {
    const { tile } = this.options;
    const add = onFirstClick(() => tile.navigate('custom_fields/create/Examples.ExamplesRoomChange/0'));
    return html`<div class="toolbar">
      <button type="button" class="button" @click=${add}>Add custom fields</button>
      <a class="button secondary" href=${tile.href('custom_fields')}>All data sets</a>
    </div>`;
  }
}
