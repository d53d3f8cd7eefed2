/*
 * Declares the question that creates records of a chosen entity. Its codec is the one for new
 * records, and its screens are imported only when `load` is called.
 */
import { newRecords } from '../../../questions/codecs';
import {
  column,
  dashboard,
  empty,
  entity,
  feature,
  named,
  notes,
  question,
  required,
  show_label,
  tooltip,
} from '../../../questions/definition';

/** New records, which are kept inside the answer. */
export const EntityCreatorQuestionTile = question({
  fields: { feature, entity, name: named('Entity Creator'), empty, tooltip, required, show_label, notes, column, dashboard },
  codec: newRecords,
  expand: 'page_tile_id',
  load: () => import('./screens'),
});
