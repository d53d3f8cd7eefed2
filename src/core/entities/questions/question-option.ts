import { entity, number, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** One choice of a radio button, checkbox or combobox question. It is edited and saved with its question. */
export const QuestionOption = entity({
  display: 'option',
  fields: {
    instance_id: number({ initial: 0, control: false }),
    version: number({ initial: 0, control: false }),
    content_area_id: number({ pattern: 'digits', control: false }),
    option: text({ required: true, tip: 'The text of the option' }),
    score: text({
      initial: '0',
      pattern: 'number',
      controlOptions: { fieldType: 'number' },
      tip: 'The score, value or weight to give to this option',
    }),
    _version: recordVersion,
  },
  local: { without: ['instance_id', 'version'] },
  admin: { only: ['delete'], columns: ['option', 'score'], toldApartBy: ['created'] },
});
