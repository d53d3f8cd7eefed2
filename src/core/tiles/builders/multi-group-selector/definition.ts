import { tile } from '../../../../lib/entity';

/** A chain of drop-down boxes, each narrowing the next. It is empty until other code on the page tells it which. */
export const MultiGroupSelectorTile = tile({ load: () => import('./screens') });
