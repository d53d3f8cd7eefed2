import { html } from 'lit-html';
import { choicesOf, isUnfetched, listPairOf, pairOf, valueTexts, type ChoiceOptions } from './choices';
import { control } from '../definition';
import { entries, selectedValues } from './entries';

/** Several of a list, in the page's own list box. The values are written as texts. */
export const SelectBox = control<string[], ChoiceOptions>('SelectBox', {
  writes: 'silently',
  read: valueTexts,
  details: () => [],
  isDisabled: field => field.options.disabled || isUnfetched(field),

  write(values, field) {
    const choices = choicesOf(field);
    if (field.definition?.kind === 'many') return listPairOf(field.record, field.name, values, choices);
    return pairOf(field, values, values.length === 1 ? choices.find(({ value }) => value === values[0]) : undefined);
  },

  draw(field) {
    const choices = choicesOf(field);
    const choose = (event: Event) => {
      const offered = new Set(choices.map(({ value }) => value));
      // Nobody has taken back what they could not see.
      field.change([...selectedValues(event), ...field.value.filter(value => !offered.has(value))]);
    };
    return html`<select multiple ${field.attributes({ class: 'list-box' })} ?disabled=${field.isLocked} @input=${choose}
      ${entries(choices, field.value)}></select>`;
  },
});
