import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { AnyPagedList, type AnyRecord, type ListOf } from '../../data';
import { drawnCell } from './cells';
import { bindHandlers, type Handlers } from '../handlers';
import { PaginationView } from './pager';
import { RowView } from './row-view';
import { loadingState } from '../feedback/states';
import { handingFocusOn } from '../focus';
import { View } from '../view';

/** A field's name, or a function that answers text, a template or a view. */
type Columns<R extends AnyRecord> = { [header: string]: Parameters<R['get']>[0] | ((record: R) => unknown) };

export interface TableViewOptions<R extends AnyRecord> {
  collection: ListOf<R>;
  /** By header, in their order. A header that begins with "_" is not shown. */
  columns: Columns<R>;
  /** By header: the names by which the server knows the columns, written on their header cells. */
  sortKeys?: { [header: string]: string };
  heading?: string;
  /** "always": the table and its header also stand while there are no records. */
  headerRow?: boolean | 'always';
  /** False: a list that has pages is shown without its pager. */
  hasPager?: boolean;
  /** Stands in place of the table while there are no records: text, a template, or a function that answers either. */
  emptyTemplate?: unknown;
  /** Only the records that pass have a row. */
  condition?(record: R, columns: Columns<R>): boolean;
  rowClass?: string | ((record: R) => string);
  events?: Handlers;
  className?: string;
}

/** A short table to read, with a pager where its list has pages. For long lists, sorting and search there is `SuperList`. */
export class TableView<R extends AnyRecord = AnyRecord> extends View<TableViewOptions<R>> {
  static override className = 'stack';

  constructor(options: TableViewOptions<R>) {
    super(options);
    bindHandlers(this.el, options.events);
    if (options.condition) this.listenTo(options.collection, 'change', this.redraw);
  }

  protected override draw() {
    handingFocusOn(this.el, () => super.draw());
  }

  override template() {
    const { heading, collection, headerRow, hasPager = true } = this.options;
    return html`
      ${heading ? html`<h2>${heading}</h2>` : nothing}
      ${collection.length || headerRow === 'always' ? this.table() : this.empty()}
      ${
        hasPager && collection instanceof AnyPagedList
          ? this.place('pager', () => new PaginationView({ collection, className: 'veska-table-view-pagination' }))
          : nothing
      }`;
  }

  private table() {
    const { collection, columns, condition, headerRow = true, heading, rowClass, sortKeys = {}, className = '' } = this.options;
    const records = collection.models.filter(record => condition?.(record, columns) ?? true);
    const header = (text: string) =>
      text.startsWith('_')
        ? html`<td></td>`
        : html`<th scope="col" class=${sortKeys[text] ? 'veska-admin-sort' : nothing} data-sort-key=${sortKeys[text] ?? nothing}>${text}</th>`;
    return html`
      <div class="table-frame">
        <table class="veska-table veska-table-view ${className}" aria-label=${heading ?? nothing} aria-busy=${collection.isLoading}>
          ${headerRow ? html`<thead><tr>${Object.keys(columns).map(header)}</tr></thead>` : nothing}
          <tbody>${repeat(
            records,
            model => model,
            model => this.place(model, () => new TableRow({ model, columns, rowClass })),
          )}</tbody>
        </table>
      </div>`;
  }

  private empty() {
    const { collection, emptyTemplate } = this.options;
    if (collection.isLoading) return loadingState();
    return typeof emptyTemplate === 'function' ? emptyTemplate() : emptyTemplate;
  }
}

class TableRow<R extends AnyRecord> extends RowView<{ model: R } & Pick<TableViewOptions<R>, 'columns' | 'rowClass'>> {
  static override tag = 'tr';

  override template() {
    const { model, columns } = this.options;
    return Object.entries(columns).map(
      ([header, column]) => html`
      <td data-th=${header}>${drawnCell(typeof column === 'function' ? column(model) : model.text(column), this)}</td>`,
    );
  }

  override afterRender() {
    const { model, rowClass = '' } = this.options;
    this.el.className = typeof rowClass === 'function' ? rowClass(model) : rowClass;
  }
}
