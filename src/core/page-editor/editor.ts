import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { busy, icon, reportFailure, SortableCompositeView, View } from '../../lib/views';
import { Arrangement, type Cell, type PageTile } from './arrangement';
import { administer, hostAdministrations } from './host';
import { PlacedTile } from './placed-tile';
import { neighbourOf, type Arrow, type Place } from './steps';
import { chooseTileType } from './tile-picker';

/** The rows and columns of a content area, in which tiles are placed and moved. */
export class PageEditor extends View<{ area: number; isLayout: boolean }> {
  static override className = 'page-editor';

  readonly arrangement = new Arrangement(this.options.area);
  private announcement = '';

  override onShow() {
    this.listenTo(this.arrangement, 'change', this.redraw);
    hostAdministrations(() => this.takeInNewTiles(), this.signal);
  }

  override onDestroy() {
    this.arrangement.previews.destroy();
  }

  override template() {
    return html`
      <p id="howToMoveTiles">Drag a tile by its grip, or move it with the arrow keys from there. Every change is saved at once.</p>
      <output class="only-heard">${this.announcement}</output>
      <div id="veskaLightboxRegion"></div>
      ${repeat(
        this.arrangement.grid,
        ([first]) => first!.row,
        (cells, index) => html`
        ${this.options.isLayout && index < 2 ? html`<h2>${index ? 'Beside the page' : 'In the bar'}</h2>` : nothing}
        <div class="editor-row">${repeat(
          cells,
          ({ id }) => id,
          (cell, position) => this.cell(cell, index, position),
        )}</div>`,
      )}`;
  }

  private cell(cell: Cell, rowIndex: number, position: number) {
    const isSpare = position > 0 && !cell.tiles.length;
    const name = cellName(rowIndex, position);
    return html`
      <section class="editor-cell ${isSpare ? 'spare' : cell.tiles.length ? '' : 'empty'}" aria-label=${name}>
        ${this.place(cell, () => this.list(cell))}
        <button type="button" class=${isSpare ? 'round' : 'button small quiet'} title=${isSpare ? 'Add a tile in a new column' : nothing}
          aria-label="Add tile" @click=${(event: Event) => busy(event, () => this.add(cell))}>
          ${icon(plus)}${isSpare ? nothing : 'Add tile'}
        </button>
      </section>`;
  }

  private list({ id, tiles }: Cell) {
    const { arrangement } = this;
    const childView = (model: PageTile) =>
      new PlacedTile({ model, arrangement })
        .on('arrow', (key: Arrow) => this.step(model, key))
        .on('deleted', () => this.focusAddButton(id));
    const list = new SortableCompositeView({ tagName: 'ul', collection: tiles, childView, connectWith: 'placed tiles', hasOwnKeys: true });
    list.el.id = id;
    return list.on('sortStop', () => arrangement.save().catch(reportFailure));
  }

  /** Or the keyboard would start again from the top of the page. */
  private focusAddButton(cell: string) {
    this.el.querySelector<HTMLElement>(`[id="${cell}"] ~ button`)?.focus({ preventScroll: true });
  }

  private step(tile: PageTile, key: Arrow) {
    const grid = this.arrangement.grid;
    const from = placeOf(tile, grid);
    const to = neighbourOf(
      from,
      key,
      grid.map(cells => cells.map(({ tiles }) => tiles.length)),
    );
    if (!to) return;
    grid[from.row]![from.column]!.tiles.remove(tile);
    grid[to.row]![to.column]!.tiles.add(tile, { at: to.index });
    this.arrangement.save().catch(reportFailure);
    const now = placeOf(tile, this.arrangement.grid);
    this.announcement = `${cellName(now.row, now.column)}, place ${now.index + 1}`;
    // In another list it is another element, which is there once the lists have been drawn.
    queueMicrotask(() => this.el.querySelector<HTMLElement>(`.placed-tile[data-model-id="${tile.id}"] [data-handle]`)?.focus());
  }

  private async add({ row, column, tiles }: Cell) {
    const chosen = await chooseTileType();
    if (!chosen) return;
    const placement = { parent_id: 0, row, column, content_area_id: this.options.area, order: tiles.length + 1, tile_type_id: chosen.id };
    await administer(chosen.slug, { action: 'create' }, placement);
  }

  /** An administration puts the bare element into a list; it comes back with its commands once the server has said where it stands. */
  private takeInNewTiles() {
    for (const element of this.el.querySelectorAll<HTMLElement>('.editor-cell > ul > :not(.placed-tile)')) {
      if (element.matches('.veska-tile')) this.arrangement.previews.adopt(element);
      else element.remove();
    }
    this.arrangement.load().catch(reportFailure);
  }
}

const cellName = (row: number, column: number) => `Row ${row + 1}, column ${column + 1}`;

function placeOf(tile: PageTile, grid: readonly Cell[][]): Place {
  const holdsIt = ({ tiles }: Cell) => tiles.models.includes(tile);
  const row = grid.findIndex(cells => cells.some(holdsIt));
  const column = grid[row]!.findIndex(holdsIt);
  return { row, column, index: grid[row]![column]!.tiles.models.indexOf(tile) };
}
