/*
 * Declares a question answered with formatted text, with a flag, off at first, for rich editing.
 */
import { flag } from '../../../../lib/entity';
import { formattedText } from '../../../questions/codecs';
import {
  chatSettings,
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

/** A text of several lines, plain or rich. */
export const TextAreaQuestionTile = question({
  fields: {
    name: named('Text Area'),
    show_label,
    placeholder,
    tooltip,
    notes,
    required,
    validation,
    maximum_length,
    show_wysiwyg: flag({ initial: 0 }),
    search_priority,
    ...chatSettings,
  },
  codec: formattedText,
  expand: 'all',
  // Wraps a given text as an object under the key `text`.
  prefilled: text => ({ text }),
  // Imported on demand, which keeps the controls out of this module's own imports.
  load: () => import('./screens'),
});
