/*
 * Declares a question answered with a single line of text, whose format and length its own fields
 * can restrict.
 */
import { textAnswer } from '../../../questions/codecs';
import {
  chatSettings,
  column,
  maximum_length,
  named,
  notes,
  placeholder,
  question,
  required,
  search_priority,
  show_label,
  tooltip,
  validation,
} from '../../../questions/definition';

/** One line of text. */
export const TextFieldQuestionTile = question({
  fields: {
    name: named('Text Field'),
    show_label,
    placeholder,
    tooltip,
    notes,
    required,
    validation,
    column,
    maximum_length,
    search_priority,
    ...chatSettings,
  },
  codec: textAnswer,
  expand: 'all',
  prefilled: text => ({ text }),
  // Imported on demand, so that reading the definition does not load the control.
  load: () => import('./screens'),
});
