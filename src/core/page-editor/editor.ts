import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { busy, icon, reportFailure, SortableCompositeView, View } from '../../lib/views';
import { Arrangement, type Cell, type PageTile } from './arrangement';
import { administer, hostAdministrations } from './host';
import { PlacedTile } from './placed-tile';
import { chooseTileType } from './tile-picker';

/** The rows and columns of a content area, in which tiles are placed and moved. */
export class PageEditor extends View<{ area: number; isLayout: boolean }> {
  static override className = 'page-editor';

  readonly arrangement = new Arrangement(this.options.area);

  override onShow() {
    this.listenTo(this.arrangement, 'change', this.redraw);
    hostAdministrations(() => this.takeInNewTiles(), this.signal);
  }

  override onDestroy() { this.arrangement.previews.destroy(); }

  override template() {
    return html`
      <div id="veskaLightboxRegion"></div>
      ${repeat(this.arrangement.rows, ({ row }) => row, ({ cells }, index) => html`
        ${this.options.isLayout && index < 2 ? html`<h2>${index ? 'Beside the page' : 'In the bar'}</h2>` : nothing}
        <div class="editor-row">${repeat(cells, ({ id }) => id, (cell, position) => this.cell(cell, index, position))}</div>`)}`;
  }

  private cell(cell: Cell, rowIndex: number, position: number) {
    const isSpare = position > 0 && !cell.tiles.length;
    const name = `Row ${rowIndex + 1}, column ${position + 1}`;
    return html`
      <section class="editor-cell ${isSpare ? 'spare' : cell.tiles.length ? '' : 'empty'}" aria-label=${name}>
        ${this.place(cell, () => this.list(cell))}
        <button type="button" class=${isSpare ? 'round' : 'button small quiet'} title=${isSpare ? 'Add a tile in a new column' : nothing}
          aria-label="Add tile" @click=${(event: Event) => this.add(event.currentTarget as Element, cell)}>
          ${icon(plus)}${isSpare ? nothing : 'Add tile'}
        </button>
      </section>`;
  }

  private list({ id, tiles }: Cell) {
    const { arrangement } = this;
    const childView = (model: PageTile) => new PlacedTile({ model, arrangement });
    const list = new SortableCompositeView({ tagName: 'ul', collection: tiles, connectWith: 'placed tiles', childView });
    list.el.id = id;
    return list.on('sortStop', () => arrangement.save().catch(reportFailure));
  }

  private async add(button: Element, { row, column, tiles }: Cell) {
    const chosen = await chooseTileType();
    if (!chosen) return;
    const placement = { parent_id: 0, row, column, content_area_id: this.options.area, order: tiles.length + 1, tile_type_id: chosen.id };
    await busy(button, () => administer(chosen.slug, { action: 'create' }, placement));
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
