/*
 * Draws one button per choice and marks the held one as pressed. A press gives the option's own
 * value to field.change, while listeners get the option's text. Held and offered values are
 * compared as text, so a held '2' marks the option 2.
 */
import { html } from 'lit-html';
import { attributeOf, choicesOf, choiceWith, valueOfItem, valueText, type Choice, type ChoiceOptions } from './choices';
import { isSet } from './marks';
import { control, type ControlOf } from '../definition';

interface Members {
  isReadOnly(): boolean;
}
type Field = ControlOf<unknown, ChoiceOptions, Members>;

/** One of a few, all in sight. The option's own value is written: a number stays a number. */
export const ComboButtons = control<unknown, ChoiceOptions, Members>('ComboButtons', {
  className: 'veska-combo-buttons',
  label: 'group',
  writes: 'loudly',
  event: 'trigger:onSelectionChanged',
  details: (value, field) => [choiceWith(value, field)?.text],
  members: field => ({ isReadOnly: () => field.isLocked }),

  draw: field => html`<span class="btn-group" id=${field.id}>${choicesOf(field).map(
    choice => html`
    <button type="button" class=${isChosen(choice, field) ? 'selected' : ''} aria-pressed=${isChosen(choice, field)}
      ?disabled=${field.isLocked || choice.isDisabled} @click=${() => field.change(valueOfItem(choice.item!, field.options))}>${choice.text}</button>`,
  )}
  </span>`,
});

/**
 * A held value wins, even when it matches no option; `selected` counts only while the held value's
 * text is empty. A held 0 is not empty, as its text is '0'.
 */
function isChosen({ value, item }: Choice, field: Field) {
  const held = valueText(field.value);
  return held ? held === value : typeof item === 'object' && isSet(attributeOf(item, 'selected'));
}
