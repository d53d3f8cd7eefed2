import type { AnyList, AnyRecord } from '../../lib/data';

/** Posts: the one that was changed last comes first. */
export const sortByModified = <List extends AnyList>(list: List) => list.set(list.models.toSorted((a, b) => compare('modified', b, a)));

/** An event's photos: the oldest comes first, and those that are not saved yet last. */
export const sortByCreated = <List extends AnyList>(list: List) => list.set(list.models.toSorted((a, b) => compare('created', a, b)));

function compare(key: string, ...records: [AnyRecord, AnyRecord]) {
  const [first, second] = records.map(record => String(record.get(key) ?? '9999'));
  return first!.localeCompare(second!);
}
