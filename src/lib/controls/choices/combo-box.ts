import { nothing } from 'lit-html';
import { AnyList, AnyRecord } from '../../data';
import { attributeOf, choicesOf, choiceWith, leadingChoice, pairOf, valueText, type Choice, type ChoiceOptions } from './choices';
import { isSet } from './marks';
import { control, type ControlOf } from '../definition';
import { dropDownList } from './entries';
import { colourOf } from '../label';
import { isStray, strayNote } from './stray-value';

export interface ComboBoxOptions extends ChoiceOptions {
  /** The attribute by which the record under "_name" is found among the choices. */
  matchingIdField: string;
  onChange(record?: AnyRecord): void;
}
type Field = ControlOf<string, ComboBoxOptions>;

/** One of a list. The value is written as text, and its record beside it. */
export const ComboBox = control<string, ComboBoxOptions>('ComboBox', {
  read: valueText,
  write: (value, field) => pairOf(field, value, choiceWith(value, field)),

  details(value, field) {
    const item = choiceWith(value, field)?.item;
    return [field.record ? (typeof item === 'object' ? item : undefined) : value];
  },

  draw(field) {
    const choices = choicesOf(field);
    const offered = [...leadingChoice(field.options), ...choices];
    const shown = shownValue(field, choices);
    const stray = isStray(shown, offered, field.options);
    // The id of a record that is not offered would tell nobody anything.
    const strayText = field.options.options instanceof AnyList ? '' : shown;
    const list = dropDownList({
      given: field.attributes({ style: colourOf(field.options.textColor) }),
      // Without a leading entry the first choice would look chosen, and could not be.
      choices:
        stray && (strayText || field.options.empty === undefined)
          ? [{ value: shown, text: strayText, isDisabled: true }, ...offered]
          : offered,
      value: shown,
      isLocked: field.isLocked,
      choose(value) {
        field.change(value);
        field.options.onChange?.(field.record);
      },
    });
    return [list, stray ? strayNote(field.isLocked) : nothing];
  },
});

function shownValue({ record, name, value, options: { matchingIdField } }: Field, choices: Choice[]) {
  const withAttribute = (key: string, isMeant: (value: unknown) => boolean) =>
    choices.find(({ item }) => typeof item === 'object' && isMeant(attributeOf(item, key)))?.value;
  if (!record) return value || (withAttribute('selected', isSet) ?? '');
  const held = matchingIdField && record.attributes[`_${name}`];
  if (!(held instanceof AnyRecord) || held.isNew()) return value;
  return withAttribute(matchingIdField!, id => valueText(id) === valueText(held.get(matchingIdField!))) ?? value;
}
