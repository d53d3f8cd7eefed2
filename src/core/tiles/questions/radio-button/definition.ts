/*
 * Declares the question that shows its options as radio buttons. It shares the codec for one
 * option with the drop-down question, but has no `empty` setting.
 */
import { oneOption } from '../../../questions/codecs';
import {
  chatSettings,
  column,
  dashboard,
  named,
  notes,
  question,
  question_options,
  required,
  show_label,
  tooltip,
} from '../../../questions/definition';

/** One of its options, all in sight. */
export const RadioButtonQuestionTile = question({
  fields: { name: named('Radio Button'), show_label, tooltip, notes, required, column, dashboard, question_options, ...chatSettings },
  codec: oneOption,
  expand: 'question_options',
  load: () => import('./screens'),
});
