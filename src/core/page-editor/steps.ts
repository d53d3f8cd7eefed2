import type { Arrangement, Cell } from './arrangement';

export type Arrow = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

/** Among the rows and columns that are shown, all from 0. */
export interface Place {
  row: number;
  column: number;
  index: number;
}

/**
 * Where an arrow key takes a tile. Up and down lead into a builder that stands next to it, and at a builder's edge out of that one,
 * unless it is the `outermost` that is being edited.
 */
export function destinationOf(
  tile: number,
  key: Arrow,
  arrangement: Arrangement,
  outermost: number,
): { cell: Cell; index: number } | undefined {
  const { parent_id, tiles } = arrangement.cellOf(tile)!;
  const from = placeOf(tile, arrangement);
  const grid = arrangement.gridOf(parent_id);
  const step = { ArrowUp: -1, ArrowDown: 1, ArrowLeft: 0, ArrowRight: 0 }[key];

  const neighbour = Number(tiles.models[from.index + step]?.id);
  if (step && arrangement.builders.has(neighbour)) {
    const cell = arrangement.gridOf(neighbour).at(step > 0 ? 0 : -1)![0]!;
    return { cell, index: step > 0 ? 0 : cell.tiles.length };
  }
  const counts = grid.map(line => line.map(cell => cell.tiles.length));
  const to = neighbourOf(from, key, counts, !!arrangement.builders.get(parent_id)?.cells);
  if (to) return { cell: grid[to.row]![to.column]!, index: to.index };
  if (!step || parent_id === outermost) return;
  return { cell: arrangement.cellOf(parent_id)!, index: placeOf(parent_id, arrangement).index + Math.max(step, 0) };
}

export function placeOf(tile: number, arrangement: Arrangement): Place {
  const cell = arrangement.cellOf(tile)!;
  const grid = arrangement.gridOf(cell.parent_id);
  const row = grid.findIndex(line => line.includes(cell));
  return { row, column: grid[row]!.indexOf(cell), index: cell.tiles.models.indexOf(cell.tiles.get(tile)!) };
}

/** The next place within one grid, given how many each cell holds; nowhere at the edge. */
export function neighbourOf({ row, column, index }: Place, key: Arrow, counts: readonly number[][], isFixed = false): Place | undefined {
  const step = key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 1;
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const count = counts[row]![column + step];
    return count === undefined ? undefined : { row, column: column + step, index: Math.min(index, count) };
  }
  if (index + step >= 0 && index + step < counts[row]![column]!) return { row, column, index: index + step };

  const next = counts[row + step];
  if (!next) return;
  if (isFixed) {
    const same = Math.min(column, next.length - 1);
    return { row: row + step, column: same, index: step > 0 ? 0 : next[same]! };
  }
  // A tile that is alone in the last row would only push the empty row on before it.
  const isAlone = counts[row]!.reduce((sum, count) => sum + count) === 1;
  if (isAlone && row + step === counts.length - 1) return;
  // Going up or down opens no new column.
  const nearest = Math.min(column, Math.max(next.findLastIndex(Boolean), 0));
  return { row: row + step, column: nearest, index: step > 0 ? 0 : next[nearest]! };
}
