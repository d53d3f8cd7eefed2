import type { Row } from '../../database';
import { gridOf, type Cell } from '../../pages';
import type { EntityRules } from '../../records';

export const areaRules: EntityRules = {
  cells({ id }, { server }) {
    const areas: Row[] = server.records('Core.MultiAreaBuilderTile').first({ id, expand: 'areas' })?._areas ?? [];
    return areas.length ? cellsOf(areas) : gridOf(1, 1);
  },
};

/** Areas stand side by side in the order of their columns; the second area of a column begins a second line. */
function cellsOf(areas: readonly Row[]) {
  const lines: Cell[][] = [];
  for (const { label, column } of areas
    .map(area => ({ label: area.label, column: area.column ?? 0 }))
    .sort((a, b) => a.column - b.column)) {
    const row = lines.flat().filter(cell => cell.column === column).length;
    (lines[row] ??= []).push({ row, column, label });
  }
  return lines;
}
