/*
 * Declares the checkbox question: its settings, the codec for several chosen options, and a loader
 * that imports the screens only when it is called.
 */
import { severalOptions } from '../../../questions/codecs';
import {
  chatSettings,
  dashboard,
  named,
  notes,
  question,
  question_options,
  required,
  show_label,
  tooltip,
} from '../../../questions/definition';

/** Any number of its options. */
export const CheckboxQuestionTile = question({
  fields: { name: named('Checkbox'), show_label, tooltip, notes, required, dashboard, question_options, ...chatSettings },
  codec: severalOptions,
  expand: 'question_options',
  load: () => import('./screens'),
});
