/*
 * Declares the records of the example board and the tile that loads its screens. A card must name
 * its column and a column its board, so they have to be made in the order board, column, card.
 * Columns and cards are sorted by their own `order` number, and all three kinds start out active.
 */
import { entity, flag, longText, many, number, one, text, tile } from '../../lib/entity';

/** Boards are shared by all who are signed in. */
const shared = { access: { read: ['signedIn'], write: { signedIn: 'all' } }, admin: false } as const;

export const Board = entity({
  display: 'name',
  fields: { name: text({ required: true, length: [1, 80], tip: false }), is_active: flag({ initial: 1 }) },
  ...shared,
});

export const BoardColumn = entity({
  display: 'name',
  order: 'order',
  fields: {
    name: text({ label: 'Column name', required: true, length: [1, 80], tip: false }),
    order: number(),
    is_active: flag({ initial: 1 }),
    board_id: one('Examples.Board', { required: true }),
    cards: many('Examples.BoardCard'),
  },
  ...shared,
});

export const BoardCard = entity({
  display: 'title',
  order: 'order',
  fields: {
    title: text({ required: true, length: [1, 255], tip: false }),
    notes: longText({ tip: false }),
    order: number(),
    is_active: flag({ initial: 1 }),
    column_id: one('Examples.BoardColumn', { required: true }),
  },
  ...shared,
});

/**
 * The import runs when `load` is called, so the screens are not fetched along with these
 * definitions.
 */
export const BoardTile = tile({ load: () => import('./screens') });
