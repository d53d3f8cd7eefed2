import { compareIds, type Row } from '../entity';
import { queryIn, type Manner } from './asker';
import { AnyList, type ListOptions } from './list';
import type { AnyQuery } from './query';
import type { AnyRecord } from './record';
import { rowsOf } from './refused';
import { hasChangedSince, type ReadOptions } from './resource';
import { moment } from './turns';

export interface PagingOptions extends ListOptions {
  /** "server" holds one page at a time; "infinite" adds each next page to those before. */
  mode?: 'server' | 'infinite';
  pageSize?: number;
}

/** A list too long to ask for at once. */
export class AnyPagedList extends AnyList {
  readonly mode: NonNullable<PagingOptions['mode']>;
  state = { firstPage: 1, currentPage: 1, lastPage: 1, totalPages: 0, totalRecords: 0, pageSize: 25, noMoreRemote: false };
  /** On the last page of the device's copy, the pager offers `loadMore`. */
  remoteAfterLocal = false;
  /** For each pinned record, whether the last answer left it out. */
  private readonly pinned = new Map<AnyRecord, boolean>();
  /** Until a new query is answered, the records and the page number are those of the query before. */
  private startsAnew = false;
  /** When the list was last read from its start. */
  private readAt = 0;

  constructor(rows?: readonly Row[], { mode = 'server', pageSize = 25, ...options }: PagingOptions = {}) {
    super(rows, options);
    this.mode = mode;
    this.state.pageSize = pageSize;
  }

  /** A new query starts at the first page; without one the present page is asked for again. */
  override fetch(given?: AnyQuery & Manner, options?: ReadOptions): Promise<this> {
    const query = queryIn(given);
    this.query = query ?? this.query;
    this.startsAnew ||= !!query;
    const page = this.startsAnew || this.mode === 'infinite' ? 1 : this.state.currentPage;
    return this.telling(given, this.loadPage(page, { ...given, ...options }));
  }

  async getPage(page: number, options?: ReadOptions): Promise<this> {
    await this.loadPage(page, options);
    return this;
  }

  hasNextPage() {
    return this.state.currentPage < this.state.lastPage;
  }

  /** Does nothing while a page is on its way: scrolling asks many times. */
  async getNextPage(options?: ReadOptions) {
    if (!this.hasNextPage() || this.isLoading) return this;
    if (this.startsAnew) return this.fetch(undefined, options);
    const next = this.state.currentPage + 1;
    return this.mode === 'infinite' ? this.growTo(next, options) : this.getPage(next, options);
  }

  /** Keeps a record at the top of the list when a response leaves it out. Returns the function that ends this. */
  pin(record: AnyRecord) {
    this.pinned.set(record, false);
    return () => {
      if (this.pinned.get(record)) this.remove(record);
      this.pinned.delete(record);
    };
  }

  /** The pinned records that the last answer left out: they are as they were read before. */
  get leftOut() {
    return [...this.pinned.keys()].filter(record => this.pinned.get(record));
  }

  keepOnlyPinned() {
    return this.takeFirst([]);
  }

  /** Without a key, the server's own order. */
  sortBy(sort?: string, direction: AnyQuery['direction'] = 'ASC') {
    return this.fetch({ ...this.query, sort, direction: sort ? direction : undefined });
  }

  /** Brings the records that follow the last one from the server onto the device, and reads the page again. */
  async loadMore() {
    const { fetchFurther } = await import('./further'); // No first screen does.
    const limit = this.state.pageSize * 2;
    const batch = await fetchFurther(this, limit);
    this.state.noMoreRemote = batch.length < limit;
    return batch.length ? this.fetch() : this.trigger('sync', this);
  }

  private async loadPage(page: number, options?: ReadOptions): Promise<unknown> {
    const answer = await this.load(this.queryFor(page), options, rows => this.takePage(rows, page));
    const { currentPage, lastPage } = this.state;
    // The last record of the last page was deleted.
    return currentPage > lastPage && this.mode === 'server' && !this.isLoading ? this.loadPage(lastPage, options) : answer;
  }

  /**
   * When a record leaves the list or joins it, those behind it slide onto other pages, and one that slides onto a page that was read
   * already would never be seen. So after a change the pages are read again, and always before the list counts as complete.
   */
  private async growTo(page: number, options?: ReadOptions) {
    const {
      query,
      state: { lastPage, totalRecords },
    } = this;
    if (page < lastPage && !hasChangedSince(this.readAt, this.entity, this.searchFor(query))) {
      await this.getPage(page, options);
      if (this.query !== query || this.state.totalRecords === totalRecords) return this;
    }
    return this.getPagesUpTo(page, options);
  }

  /** Reads the list anew from its start up to the end of this page. One answer brings all: between two, records could move again. */
  async getPagesUpTo(page: number, options?: ReadOptions) {
    const { lastPage, pageSize } = this.state;
    const query = page < lastPage ? this.queryFor(1, page * pageSize) : this.query; // Without a page, a list comes whole.
    await this.load(query, options, answer => {
      const items = rowsOf(answer.items ?? answer);
      const lastRead = Math.ceil(items.length / pageSize); // A server may give fewer than it is asked for.
      this.takePage({ state: { ...answer.state, page: lastRead }, items }, 1);
    });
    return this;
  }

  private queryFor(page: number, per_page = this.state.pageSize) {
    return { ...this.query, params: { ...this.query.params, page, per_page } };
  }

  private takePage(answer: Row, page: number) {
    const rows = rowsOf(answer?.items ?? answer);
    const totalRecords = Number(answer.state?.total ?? rows.length);
    const totalPages = Math.ceil(totalRecords / this.state.pageSize);
    const currentPage = Number(answer.state?.page) || page;
    this.startsAnew = false;
    this.state = { ...this.state, currentPage, totalRecords, totalPages, lastPage: Math.max(totalPages, 1) };
    if (page === 1) this.readAt = moment();
    if (this.mode === 'infinite' && page > 1) this.takeFurther(rows);
    else this.takeFirst(rows);
  }

  private takeFirst(rows: readonly Row[]) {
    for (const record of this.pinned.keys()) this.pinned.set(record, !!this.get(record.id) && !isAmong(record, rows));
    return this.set([...this.leftOut, ...rows], { fromServer: true });
  }

  private takeFurther(rows: readonly Row[]) {
    for (const record of this.pinned.keys()) if (isAmong(record, rows)) this.pinned.set(record, false);
    this.add(rows, { fromServer: true });
  }
}

const isAmong = (record: AnyRecord, rows: readonly Row[]) => rows.some(row => compareIds(row.id, record.id));
