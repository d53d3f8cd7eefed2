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
  static override redrawOn = { model: '', collection: 'update reset sync change' };

  private selected?: R;

  onPanelClick(record: R) {
    if (record === this.selected) this.closePanel();
    else this.openPanel(record);
  }

  openPanel(record: R) {
    this.selected = record;
    this.render();
  }

  closePanel() {
    this.el.querySelector<HTMLElement>('.veska-twirl-down-list-item-container.selected')?.focus();
    this.selected = undefined;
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
          ${this.tile(record)}${record === this.selected ? this.panel(record) : nothing}`,
        )}
      </div>`;
  }

  private tile(record: R) {
    const { childView, tileOptions } = this.options;
    const isSelected = record === this.selected;
    return html`
      <button type="button" class="card veska-twirl-down-list-item-container ${isSelected ? 'selected' : ''}"
        data-slug=${record.text('slug')} aria-expanded=${isSelected} @click=${() => this.onPanelClick(record)}>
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
