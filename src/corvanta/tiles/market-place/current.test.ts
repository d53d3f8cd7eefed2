/*
 * Checks `currentEntries` against a fixed moment, first one post at a time, then for the order of
 * posts and events together.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import '../../records';
import { currentEntries } from './current';

/**
 * Months count from zero, so this is 15 March, and the cutoff a week earlier is 8 March at
 * 12:00:10.
 */
const now = new Date(2025, 2, 15, 12, 0, 10);
const post = (values: object) => recordOf('Corvanta.Post').set({ id: 1, modified: '2025-03-15 11:00:00', ...values }, { fromServer: true });
const event = (id: number, modified: string) => recordOf('Corvanta.Event').set({ id, modified }, { fromServer: true });

// An end date is cut to the minute: 12:00:59 becomes 12:00, which lies before 12:00:10, so that ad
// is out. An ad without `is_scheduled` is out too, while `'0'` lets it in at any age.
test.each([
  [{ type: 'alert', is_scheduled: 1, end_date: '01-03-2025 12:00' }, true],
  [{ type: 'alert' }, true],
  [{ type: 'ad' }, false],
  [{ type: 'ad', is_scheduled: '0', modified: '2024-03-15 12:00:00' }, true],
  [{ type: 'ad', is_scheduled: '1', end_date: '15-03-2025 12:01' }, true],
  [{ type: 'ad', is_scheduled: 1, end_date: '15-03-2025 12:00:59' }, false],
  [{ type: 'notice', is_scheduled: 1, end_date: '14-03-2025' }, false],
  [{ type: 'notice', is_scheduled: 1, end_date: 'soon' }, false],
  [{ type: 'notice', is_scheduled: 0, modified: '2025-03-08 13:00:00' }, true],
  [{ type: 'notice', is_scheduled: 0, modified: '2025-03-08 11:59:00' }, false],
  [{ type: 'poll', is_scheduled: 0 }, false],
])('a post with %j is listed: %s', (values, isListed) => expect(currentEntries([post(values)], [], now)).toHaveLength(Number(isListed)));

// Event 1, of 7 March, falls before the cutoff; event 2 does not.
test('posts keep their order, and the events of the last week follow', () => {
  const posts = ['notice', 'alert', 'ad'].map(type => post({ type, is_scheduled: 0 }));
  const entries = currentEntries(posts, [event(1, '2025-03-07 12:00:00'), event(2, '2025-03-13 12:00:00')], now);
  expect(entries.map(entry => entry.post?.get('type') ?? entry.event?.id)).toEqual(['notice', 'alert', 'ad', 2]);
});
