import type { AnyRecord, ListOf } from '../../data';
import { finds } from '../../text';
import { columnsOf, sortValueOf } from './columns';
import type { Column, SuperListOptions } from './options';
import { sortedBy, type Direction } from './order';

/** `sortOrder` 0: switched off, after the third press. */
export interface Sorting {
  sortColumn: number;
  sortOrder: Direction | 0;
}

// Kept with the records, so that a list that is made again, as when its tab is chosen, stands as it was left.
const sortings = new WeakMap<object, Sorting>();

/** The lists of these records show them in their own order again. */
export const forgetSorting = (collection: object) => void sortings.delete(collection);

export function sortingOf<R extends AnyRecord>(options: SuperListOptions<R>): Sorting | undefined {
  if (options.mode !== 'pageable') return sortings.get(options.collection);
  const { sort, direction } = options.collection.query;
  if (!sort) return;
  return { sortColumn: columnsOf(options).findIndex(column => serverOrderOf(column) === sort), sortOrder: direction === 'DESC' ? -1 : 1 };
}

/** Ascending, descending, then off where there is a default order. Pageable lists ask the server. */
export async function sortBy<R extends AnyRecord>(options: SuperListOptions<R>, position: number) {
  const { collection, defaultOrder, mode } = options;
  const before = sortingOf(options);
  const present = before?.sortColumn === position && !options.sortsAscendingOnly ? before.sortOrder : 0;
  const sortOrder = present === 1 ? -1 : present === -1 && defaultOrder ? 0 : 1;
  if (mode === 'pageable') await askInOrder(collection, columnsOf(options)[position]!, sortOrder);
  else sortings.set(collection, { sortColumn: sortOrder ? position : -1, sortOrder });
}

export function canSortBy<R extends AnyRecord>({ groupBy, mode }: SuperListOptions<R>, column: Column<R>) {
  return !groupBy && !!column.heading && column.order !== false && (mode !== 'pageable' || !!serverOrderOf(column));
}

export function groupOf<R extends AnyRecord>({ groupBy }: SuperListOptions<R>, record: R) {
  return typeof groupBy === 'function' ? String(groupBy(record) ?? '') : groupBy ? record.text(groupBy) : '';
}

/** The records in the order in which they are shown. The list that holds them is not touched. */
export function inOrder<R extends AnyRecord>(options: SuperListOptions<R>): readonly R[] {
  const {
    collection: { models },
    groupBy,
    mode,
    defaultOrder,
  } = options;
  if (groupBy) return sortedBy(models, record => groupOf(options, record));
  if (mode === 'pageable') return models;
  const sorting = sortingOf(options);
  const column: Column<R> | undefined = sorting?.sortOrder
    ? columnsOf(options)[sorting.sortColumn]
    : typeof defaultOrder === 'string'
      ? { key: defaultOrder }
      : typeof defaultOrder === 'function'
        ? { order: defaultOrder }
        : undefined;
  return column ? byColumn(models, column, sorting?.sortOrder || 1) : models;
}

export function matcherOf<R extends AnyRecord>(options: SuperListOptions<R>, query: string): (record: R) => boolean {
  if (!query || options.mode === 'pageable' || !options.search) return () => true;
  const { search } = options;
  return typeof search === 'function' ? record => search(record, query) : record => finds(query, record.text(search));
}

function byColumn<R extends AnyRecord>(records: readonly R[], column: Column<R>, direction: Direction) {
  const { order } = column;
  return typeof order === 'function'
    ? records.toSorted((a, b) => direction * order(a, b))
    : sortedBy(records, record => sortValueOf(column, record), direction);
}

const serverOrderOf = <R extends AnyRecord>({ order, key }: Column<R>) => (typeof order === 'string' ? order : key);

function askInOrder<R extends AnyRecord>(collection: ListOf<R>, column: Column<R>, order: Sorting['sortOrder']) {
  const direction = order === 1 ? 'ASC' : order === -1 ? 'DESC' : undefined;
  return collection.fetch({ ...collection.query, sort: direction && serverOrderOf(column), direction });
}
