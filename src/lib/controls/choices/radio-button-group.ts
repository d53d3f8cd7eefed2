import { html, nothing } from 'lit-html';
import { choicesOf, choiceWith, pairOf, valueText, type ChoiceOptions } from './choices';
import { control } from '../definition';
import { isStray, strayNote } from './stray-value';
import { tick } from './tick';

/** One of a few, all in sight. The value is written as text, and its record beside it. */
export const RadioButtonGroup = control<string, ChoiceOptions>('RadioButtonGroup', {
  label: 'group',
  read: valueText,
  write: (value, field) => pairOf(field, value, choiceWith(value, field)),

  draw(field) {
    const choices = choicesOf(field);
    const fitsALine = choices.reduce((letters, { text }) => letters + text.length + 6, 0) <= 40;
    const buttons = choices.map(({ value, text, isDisabled }) =>
      tick({
        text,
        type: 'radio',
        isOn: value === field.value,
        isLocked: field.isLocked || isDisabled,
        colour: field.options.textColor,
        // Questions all have the name "data": without the id, the buttons of a whole page would be one group.
        given: field.attributes({ id: `${field.id}_${value}`, name: field.name + field.id, value, 'aria-label': undefined }),
        press: () => field.change(value),
      }),
    );
    return html`
      <div class=${fitsALine ? 'ticks' : 'tick-list'} id=${field.id}>${buttons}</div>
      ${isStray(field.value, choices, field.options) ? strayNote(field.isLocked) : nothing}`;
  },
});
