import { text } from '../../../../lib/entity';
import { oneRecord } from '../../../questions/codecs';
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

/** One record, from a drop-down list. */
export const EntitySelectorQuestionTile = question({
  fields: {
    feature,
    entity,
    /** Offers a second list: the chosen record's own records of this kind. */
    linked_entity: text(),
    name: named('Entity Selector'),
    empty,
    tooltip,
    required,
    show_label,
    notes,
    column,
    dashboard,
  },
  codec: oneRecord,
  expand: 'page_tile_id',
  load: () => import('./screens'),
});
