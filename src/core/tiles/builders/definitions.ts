/*
 * Declares the tiles that lay out a page or hold tables, areas and schedules, each through
 * `builder`. Those without settings of their own pass nothing.
 */
import { builder, flag, many, number, text } from '../../../lib/entity';

export const OneColumnBuilderTile = builder();
export const TwoColumnBuilderTile = builder();
export const ThreeColumnBuilderTile = builder();

/** In a layout this tile marks the place of the page. */
export const ContentBuilderTile = builder();

/**
 * A new table has one column and one row, with neither header nor footer.
 */
export const TableBuilderTile = builder({
  fields: {
    columns: number({ initial: 1, required: true, between: [0, 10], pattern: 'digits', tip: 'The amount of table columns' }),
    rows: number({ initial: 1, required: true, between: [0, 20], pattern: 'digits', tip: 'The amount of table rows' }),
    header: flag({ initial: 0, tip: 'Turns the first row into the table header' }),
    footer: flag({ initial: 0, tip: 'Turns the last row into the table footer' }),
  },
});

export const MultiAreaBuilderTile = builder({
  fields: { areas: many('Core.Area', { filter: 'area' }) },
});

/**
 * Schedules are marked as owned, unlike the areas above. The administration code loads through a
 * dynamic import.
 */
export const SheetBuilderTile = builder({
  fields: {
    name: text(),
    schedules: many('Core.Schedule', { owned: true, filter: 'schedule' }),
  },
  admin: { extension: () => import('./sheet-administration') },
});
