/*
 * Declares the drop-down question, whose codec holds a single option. Its `empty` setting is the
 * text the list shows while nothing is chosen, and `load` imports the screens on demand.
 */
import { oneOption } from '../../../questions/codecs';
import {
  chatSettings,
  column,
  dashboard,
  empty,
  named,
  notes,
  question,
  question_options,
  required,
  show_label,
  tooltip,
} from '../../../questions/definition';

/** One of its options, from a drop-down list. */
export const ComboboxQuestionTile = question({
  fields: { name: named('Combobox'), show_label, empty, tooltip, notes, required, column, dashboard, question_options, ...chatSettings },
  codec: oneOption,
  expand: 'question_options',
  load: () => import('./screens'),
});
