/*
 * Draws one page of records as a table with sortable headings, commands for the rows and, where
 * offered, boxes to tick. Names and cell texts are worked out for the whole page first and then
 * picked out row by row. Ticks live in the administration, not here, so its other commands can act
 * on them. After drawing, the view compares query and page with those of the previous drawing to
 * decide whether to scroll back to the top.
 */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { repeat } from 'lit-html/directives/repeat.js';
import type { AnyPagedList, AnyRecord } from '../data';
import { busy, handingFocusOn, icon, sortHeading, View } from '../views';
import type { Administration } from './administration';
import type { Column } from './columns';
import type { RowCommand } from './extension';
import { cellsOf, namesOf } from './naming';

/** One page of records, with what can be done to each. */
export class ResultTable extends View<{ admin: Administration; collection: AnyPagedList }> {
  static override className = 'table-frame at-most';

  /**
   * What the last drawing showed; undefined before the first, which therefore counts as a change.
   * The query is compared by identity, so an object altered in place would not be noticed.
   */
  private shown?: { query: object; page: number };

  /** Below a search form there would be too little room left to fill. */
  override onShow() {
    this.el.classList.toggle('fills', this.options.admin.hasList);
  }

  protected override draw() {
    // The wrapper surrounds the actual drawing, because that may remove the row whose button has
    // the focus.
    handingFocusOn(this.el, () => super.draw());
    const { query, state } = this.options.collection;
    const page = state.currentPage;
    // Another page or order is read from its top, also where the whole screen scrolls.
    if (query !== this.shown?.query || page !== this.shown.page) {
      this.el.scrollTop = 0;
      // Scrolls the page only if the top of the table lies above the visible area, so a table
      // whose top is in view does not jump.
      if (this.el.getBoundingClientRect().top < 0) this.el.scrollIntoView();
    }
    this.shown = { query, page };
  }

  override template() {
    const { admin, collection } = this.options;
    // `every` is true for an empty list, so without the check of the length an empty page would
    // show Select All as ticked.
    const isAllTicked = collection.length > 0 && collection.models.every(record => admin.ticked.has(record));
    // Names are made for the page together, and each record gets a name and a mark from the
    // result.
    const names = namesOf(collection.models, admin.entity);
    // Ordered by column first: `cells[2][0]` is the third column of the first record. The rows
    // below turn this around by taking the same index from each column.
    const cells = admin.columns.map(column => cellsOf(column, collection.models));
    return html`<table class="veska-table administration">
      <thead><tr>
        ${admin.columns.map(column => this.header(column))}
        <th class="veska-admin-commands">Commands</th>
        ${
          admin.hasTicks
            ? html`<th class="veska-admin-select-all"><label class="tick">
          <input type="checkbox" class="veska-select-all" .checked=${live(isAllTicked)}
            @change=${() => this.tick(collection.models, !isAllTicked)}>Select All</label></th>`
            : nothing
        }
      </tr></thead>
      <tbody>${repeat(
        collection.models,
        record => record,
        (record, at) => {
          const texts = cells.map(column => column[at]!);
          return this.row(record, texts, names.get(record)!);
        },
      )}</tbody>
    </table>`;
  }

  private header({ label, sortKey }: Column) {
    // A column without a sort key gets a plain heading that cannot be clicked.
    if (!sortKey) return html`<th>${label}</th>`;
    const { admin, collection } = this.options;
    return sortHeading(collection, {
      text: label,
      key: sortKey,
      className: 'veska-admin-sort',
      // Sorting goes through the administration instead of straight to the collection.
      sortBy: (key, direction) => admin.sortBy(key, direction),
    });
  }

  private row(record: AnyRecord, cells: readonly string[], { name, mark }: { name: string; mark: string }) {
    const { admin } = this.options;
    // The browser flips a box by itself when it is clicked. `live` in the template compares with
    // the box's real state, not with the value last drawn, so the box ends up agreeing with
    // `ticked`.
    const isTicked = admin.ticked.has(record);
    // A row that is empty otherwise says its name, as its buttons do.
    const texts = cells.some(Boolean) ? this.marked(record, cells, mark) : cells.with(0, name);
    return html`<tr class="veska-super-list-list-row" data-id=${record.id!}>
      ${admin.columns.map(({ label }, at) => html`<td data-label="${label}: " title=${texts[at]!}>${texts[at]}</td>`)}
      <td class="veska-admin-commands">${[...this.commands(record)].map(command => this.command(command, record, name))}</td>
      ${
        admin.hasTicks
          ? html`<td class="veska-admin-select-all"><label class="tick">
        <input type="checkbox" class="veska-select-all-input" value=${record.id!} aria-label="Select ${name}"
          .checked=${live(isTicked)} @change=${() => this.tick([record], !isTicked)}></label></td>`
          : nothing
      }
    </tr>`;
  }

  /** A row's own id stands where it does not read as that of another record, and only once. */
  private marked({ id }: AnyRecord, cells: readonly string[], mark: string) {
    // The mark goes into the first column that has no `names`. If there is none, `findIndex` gives
    // -1 and the first column takes it.
    const own = Math.max(
      0,
      this.options.admin.columns.findIndex(({ names }) => !names),
    );
    // For id 12, a row with a cell that reads exactly "12" stays as it is; otherwise the mark is
    // appended to the chosen cell. `with` returns a copy, so the texts passed in are unchanged.
    return cells.includes(String(id)) ? cells : cells.with(own, cells[own] + mark);
  }

  /**
   * Edit comes first, then the extension's commands, then Delete. A command without `when` applies
   * to all rows, and without `mayDelete` the general permission to delete is enough.
   */
  private *commands(record: AnyRecord): Generator<RowCommand> {
    const { admin } = this.options;
    const { extension, events, texts, tile } = admin;
    if (admin.offers('edit'))
      yield { label: 'Edit', title: 'Edit', className: 'veska-edit-button', run: ({ id }) => void tile.trigger(events.showEdit, id) };
    yield* extension.rowCommands?.filter(({ when }) => !when || when(record)) ?? [];
    if (admin.offers('delete') && (!extension.mayDelete || extension.mayDelete(record)))
      yield { label: 'Delete', title: texts.deleteOne, className: 'danger veska-delete-button', run: () => admin.askToDelete(record) };
  }

  /**
   * A command with `href` becomes a link, and its `run` is then ignored. The record's name is part
   * of the spoken label, as the visible one is the same in row after row.
   */
  private command({ label, title, sign, className = '', href, target, run }: RowCommand, record: AnyRecord, name: string) {
    const { admin } = this.options;
    const content = html`${sign ? icon(sign) : nothing}${label}`;
    return href
      ? html`<a class="button small quiet ${className}" href=${href(record, admin)} aria-label="${label} ${name}" target=${target ?? nothing}>${content}</a>`
      : html`<button type="button" class="button small quiet ${className}" title=${title ?? nothing} aria-label="${label} ${name}"
          @click=${(event: Event) => busy(event, () => run?.(record, admin))}>${content}</button>`;
  }

  private tick(records: readonly AnyRecord[], isOn: boolean) {
    // Select All passes the whole page with the opposite of its present state: if only some are
    // ticked it ticks the rest, and if all are it clears them. Other pages are not touched.
    const { ticked } = this.options.admin;
    for (const record of records) {
      if (isOn) ticked.add(record);
      else ticked.delete(record);
    }
    // One drawing after the whole batch brings the row boxes and Select All into line.
    this.render();
  }
}
