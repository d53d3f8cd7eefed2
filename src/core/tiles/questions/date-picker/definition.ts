/*
 * Declares the question for one day: its settings, with `view` starting as 'Date', the date codec,
 * and screens that are imported only when `load` is called.
 */
import { text } from '../../../../lib/entity';
import { dateAnswer } from '../../../questions/codecs';
import { column, dashboard, named, notes, placeholder, question, required, show_label, tooltip } from '../../../questions/definition';

/** One day. */
export const DatePickerQuestionTile = question({
  fields: {
    name: named('Date Picker'),
    show_label,
    placeholder,
    tooltip,
    notes,
    required,
    column,
    view: text({ initial: 'Date' }),
    dashboard,
  },
  codec: dateAnswer,
  expand: 'all',
  load: () => import('./screens'),
});
