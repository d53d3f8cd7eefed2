import type { Row } from '../database';

/** A place for tiles in a page or a builder. Rows and columns count from 0. */
export interface Cell {
  row: number;
  column: number;
  label?: string;
}

export const gridOf = (rows: number, columns: number): Cell[][] =>
  Array.from({ length: rows }, (_, row) => Array.from({ length: columns }, (_, column) => ({ row, column })));

/** The cells in which these tiles stand, line by line. */
export function usedCells(placements: readonly Row[]): Cell[][] {
  return numbersOf(placements, 'row').map(row => {
    const inRow = placements.filter(placement => (placement.row ?? 0) === row);
    return numbersOf(inRow, 'column').map(column => ({ row, column }));
  });
}

/** The cell in which a tile is shown: its own, or the nearest where that is gone, so that a table made smaller loses nothing. */
export function cellOf({ row, column }: Row, cells: readonly Cell[][]) {
  const distance = (cell: Cell) => Math.abs(cell.row - (row ?? 0)) + Math.abs(cell.column - (column ?? 0));
  return cells.flat().reduce((nearest, cell) => (distance(cell) < distance(nearest) ? cell : nearest));
}

const numbersOf = (placements: readonly Row[], key: 'row' | 'column') =>
  [...new Set<number>(placements.map(placement => placement[key] ?? 0))].sort((a, b) => a - b);
