// What hosting pages and the operator's other features call on records and lists, beside what stands in the classes themselves.
import { AnyList, AnyPagedList, AnyRecord, blank, parseQueryParams, type SaveOptions } from '../data';
import { Asker, type Manner } from '../data/asker';
import { isSame, type Row } from '../entity';

/** Whether a record has all these values. */
const having = (values: Row) => (record: AnyRecord) => Object.entries(values).every(([key, value]) => isSame(record.get(key), value));

const ofBoth = {
  primaryKey: 'id',
  parseQueryParams(this: Asker, params = this.queryParams) {
    return parseQueryParams(params);
  },
};

const ofRecords = {
  clone(this: AnyRecord) {
    return this.copy();
  },
};

const ofLists = {
  /** Another list of the same records. */
  clone(this: AnyList) {
    return this.copy({ withRecords: false });
  },
  /** Saves a new record, which joins the list at once or, with `wait`, when it is stored. */
  create(this: AnyList, given: Row | AnyRecord, { wait, ...options }: SaveOptions & Manner & { wait?: boolean } = {}) {
    const record = given instanceof AnyRecord ? given : blank.record(this.entity, given);
    if (wait) record.once('sync', () => this.add(record));
    else this.add(record);
    void record.save({}, options);
    return record;
  },
  each(this: AnyList, callback: (record: AnyRecord, position: number) => void, context?: unknown) {
    this.models.forEach(callback, context);
    return this;
  },
  pluck(this: AnyList, key: string) {
    return this.models.map(record => record.get(key));
  },
  where(this: AnyList, values: Row) {
    return this.models.filter(having(values));
  },
  findWhere(this: AnyList, values: Row) {
    return this.models.find(having(values));
  },
  last(this: AnyList) {
    return this.at(-1);
  },
  size(this: AnyList) {
    return this.length;
  },
  toArray(this: AnyList) {
    return [...this.models];
  },
};

const ofPagedLists = {
  /** Orders what is asked for next: -1 is ascending, 1 descending. Without a key, the order is the server's own. */
  setSorting(this: AnyPagedList, key?: string | null, order = -1) {
    const direction = order > 0 ? 'DESC' : 'ASC';
    this.query = { ...this.query, sort: key || undefined, direction: key ? direction : undefined };
    return this;
  },
  getFirstPage(this: AnyPagedList, options?: Manner) {
    return this.fetch({ where: {}, ...this.query, ...options }); // A query, also the same one, starts at the first page.
  },
};

Object.assign(Asker.prototype, ofBoth);
Object.assign(AnyRecord.prototype, ofRecords);
Object.assign(AnyList.prototype, ofLists);
Object.assign(AnyPagedList.prototype, ofPagedLists);
Object.defineProperty(Asker.prototype, 'displayAttribute', {
  get(this: Asker) {
    return this.entity.display;
  },
  /** One list may be given its own. */
  set(this: Asker, value: string) {
    Object.defineProperty(this, 'displayAttribute', { value, writable: true });
  },
});
