import type { AnyList } from '../../lib/data';

/** Posts: the one that was changed last comes first. */
export const sortByModified = <List extends AnyList>(list: List, options?: { silent: boolean }) =>
  sortByTime(list, 'modified', -1, options);

/** An event's photos: the oldest comes first, and those that are not saved yet last. */
export const sortByCreated = <List extends AnyList>(list: List) => sortByTime(list, 'created', 1);

/** Each time is read once: reading it costs more than comparing it. */
function sortByTime<List extends AnyList>(list: List, key: string, direction: 1 | -1, options?: { silent: boolean }) {
  const timed = list.models.map(record => ({ record, time: String(record.get(key) ?? '9999') }));
  timed.sort((a, b) => direction * (a.time < b.time ? -1 : Number(a.time > b.time)));
  return list.set(
    timed.map(({ record }) => record),
    options,
  );
}
