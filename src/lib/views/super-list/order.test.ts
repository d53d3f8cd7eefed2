/*
 * Pins down how mixed values are ordered, forwards and backwards, and that ties are stable.
 */
import { expect, test } from 'vitest';
import { sortedBy } from './order';

test.each([
  ['numbers, also as text, by size', ['10', 9, '-1', '2.5'], ['-1', '2.5', 9, '10']],
  ['texts as a person would', ['b', 'Émile', 'A', 'Zoe'], ['A', 'b', 'Émile', 'Zoe']],
  ['texts by the size of the numbers in them', ['Block 10', 'Block 2', 'Block 1'], ['Block 1', 'Block 2', 'Block 10']],
  ['nothing as 0', [3, null, -3], [-3, null, 3]],
  ['numbers before texts, in whatever order they come', ['B2', 10, '1.2.3', '', 'A1', 9], ['', 9, 10, '1.2.3', 'A1', 'B2']],
])('sorts %s', (_, given, wanted) => {
  expect(sortedBy<unknown>(given, value => value)).toEqual(wanted);
  // An exact mirror image, which holds because no two values within a case compare as equal.
  expect(sortedBy<unknown>(given, value => value, -1)).toEqual(wanted.toReversed());
});

test('equal values keep their place in both directions', () => {
  const rooms = ['B1', 'A1', 'B2', 'A2'];
  // The key is the first character, so B1 and B2 tie; going down swaps the letters but not 1 and
  // 2.
  expect([1, -1].map(direction => sortedBy(rooms, ([wing]) => wing, direction as 1 | -1).join())).toEqual(['A1,A2,B1,B2', 'B1,B2,A1,A2']);
});
