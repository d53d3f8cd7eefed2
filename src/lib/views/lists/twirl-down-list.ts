import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { AnyRecord, ListOf } from '../../data';
import { icon } from '../icon';
import { View, type AnyView } from '../view';

interface TwirlDownOptions<R extends AnyRecord, TileOptions> {
  collection: ListOf<R>;
  title?: string;
  /** What an item's tile shows. The tile is a button, so nothing in it may be one. */
  childView(record: R, tileOptions?: TileOptions): AnyView;
  tileOptions?: TileOptions;
  /** What opens under the tile's row: text or a template. */
  detailsPanel(record: R): unknown;
}

/** Tiles in rows. The details of the chosen one open under its row, wherever that is at the present width. */
export class TwirlDownListView<R extends AnyRecord, TileOptions = never> extends View<TwirlDownOptions<R, TileOptions>> {
  static override className = 'veska-twirl-down-list stack';
  static override redrawOn = { collection: 'update reset sync change' };

  private selected?: R;
  private opened?: R;

  onPanelClick(record: R) {
    if (record === this.opened) this.closePanel();
    else this.openPanel(record);
  }

  openPanel(record: R) {
    this.opened = record;
    this.setSelected(record);
  }

  closePanel() {
    this.el.querySelector<HTMLElement>('.veska-twirl-down-list-item-container[aria-expanded=true]')?.focus();
    this.opened = this.selected = undefined;
    this.render();
  }

  /** Marks a tile, in place of the one that was marked. The panel stays as it is. */
  setSelected(record: R) {
    this.selected = record;
    this.render();
  }

  setUnselected(record: R) {
    if (record === this.selected) this.selected = undefined;
    this.render();
  }

  override template() {
    const { title, collection } = this.options;
    return html`
      ${title ? html`<h3 class="veska-twirl-down-list-title">${title}</h3>` : nothing}
      <div class="veska-twirl-down-list-view">
        ${repeat(
          collection.models,
          record => record,
          record => html`
          ${this.tile(record)}${record === this.opened ? this.panel(record) : nothing}`,
        )}
      </div>`;
  }

  private tile(record: R) {
    const { childView, tileOptions } = this.options;
    const isSelected = record === this.selected;
    return html`
      <button type="button" class="card veska-twirl-down-list-item-container ${isSelected ? 'selected' : ''}"
        data-slug=${record.text('slug')} aria-expanded=${record === this.opened} @click=${() => this.onPanelClick(record)}>
        ${this.place(record, () => childView(record, tileOptions))}
      </button>`;
  }

  private panel(record: R) {
    return html`
      <section class="veska-twirl-down-list-item-details" data-listitem=${record.text('slug')}>
        <div class="veska-twirl-down-list-item-details-content">${this.options.detailsPanel(record)}</div>
        <button type="button" class="round veska-twirl-down-list-item-details-close-button" aria-label="Close" @click=${this.closePanel}>
          ${icon(cross)}
        </button>
      </section>`;
  }
}
