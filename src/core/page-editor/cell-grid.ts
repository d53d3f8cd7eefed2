import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { tileTypeOf } from '../../lib/shell';
import { busy, focusOnceDrawn, icon, isFocusLost, reportFailure, SortableCompositeView, View } from '../../lib/views';
import type { Arrangement, Cell, PageTile } from './arrangement';
import { administer, administerInFrame } from './host';
import { PlacedTile } from './placed-tile';
import type { Arrow } from './steps';
import { chooseTileType } from './tile-picker';

interface GridOptions {
  arrangement: Arrangement;
  /** The page tile of the builder whose cells these are; 0 for the content area. */
  parent: number;
  /** Above the first rows. */
  headings?: readonly string[];
  /** An arrow key was pressed on the grip of a tile in here, at any depth. */
  step(tile: number, key: Arrow): void;
}

/** The cells of a content area or of a builder, with the tiles in them. */
export class CellGrid extends View<GridOptions> {
  static override className = 'editor-grid';

  override onShow() {
    this.listenTo(this.options.arrangement, 'change', this.redraw);
  }

  /** A row or column that goes with its last tile hands the focus on to the one that is now in that place. */
  protected override draw() {
    const addButtons = () => [...this.el.querySelectorAll<HTMLElement>('.editor-cell > button')];
    const place = addButtons().indexOf(document.activeElement as HTMLElement);
    super.draw();
    if (place >= 0 && isFocusLost()) addButtons()[place]?.focus();
  }

  override template() {
    const { arrangement, parent, headings = [] } = this.options;
    const line = (cells: Cell[], row: number) => html`
      ${headings[row] ? html`<h2>${headings[row]}</h2>` : nothing}
      <div class="editor-row">${repeat(
        cells,
        ({ id }) => id,
        (cell, column) => this.cell(cell, row, column),
      )}</div>`;
    return repeat(arrangement.gridOf(parent), ([first]) => first!.row, line);
  }

  private cell(cell: Cell, row: number, column: number) {
    const { arrangement, parent } = this.options;
    const isSpare = column > 0 && !cell.tiles.length && !arrangement.builders.get(parent)?.cells;
    return html`
      <section class="editor-cell ${isSpare ? 'spare' : cell.tiles.length ? '' : 'empty'}" data-drop-area
        aria-label=${cell.label || cellName(row, column)}>
        ${cell.label ? html`<b>${cell.label}</b>` : nothing}
        ${this.place(cell, () => this.list(cell))}
        <button type="button" class=${isSpare ? 'round' : 'button small quiet'} title=${isSpare ? 'Add a tile in a new column' : nothing}
          aria-label="Add tile" @click=${(event: Event) => busy(event, () => this.add(cell))}>
          ${icon(plus)}${isSpare ? nothing : 'Add tile'}
        </button>
      </section>`;
  }

  private list({ id, tiles }: Cell) {
    const { arrangement, step } = this.options;
    const childView = (model: PageTile) =>
      new PlacedTile({ model, arrangement, cells: () => new CellGrid({ arrangement, step, parent: Number(model.id) }) })
        .on('arrow', (key: Arrow) => step(Number(model.id), key))
        .on('deleted', () => tiles.length === 1 && this.focusAddButton(id));
    const list = new SortableCompositeView({ tagName: 'ul', collection: tiles, childView, connectWith: 'placed tiles', nests: true });
    list.el.id = id;
    return list.on('sortStop', ({ id: moved }: PageTile) => {
      arrangement.latest = Number(moved);
      arrangement.save().catch(reportFailure);
    });
  }

  /** After the last tile of a cell the keyboard would start again from the top of the page, and a new one pushes the button out of view. */
  private focusAddButton(cell: string) {
    focusOnceDrawn(() => this.el.querySelector<HTMLElement>(`[id="${cell}"] ~ button`));
  }

  private async add(cell: Cell) {
    const { arrangement } = this.options;
    const { area: content_area_id, slides } = arrangement;
    const isAsked = slides || window.VESKA.hasQuestionEntity;
    const chosen = await chooseTileType(isAsked ? 'Questions' : undefined);
    if (!chosen) return;
    const { parent_id, row, column, tiles } = cell;
    const placement = { parent_id, row, column, content_area_id, order: tiles.length + 1, tile_type_id: chosen.id };
    const entity = tileTypeOf(chosen.slug)!.entity!;
    if (entity.tile!.isFramed) {
      await administerInFrame(entity, 'create', placement);
      await this.takeInFromFrame(cell);
    } else {
      await administer(chosen.slug, { action: 'create' }, placement);
      await arrangement.load(); // Also after a refusal: somebody may have deleted the builder, or only the answer was lost.
    }
    this.focusAddButton(cell.id);
  }

  /** A frame neither tells the editor of its new tile, nor the server of the tile's row. */
  private async takeInFromFrame(cell: Cell) {
    const { arrangement } = this.options;
    const element = this.el.querySelector<HTMLElement>(`[id="${cell.id}"] > .veska-tile`);
    if (!element) return;
    const index = cell.tiles.length;
    arrangement.adopt(element);
    await arrangement.load();
    await arrangement.move(Number(element.dataset.pageTileId), cell, index);
  }
}

export const cellName = (row: number, column: number) => `Row ${row + 1}, column ${column + 1}`;
