export type Arrow = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

/** Among the rows and columns that are shown, all from 0. */
export interface Place {
  row: number;
  column: number;
  index: number;
}

/** Where an arrow key takes a tile, given how many each cell holds; nowhere at the edge. */
export function neighbourOf({ row, column, index }: Place, key: Arrow, counts: readonly number[][]): Place | undefined {
  const step = key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 1;
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const count = counts[row]![column + step];
    return count === undefined ? undefined : { row, column: column + step, index: Math.min(index, count) };
  }
  if (index + step >= 0 && index + step < counts[row]![column]!) return { row, column, index: index + step };

  const next = counts[row + step];
  if (!next) return;
  // Going up or down opens no new column.
  const nearest = Math.min(column, Math.max(next.findLastIndex(Boolean), 0));
  return { row: row + step, column: nearest, index: step > 0 ? 0 : next[nearest]! };
}
