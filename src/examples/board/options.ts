/*
 * Maps the names that the general board library uses for boards, categories and items to this
 * example's boards, columns and cards.
 */
import type { HostOptions } from '../../lib/board';
import { listOf, models, pagedListOf } from '../../lib/data';

/**
 * The mark lets a bundler drop the call when `Model` is unused; without it the call would be kept
 * for possible side effects.
 */
const Model = /* @__PURE__ */ models('Examples');

/** What the board is told about this example's records. */
export const boardRecords = (): Omit<HostOptions, 'region' | 'router'> => ({
  FeatureLabel: 'Examples',
  BoardLabel: 'Board',
  CategoryLabel: 'BoardColumn',
  ItemLabel: 'Card',
  categoryForeignKeyBoard: 'board_id',
  categoryForeignKeyItem: 'cards',
  itemForeignKeyCategory: 'column_id',
  ClassBoardModel: Model.Board,
  ClassCategoryModel: Model.BoardColumn,
  ClassItemModel: Model.BoardCard,
  ClassItemCollection: Model.BoardCardCollection,
  categoryCollection: listOf('Examples.BoardColumn'),
  boardCollection: pagedListOf('Examples.Board', { pageSize: 500 }),
});
