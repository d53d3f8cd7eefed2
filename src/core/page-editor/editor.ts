import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { focusOnceDrawn, reportFailure, View } from '../../lib/views';
import { Arrangement } from './arrangement';
import { CellGrid, cellName } from './cell-grid';
import { hostAdministrations } from './host';
import { destinationOf, placeOf, type Arrow } from './steps';

interface EditorOptions {
  area: number;
  isLayout?: boolean;
  /** The page tile of a builder: only its cells are edited, as with one slide of a document. */
  parent?: number;
  /** Where whoever shows one builder after the other keeps them all. */
  arrangement?: Arrangement;
}

/** The rows and columns of a content area, in which tiles are placed and moved. */
export class PageEditor extends View<EditorOptions> {
  static override className = 'page-editor';

  readonly arrangement = this.options.arrangement ?? new Arrangement(this.options.area, undefined, this.options.isLayout);

  override onShow() {
    hostAdministrations(() => this.takeInNewTiles(), this.signal);
    this.listenTo(this.arrangement, 'change', this.redraw);
  }

  override onDestroy() {
    if (!this.options.arrangement) this.arrangement.previews.destroy();
  }

  override template() {
    const {
      arrangement,
      options: { parent = 0, isLayout },
    } = this;
    const headings = isLayout ? ['In the bar', 'Around the content builder, or beside the page without one'] : [];
    return html`
      <p id="howToMoveTiles">Drag a tile by its grip, or move it with the arrow keys from there. Every change is saved at once.</p>
      <output class="only-heard">${keyed(arrangement.latest, html`<span>${this.whereIs(arrangement.latest)}</span>`)}</output>
      ${this.options.arrangement ? nothing : html`<div id="veskaLightboxRegion"></div>`}
      ${this.place(parent, () => new CellGrid({ arrangement, parent, headings, step: (tile, key) => this.step(tile, key) }))}`;
  }

  private step(tile: number, key: Arrow) {
    const { arrangement } = this;
    const to = destinationOf(tile, key, arrangement, this.options.parent ?? 0);
    if (!to) return;
    arrangement.move(tile, to.cell, to.index).catch(reportFailure);
    focusOnceDrawn(() => this.elementOf(tile)?.querySelector<HTMLElement>('[data-handle]'));
  }

  private whereIs(tile: number) {
    const cell = this.arrangement.cellOf(tile);
    if (!cell) return;
    const { row, column, index } = placeOf(tile, this.arrangement);
    const builder = this.elementOf(cell.parent_id)?.ariaLabel;
    return `${builder ? `${builder}: ` : ''}${cell.label || cellName(row, column)}, place ${index + 1} of ${cell.tiles.length}`;
  }

  private elementOf(tile: number) {
    return this.el.querySelector(`.placed-tile[data-model-id="${tile}"]`);
  }

  /** An administration puts the bare element into a list; it comes back with its commands once the arrangement has been loaded. */
  private takeInNewTiles() {
    for (const element of this.el.querySelectorAll<HTMLElement>('.editor-cell > ul > :not(.placed-tile)')) {
      if (element.matches('.veska-tile')) this.arrangement.adopt(element);
      else element.remove();
    }
  }
}
