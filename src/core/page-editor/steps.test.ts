/*
 * Checks the plain arithmetic of arrow keys on counts of tiles, without an arrangement or a page.
 */
import { expect, test } from 'vitest';
import { neighbourOf, type Arrow } from './steps';

/**
 * Each number is what one cell holds: the middle row has cells with three tiles, one and none.
 */
const counts = [[1, 0], [3, 1, 0], [0]];
const place = ([row = 0, column = 0, index = 0]: number[]) => ({ row, column, index });

test.each<[string, number[], Arrow, number[] | undefined]>([
  ['within its cell', [1, 0, 1], 'ArrowDown', [1, 0, 2]],
  ['to the end of the row above, which has fewer columns', [1, 1, 0], 'ArrowUp', [0, 0, 1]],
  ['into the empty row below', [1, 1, 0], 'ArrowDown', [2, 0, 0]],
  ['to the end of a shorter column', [1, 0, 2], 'ArrowRight', [1, 1, 1]],
  ['nowhere at the top', [0, 0, 0], 'ArrowUp', undefined],
  ['nowhere at the side', [1, 0, 0], 'ArrowLeft', undefined],
])('an arrow key takes a tile %s', (_, from, key, to) => {
  expect(neighbourOf(place(from), key, counts)).toEqual(to && place(to));
});

// Without the last argument the first case would give nothing too: its tile is alone in its row,
// and the row below is the last.
test('a tile keeps its column in a table, and is at the edge where it is alone in the last row', () => {
  expect(
    neighbourOf(
      place([0, 1]),
      'ArrowDown',
      [
        [0, 1],
        [0, 0],
      ],
      true,
    ),
  ).toEqual(place([1, 1]));
  expect(neighbourOf(place([0, 0]), 'ArrowDown', [[1, 0], [0]])).toBeUndefined();
});
