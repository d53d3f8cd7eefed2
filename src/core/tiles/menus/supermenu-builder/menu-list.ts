/*
 * Draws the super menus of the site as a table, or a failure with a retry button while the
 * collection reports a problem. The button in a row sends that row's menu over the shared emitter
 * with the configure event, so this view opens nothing itself and leaves the next screen to
 * whoever listens.
 */
import { html } from 'lit-html';
import type { Emitter, EntityList } from '../../../../lib/data';
import { emptyState, failedState, TableView, View } from '../../../../lib/views';
import type { Supermenu } from '../../../menus/link-tree';
import { events } from './events';

/** The super menus of the site, to choose one from. */
export class MenuList extends View<{ vent: Emitter; collection: EntityList<'Core.SupermenuTile'> }> {
  override template() {
    const { collection, vent } = this.options;
    // The problem is looked at before the table is placed, so that a failed load doesn't read as a
    // site without menus.
    if (collection.problem) return failedState({ problem: collection.problem, retry: () => void collection.refresh() });
    const configure = (menu: Supermenu) =>
      html`<button type="button" class="button small quiet" aria-description="Menu ${menu.id}"
        @click=${() => vent.trigger(events.showConfigure, menu)}>Configure</button>`;
    return this.place(
      'table',
      () =>
        new TableView<Supermenu>({
          collection,
          className: 'veska-supermenubuilder-list',
          columns: {
            ID: menu => String(menu.id),
            'Page Tile ID': menu => String(menu.get('page_tile_id')),
            'Menu Type': 'menu_type',
            'Stands On': menu => menu.related('page_tile_id')?.related('content_area_id')?.displayText ?? '',
            _configure: configure,
          },
          emptyTemplate: () => emptyState({ text: 'The site has no super menu yet. Place one in the page editor.' }),
        }),
    );
  }
}
