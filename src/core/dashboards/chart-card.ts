import back from '@tabler/icons/outline/chevron-left.svg?raw';
import { html, nothing } from 'lit-html';
import { pagedListOf, type AnyRecord, type QueryParams } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { icon, reportFailure, TableView, View } from '../../lib/views';
import { cardClass, cardHeader } from './card';

export interface DrillDown {
  /** The start of the period that was picked. */
  date: string;
  query: QueryParams;
  /** The entries' fields, by the headings of their columns. */
  columns: { [heading: string]: string };
  sortKeys?: { [heading: string]: string };
  note?: string;
  /** Further buttons beside the way back. */
  buttons?: unknown;
}

/** A card that shows a chart or, in its place, the entries behind one of its sections. */
export abstract class ChartCard<Options extends object> extends View<Options> {
  static override tag = 'section';
  static override className = cardClass;

  private opened?: DrillDown;

  protected abstract get heading(): string;
  protected abstract chartButtons(): unknown;
  protected abstract chart(): unknown;

  override template() {
    const { opened, heading } = this;
    if (!opened) return this.layout(heading, this.chartButtons(), this.chart());
    return this.layout(
      html`${heading} <span class="quiet">${opened.date}</span>`,
      html`${opened.buttons}<button type="button" class="button small quiet" @click=${this.backToChart}>${icon(back)}Back to graph</button>`,
      html`${opened.note ? html`<p class="note-view">${opened.note}</p>` : nothing}${this.place(opened, () => entriesTable(opened))}`,
    );
  }

  protected drillDown(opened?: DrillDown) {
    this.opened = opened;
    this.render();
    // Whatever had the focus has just left the page.
    this.el.querySelector('h2')!.focus({ preventScroll: true });
  }

  protected backToChart() {
    this.drillDown();
  }

  private layout(heading: unknown, buttons: unknown, content: unknown) {
    return html`${cardHeader(heading, buttons)}<div class="veska-dashboard-content">${content}</div>`;
  }
}

/** The list of what a query finds. It is empty at first, and reports its own failure. */
export function entriesFor(query: QueryParams) {
  getLogger('VESKA.Core').debug('Drill-down', query);
  const entries = pagedListOf('Core.DocumentEntry', { pageSize: 5 });
  entries.fetch({ params: query }).catch(reportFailure);
  return entries;
}

function entriesTable({ query, columns, sortKeys }: DrillDown) {
  const collection = entriesFor(query);
  const cellOf = (key: string) => (entry: AnyRecord) => entry.text(key);
  return new TableView({
    collection,
    sortKeys,
    columns: Object.fromEntries(Object.entries(columns).map(([heading, key]) => [heading, cellOf(key)])),
    emptyTemplate: () =>
      html`<p class="quiet">${collection.problem ? 'The entries could not be loaded.' : 'No matching results found'}</p>`,
  });
}
