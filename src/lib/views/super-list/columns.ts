/*
 * Fills out a list's column settings and reads from a record what a column shows and what it is
 * sorted by. Both `columnsOf` and `hasHeadings` start from `givenColumns`, so they agree on the
 * fallback to a single column when none are given.
 */
import type { AnyRecord } from '../../data';
import { labelOf } from '../../entity';
import { plainText } from '../lists/cells';
import { answerOf, type Column, type GivenColumn, type ListSettings } from './options';

/** The columns in full, however they were given. They may differ from record to record. */
export function columnsOf<R extends AnyRecord>(options: ListSettings<R>, record?: R): Column<R>[] {
  const {
    collection: { entity },
    sort,
    sortComparator,
    sortToolTips,
    showToolTips,
  } = options;
  return givenColumns(options, record).map((given, position) => {
    const column: Column<R> = typeof given === 'string' ? { key: given } : typeof given === 'function' ? { cell: given } : given;
    // The given column is spread last, so its own heading, tip or order wins over the settings,
    // which match by position: with `sort` ['Name'], the plain key 'title' is headed Name, but {
    // key: 'title', heading: 'Title' } keeps Title.
    return {
      heading: (sort === true ? undefined : sort?.[position]) ?? (column.key ? labelOf(entity, column.key) : ''),
      tip: showToolTips ? sortToolTips?.[position] : undefined,
      order: sortComparator?.[position] ?? undefined,
      ...column,
    };
  });
}

export const hasHeadings = <R extends AnyRecord>(options: ListSettings<R>) =>
  !!options.sort || givenColumns(options).some(column => typeof column === 'object');

export const cellOf = <R extends AnyRecord>({ key, cell }: Column<R>, record: R) => (cell ? cell(record) : key && record.text(key));

/** Dates and numbers by their value; everything else by what a person reads, such as the name of a related record. */
export function sortValueOf<R extends AnyRecord>(column: Column<R>, record: R) {
  const { key, cell, value } = column;
  // A column's own `value` wins over everything below, even where the field has a kind of its own.
  if (value) return value(record);
  if (!key) return plainText(cell?.(record));
  const kind = record.entity.fields[key]?.kind;
  return kind === 'one' || kind === 'many' || kind === 'choice' ? record.text(key) : record.get(key);
}

function givenColumns<R extends AnyRecord>({ columns = [], collection }: ListSettings<R>, record?: R): readonly GivenColumn<R>[] {
  const given = answerOf(columns, record);
  return given.length ? given : [collection.entity.display ?? 'id'];
}
