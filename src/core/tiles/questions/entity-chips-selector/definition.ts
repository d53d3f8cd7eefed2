import { flag } from '../../../../lib/entity';
import { severalRecords } from '../../../questions/codecs';
import { entity, feature, named, placeholder, question, required, show_label, tooltip } from '../../../questions/definition';

/** Any number of records, found by typing. */
export const EntityChipsSelectorQuestionTile = question({
  fields: {
    feature,
    entity,
    name: named('Entity Chips Selector'),
    placeholder,
    tooltip,
    required,
    show_label,
    /** A name that matches no record is saved as a new one. */
    allow_custom_entries: flag({ initial: 0 }),
  },
  codec: severalRecords,
  expand: 'page_tile_id',
  load: () => import('./screens'),
});
