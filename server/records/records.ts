import type { Entity } from '../../src/lib/entity';
import type { Row } from '../database';
import { Problem } from '../problem';
import { sql, tableOf, type Sql } from '../sql';
import { EndlessTurn, hurried, inTurn, unhurried } from '../turns';
import type { Caller } from './caller';
import { matching } from './filters';
import { orderedIds, type Rows } from './order';
import { read } from './reader';
import { keepReceipt, receiptOf } from './receipts';
import { remove } from './remover';
import { idOf, missing, storedValue } from './stored';
import { expandsOfParts, save } from './writer';

/** As in an address: filters, `expand`, `sort`, `direction`, `limit`. The entity's prefix may be left out. */
export type Query = URLSearchParams | { [name: string]: string | number | readonly (string | number)[] | undefined };

const largestPage = 10_000;
const manyRows = 10_000;
const largestBatch = 250;
/** In ms. A batch that takes longer is given up: one record may take a hundred times as long as the one before. */
const longestBatch = 60;

/** The first records of a list, and the way to those after them. */
export interface Batch {
  rows: Row[];
  next?(): Batch;
}

/** The records of one entity, as one caller may read and change them. */
export class Records {
  constructor(
    readonly caller: Caller,
    readonly entity: Entity,
  ) {}

  list(given: Query = {}) {
    const query = parametersOf(given);
    return this.read(this.listedIds(query), query);
  }

  /** The list in batches. Which records it holds is settled now. */
  batches(query: URLSearchParams) {
    return this.batch(this.listedIds(query), query);
  }

  /** One page of the list, in batches as well. */
  page(query: URLSearchParams) {
    const [page, size] = [wholeNumber(query, 'page') ?? 1, Math.min(wholeNumber(query, 'per_page') ?? 25, largestPage)];
    const where = this.matching(query);
    const total = this.total(where);
    const ids = total ? this.ids({ where, areMany: total > manyRows }, query, size, (page - 1) * size) : [];
    return { state: { total, page }, batch: this.batch(ids, query) };
  }

  count(query: Query = {}) {
    return this.total(this.matching(parametersOf(query)));
  }

  /** The one record that matches exactly. A filter without a value matches nothing. */
  first(given: Query = {}): Row | undefined {
    const query = parametersOf(given);
    return this.read(this.ids({ where: this.matching(query, true) }, query, 1), query)[0];
  }

  /** A record that the caller may not see is not there for them. */
  get(id: unknown, expand?: string | null): Row {
    this.refuseStrangers();
    const [row] = read(this.caller, this.entity, [idOf(id, this.entity)], { expand, isAlone: true });
    if (!row) throw missing(this.entity);
    return row;
  }

  /** Makes a record, or changes the given fields of the one with this id. Answers it with the parts that came along. */
  save(sent: Row, id?: unknown, expand?: string | null): Row {
    return this.caller.database.transaction(() => this.saved(this.store(sent, id), sent, expand));
  }

  /** The same for a request that saves one record: others are served between storing it and reading it back. */
  async saveInTurns(store: () => number, sent: Row, expand?: string | null): Promise<Row> {
    const id = await inTurn(store);
    return inTurn(() => readBack(id, () => this.saved(id, sent, expand)));
  }

  /** Like `save`, answering only the id: reading a record back is a third of the work. */
  store(sent: Row, id?: unknown) {
    return this.caller.database.transaction(() => save(this.caller, this.entity, sent, id ? idOf(id, this.entity) : undefined));
  }

  /** Makes a record that a screen sends under a `cid`. When it comes again, as its response was lost, it takes the place of what came before. */
  storeOnce({ cid, ...sent }: Row) {
    const { caller, entity } = this;
    return caller.database.transaction(() => {
      const receipt = receiptOf(caller, entity, cid);
      const known = receipt.record && storedValue(caller.database, entity, receipt.record, 'id');
      const record = this.store(sent, known);
      keepReceipt(caller, entity, cid, { ...receipt, record, wasMade: true });
      return record;
    });
  }

  /** Deletes all of these records, or none. It may take its time: nobody can delete less than one record with all that belongs to it. */
  remove(ids: readonly unknown[]) {
    const known = ids.map(id => idOf(id, this.entity));
    unhurried(() => this.caller.database.transaction(() => remove(this.caller, this.entity, known)));
  }

  private saved(id: number, sent: Row, expand?: string | null): Row {
    const expands = [expand, ...expandsOfParts(this.entity, sent)];
    return read(this.caller, this.entity, [id], { expand: expands.join('|') })[0] ?? { id };
  }

  private matching(query: URLSearchParams, isLookup = false) {
    this.refuseStrangers();
    return matching(this.caller, this.entity, query, { isLookup });
  }

  /** A batch holds twice as many records as the one before, or half as many if that took its time. Where that is too much, it tries with half. */
  batch(ids: readonly number[], query: URLSearchParams, most = largestBatch): Batch {
    const size = Math.min(most, largestBatch, ids.length);
    const start = performance.now();
    const read = () => this.read(ids.slice(0, size), query);
    try {
      const rows = size > 1 ? hurried(longestBatch, read) : read();
      if (ids.length <= size) return { rows };
      const nextSize = performance.now() - start < longestBatch / 2 ? 2 * size : Math.ceil(size / 2);
      return { rows, next: () => this.batch(ids.slice(size), query, nextSize) };
    } catch (problem) {
      if (!(problem instanceof EndlessTurn) || size === 1) throw problem;
      return { rows: [], next: () => this.batch(ids, query, size >> 1) };
    }
  }

  private listedIds(query: URLSearchParams) {
    return this.ids({ where: this.matching(query) }, query, wholeNumber(query, 'limit') ?? -1);
  }

  /** Ids first: sorting whole rows would copy every one of them, only to drop all but a page. */
  private ids(rows: Rows, query: URLSearchParams, limit: number, offset = 0): number[] {
    const ordered = sql`${orderedIds(this.caller, this.entity, rows, query)} LIMIT ${limit} OFFSET ${offset}`;
    return this.caller.database.tuples([sql`id`], sql`FROM (${ordered})`).flat();
  }

  private read(ids: readonly number[], query: URLSearchParams) {
    return read(this.caller, this.entity, ids, { expand: query.get('expand') });
  }

  private total(where: Sql) {
    return this.caller.database.column(sql`SELECT count(*) FROM ${tableOf(this.entity)} WHERE ${where}`)[0]!;
  }

  private refuseStrangers() {
    if (!this.caller.grants(this.entity, 'read').length) this.caller.refuse('see', this.entity);
  }
}

/** What is stored already is not refused any more, however little can be answered. */
export function readBack(id: number, work: () => Row): Row {
  try {
    return work();
  } catch (problem) {
    if (problem instanceof Problem) return { id };
    throw problem;
  }
}

const parametersOf = (query: Query) =>
  query instanceof URLSearchParams
    ? query
    : new URLSearchParams(Object.entries(query).map(([name, value]) => [name, [value ?? []].flat().join('|')]));

function wholeNumber(query: URLSearchParams, name: string) {
  const text = query.get(name);
  if (text && !/^[1-9]\d{0,8}$/.test(text)) throw new Problem(400, `"${name}" must be a whole number from 1.`);
  return text ? Number(text) : undefined;
}
