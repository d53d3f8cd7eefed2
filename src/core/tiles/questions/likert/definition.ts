import { text } from '../../../../lib/entity';
import { pointAnswer } from '../../../questions/codecs';
import { question, required, show_label, tooltip } from '../../../questions/definition';

/** A rating from 1 to 9, which is also its score. */
export const LikertQuestionTile = question({
  fields: { name: text({ initial: 'Likert' }), show_label, tooltip, required },
  codec: pointAnswer,
  isReadByOwnId: true,
  load: () => import('./screens'),
});
