/*
 * Checks when `Entries` asks for a range, which answer it keeps and how `put` replaces entries.
 * Requests are only recorded, so each test decides when they are answered.
 */
import { expect, test } from 'vitest';
import { Entries } from './entries';
import type { EntryRequest } from './settings';

function calendar() {
  const requests: EntryRequest[] = [];
  const entries = new Entries(
    request => requests.push(request),
    () => {},
  );
  const show = (from: number, to: number) => entries.show({ start: new Date(2024, 2, from), end: new Date(2024, 2, to) });
  return { requests, entries, show };
}

// Days count from 1 March 2024: 1 to 32 ends on 1 April, and 29 to 36 runs on to 5 April, hence
// the second request.
test.each([
  ['a week of it', 4, 11, 1],
  ['the same', 1, 32, 1],
  ['a week over its end', 29, 36, 2],
])('after a month, %s', (_, from, to, asked) => {
  const { requests, show } = calendar();
  show(1, 32);
  requests[0]!.callback([]);
  show(from, to);
  expect(requests).toHaveLength(asked);
});

test('a range that was never answered is asked again, and a late answer loses', () => {
  const { requests, entries, show } = calendar();
  show(1, 32);
  show(4, 11);
  requests[1]!.callback([{ id: 2, title: 'New' }]);
  requests[0]!.callback([{ id: 1, title: 'Old' }]);
  expect(entries.all).toEqual([{ id: 2, title: 'New' }]);
});

test('a record has its newest entry only, and an occurrence is not the event of the same id', () => {
  const { entries } = calendar();
  const [event, occurrence, other] = [
    { id: 1, title: 'Talk' },
    { id: 1, title: 'Talk of Friday', isOccurrence: true },
    { id: 2, title: 'Tour' },
  ];
  entries.put([event, occurrence, other]);
  // The text '1' replaces the number 1, since marks are compared as strings, and the new entry
  // goes to the end.
  const moved = { id: '1', title: 'Long talk' };
  entries.put([moved]);
  expect(entries.all).toEqual([occurrence, other, moved]);
});
