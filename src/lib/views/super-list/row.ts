/*
 * Draws one record as a table row and turns presses on it into calls to the table. What is open or
 * selected belongs to the table; the row keeps a copy from its last look and compares the two to
 * decide whether it must draw. The contents of its cells are kept between drawings until `refresh`
 * drops them, and `update` then makes them anew. Presses change the table's state first, and the
 * row learns of it at its next update.
 */
import chevron from '@tabler/icons/outline/chevron-down.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyRecord } from '../../data';
import { drawnCell } from '../lists/cells';
import { RowView } from '../lists/row-view';
import { icon } from '../icon';
import { groupOf } from './arrangement';
import { cellOf, columnsOf } from './columns';
import { answerOf, handedOn, type Column } from './options';
import type { SuperListCollection } from './table';

/** One record of a list. It lives only while it is in sight or open, so all that must last is held by its table. */
export class SuperListItemRow<R extends AnyRecord = AnyRecord> extends RowView<{ model: R; table: SuperListCollection<R> }> {
  static override tag = 'tr';
  static override redrawOn = {};

  /**
   * Undefined means that the row must be drawn, even if neither flag below has changed.
   */
  private cells?: { column: Column<R>; content: unknown }[];
  private isOpen = false;
  private isSelected = false;

  constructor(options: { model: R; table: SuperListCollection<R> }) {
    super(options);
    for (const [name, handle] of Object.entries(this.settings.rowEvents ?? {}))
      this.el.addEventListener(name, event => handle(event, this.record));
    // On a phone a row has room between its cells.
    if (this.settings.opensOnPress) this.el.addEventListener('click', event => event.target === this.el && this.press(event));
    // Without this the first drawing would show an open or selected row as closed and unselected.
    this.readState();
  }

  private get record() {
    return this.options.model;
  }
  private get table() {
    return this.options.table;
  }
  private get settings() {
    return this.table.settings;
  }

  /**
   * Goes through the table, as a flag changed here would be overwritten at the next `readState`.
   */
  close() {
    this.table.hideExtendedView(this.record);
  }

  /** Has the row drawn anew at the next update, after a change of its record or of something else that its cells show. */
  refresh() {
    this.cells = undefined;
  }

  /** Draws only when there is something new to show. */
  update(position: number) {
    // ARIA counts rows from 1, and 1 is left free above the first record: position 0 becomes 2.
    this.el.ariaRowIndex = String(position + 2);
    // `readState` stands first because it also stores the new flags; behind the `||` it would be
    // skipped whenever the cells are gone.
    if (this.readState() || !this.cells) this.render();
  }

  override onShow() {
    this.table.raise('childview:attach', this);
  }

  override template() {
    const { multiEdit, columnClickable } = this.settings;
    // The first cell gets a button so that the keyboard can press it too; its click bubbles up to
    // the cell's handler. While rows are selectable that event is not raised, so there is no
    // button either.
    const opens = columnClickable && !multiEdit;
    // A change of the flags alone keeps these contents, so that views inside the cells are not
    // made again.
    this.cells ??= columnsOf(this.settings, this.record).map(column => ({ column, content: cellOf(column, this.record) }));
    return html`
      ${multiEdit ? this.checkBox() : nothing}
      ${this.picture()}
      ${this.cells.map(
        ({ column, content }, position) => html`
        <td class="veska-super-list-list-item-col ${position ? '' : 'leading'} ${column.className}"
          data-column=${column.key ?? nothing} data-th=${column.heading ?? ''} @click=${this.press}>${
            opens && !position
              ? html`<button type="button" class="opens-row">${drawnCell(content, this)}</button>`
              : drawnCell(content, this)
          }</td>`,
      )}
      ${this.table.hasToggles ? this.toggle() : nothing}`;
  }

  override afterRender() {
    const { image, rowClass, className, groupBy } = this.settings;
    // The whole attribute is replaced, so a class that something else put on the row is lost at
    // the next drawing.
    this.el.className = [
      'veska-super-list-list-row',
      image && 'image',
      answerOf(rowClass, this.record),
      className,
      this.isOpen && 'extended-view-shown',
      this.isSelected && 'multi-edit-selected',
    ]
      .filter(Boolean)
      .join(' ');
    if (groupBy) this.el.dataset.groupHeader = groupOf(this.settings, this.record);
  }

  /** Answers whether it has changed. */
  private readState() {
    // The old flags are set aside before both are read again, so a second call straight after the
    // first answers false.
    const { isOpen, isSelected } = this;
    this.isOpen = this.table.isOpen(this.record);
    this.isSelected = this.table.selection.has(this.record);
    return isOpen !== this.isOpen || isSelected !== this.isSelected;
  }

  private checkBox() {
    return html`
      <td class="veska-super-list-list-item-col multi-edit-checkbox"><label class="tick">
        <input type="checkbox" aria-label="Select ${this.record.displayText}" .checked=${live(this.isSelected)}
          @change=${() => this.table.select([this.record], !this.isSelected)}>
      </label></td>`;
  }

  private picture() {
    const { image } = this.settings;
    if (!image) return nothing;
    // A string may name a field or be the address itself: it counts as a field if the entity or
    // this record's attributes know it, and is used unchanged otherwise.
    const isField = typeof image === 'string' && (image in this.record.entity.fields || image in this.record.attributes);
    const address = isField ? this.record.text(image) : answerOf(image, this.record);
    return html`<td class="veska-super-list-list-item-image" @click=${this.press}>${address ? html`<img src=${address} alt="">` : nothing}</td>`;
  }

  private toggle() {
    const { extendedViewLabel: given } = this.settings;
    const label: unknown = typeof given === 'function' ? given(handedOn(this.settings, this.record)) : given;
    const isWord = typeof label === 'string';
    // A text label names the button by itself; a template or the arrow does not, so those get an
    // `aria-label`.
    return html`
      <td class="veska-super-list-list-item-col show-extended">
        <button type="button" class=${isWord ? 'button small quiet' : label ? 'round' : 'round arrow'} aria-label=${isWord ? nothing : 'More about'}
          aria-expanded=${this.isOpen} @click=${() => this.table.toggleExtendedView(this.record)}>${label ?? icon(chevron)}</button>
      </td>`;
  }

  private press(event: Event) {
    const { multiEdit, columnClickable, columnClickCallback, opensOnPress } = this.settings;
    // A press on a control inside a cell belongs to that control and neither selects nor opens the
    // row. The two callbacks are told of it all the same, which the button in the first cell
    // relies on.
    const isOnControl = event.target instanceof Element && !!event.target.closest('button, a, input, select, label');
    if (multiEdit && !isOnControl) this.table.select([this.record], !this.isSelected);
    if (!multiEdit && columnClickable) this.table.raise('childview:columnClickable:columnClicked', this, this.record);
    // Whoever marks a name to copy it does not mean to open the row.
    if (opensOnPress && !isOnControl && !getSelection()?.toString()) this.table.toggleExtendedView(this.record);
    columnClickCallback?.(this, this.record, event);
  }
}
