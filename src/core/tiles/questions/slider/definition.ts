/*
 * Declares the slider question: its editable fields, the codec for its numeric answer and the
 * screens that draw it. The rule on the maximum compares both bounds as numbers, so 5 is refused
 * against a minimum of 10, while equal bounds pass.
 */
import { number, text, validators } from '../../../../lib/entity';
import { numberAnswer } from '../../../questions/codecs';
import { column, named, notes, question, required, show_label, tooltip } from '../../../questions/definition';

/** A number between two bounds, which is also its score. */
export const SliderQuestionTile = question({
  fields: {
    name: named('Slider'),
    show_label,
    tooltip,
    notes,
    required,
    minimum: number({ initial: 1, required: true, pattern: 'digits' }),
    maximum: number({
      initial: 100,
      required: true,
      pattern: 'digits',
      rules: [(value, { values: { minimum } }) => Number(value) < Number(minimum) && 'Maximum must not be below the minimum'],
    }),
    increment: text({ initial: '1', rules: [validators.greaterThanZero] }),
    column,
  },
  codec: numberAnswer,
  expand: 'all',
  load: () => import('./screens'),
});
