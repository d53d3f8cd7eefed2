/*
 * Draws a collection as a table with a row per record and a field view per cell, through which the
 * record is edited. Drawing first works out the group keys, then tells each row where it stands in
 * its group, and the row's first cell becomes the switch for folding. A click there changes the
 * key of the unfolded group and renders again; the rows show their state by their classes.
 */
import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { AnyList, AnyRecord } from '../../data';
import { icon, View } from '../../views';
import { headerOf, TablegridField, type CellOptions, type ColumnOptions } from './cell';
import './tablegrid.css';

export interface GridColumn extends ColumnOptions {
  /** Unless given, the value is shown as text. */
  cell?: new (options: CellOptions) => TablegridField;
}

export interface TablegridOptions {
  collection: AnyList;
  columns: readonly GridColumn[];
  /** On unless said otherwise: a valid change saves its row at once. */
  autosave?: boolean;
  /** The key of a row's group. The first row of a group stands for all until it is unfolded. */
  groupBy?(record: any): unknown; // The screen knows its records.
  silentChange?: boolean;
}

/** A table whose cells edit their records. */
export class Tablegrid extends View<TablegridOptions> {
  static override className = 'table-frame';

  /**
   * The key of the open group, undefined when none is. There is room for one, so unfolding a
   * second group folds the first.
   */
  private unfolded?: string;

  override template() {
    const { columns, collection, groupBy } = this.options;
    // The keys run parallel to the models, position by position. As strings they can be compared
    // with `unfolded`. Without `groupBy` the list is empty, and `groupOf` answers undefined for
    // every row.
    const keys = groupBy ? collection.models.map(record => String(groupBy(record))) : [];
    return html`<table class="veska-table veska-tablegrid ${groupBy ? 'has-groups' : ''}">
      <thead class="veska-tablegrid-head">
        <tr class="veska-tablegrid-row">${columns.map(column => html`<th scope="col">${headerOf(column, collection)}</th>`)}</tr>
      </thead>
      <tbody class="veska-tablegrid-body">
        ${repeat(
          collection.models,
          record => record.cid,
          (record, position) => this.row(record, groupOf(keys, position)),
        )}
        ${collection.length ? nothing : emptyRow(columns.length)}
      </tbody>
    </table>`;
  }

  private row(record: AnyRecord, group?: Group) {
    const marks = {
      new: record.isNew(),
      'first-in-group': group?.isFirst,
      'only-in-group': group?.isOnly,
      'group-visible': group && group.key === this.unfolded,
    };
    const classes = Object.entries(marks)
      .flatMap(([name, isSet]) => (isSet ? [name] : []))
      .join(' ');
    return html`<tr class="veska-tablegrid-row ${record.entity.entityName} ${classes}" data-group-by=${group?.key ?? nothing}>
      ${this.options.columns.map(
        (column, index) => html`
        <td data-index=${index} class="${column.readonly ? 'readonly' : ''} ${column.disabled ? 'disabled' : ''}">
          ${group && !index ? this.groupCell(this.cell(record, column, index), group) : this.cell(record, column, index)}
        </td>`,
      )}
    </tr>`;
  }

  private groupCell(cell: HTMLElement, { key, isFirst, isOnly }: Group) {
    const toggle = ({ target }: Event) => {
      if (target instanceof Element && target.closest('input, select')) return; // The row that is being edited must not fold away.
      this.unfolded = this.unfolded === key ? undefined : key;
      this.render();
    };
    const button = html`<button type="button" class="round" aria-label="Group ${key}" aria-expanded=${this.unfolded === key}>
      ${icon(chevron)}
    </button>`;
    // The listener sits on the whole cell, so a click beside the button or in a later row of the
    // group toggles it too.
    return html`<div class="group-cell" @click=${toggle}>${isFirst && !isOnly ? button : html`<span></span>`}${cell}</div>`;
  }

  private cell(model: AnyRecord, { cell: Cell = TablegridField, ...column }: GridColumn, index: number) {
    const { collection, autosave = true, silentChange = false } = this.options;
    // What is named after the column's options wins over an option of the same name.
    return this.place(`${model.cid} ${index}`, () => new Cell({ ...column, model, collection, autosave, silentChange }));
  }
}

const emptyRow = (width: number) => html`<tr class="veska-tablegrid-row-empty"><td colspan=${width}>No records to display.</td></tr>`;

interface Group {
  key: string;
  isFirst: boolean;
  isOnly: boolean;
}

/**
 * Compares neighbours, so records of one group must stand together. With the keys a, a, b the
 * first row is first, the second neither, the third both first and only. With a, b, a both rows of
 * "a" count as first, and neither as the only one.
 */
function groupOf(keys: readonly string[], position: number): Group | undefined {
  const key = keys[position];
  if (key === undefined) return undefined;
  const isFirst = key !== keys[position - 1];
  return { key, isFirst, isOnly: isFirst && keys.indexOf(key) === keys.lastIndexOf(key) };
}
