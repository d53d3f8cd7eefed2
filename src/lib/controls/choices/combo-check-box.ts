/*
 * Keeps two lists of ids on one record: the picked records are the field's value, and the ticked
 * boxes of all rows together fill a second attribute. Picking from the list goes through
 * field.change, and each picked record then gets a row with its boxes. Ticking goes through
 * writeTicked instead, which sets the record and redraws.
 */
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html } from 'lit-html';
import { icon } from '../../views';
import { attributes } from '../attributes';
import { choiceOf, choicesOf, heldBy, isUnfetched, leadingChoice, listPairOf, valueTexts } from './choices';
import type { Choice, ChoiceOptions } from './choices';
import { control, type ControlOf } from '../definition';
import { dropDownList } from './entries';
import { tick, toggled } from './tick';

export interface ComboCheckBoxOptions extends ChoiceOptions {
  /** The attribute that receives the ticked ids; each option holds what can be ticked under the same name with a leading "_". */
  checkboxesOptionsName: string;
  checkboxesOptionOptionField: string;
}
type Field = ControlOf<string[], ComboCheckBoxOptions>;

/** Records are picked from a list, and each then offers boxes of its own. */
export const ComboCheckBox = control<string[], ComboCheckBoxOptions>('ComboCheckBox', {
  label: 'group',
  writes: 'loudly',
  event: false,
  read: valueTexts,
  write: (values, field) => listPairOf(field.record, field.name, values, choicesOf(field)),
  isDisabled: field => field.options.disabled || isUnfetched(field),

  draw(field) {
    const offered = choicesOf(field);
    // A record that is held but no longer offered still gets its row. The offered choices come
    // first, so that `find` returns the very objects that `picked.includes` compares below.
    const known = [...offered, ...heldBy(field.record, field.name).map(item => choiceOf(item, field.options))];
    const picked = field.value.flatMap(value => known.find(choice => choice.value === value) ?? []);
    // The list goes back to this entry at each drawing. Without one, the first record would look
    // chosen, and picking it would raise no input event.
    const [leading = { value: '', text: '' }] = leadingChoice(field.options);
    const list = dropDownList({
      given: field.attributes({ id: `${field.id}ComboBox`, 'aria-labelledby': `${field.id}-label` }),
      choices: [leading, ...offered.map(choice => ({ ...choice, isDisabled: choice.isDisabled || picked.includes(choice) }))],
      value: leading.value,
      isLocked: field.isLocked,
      choose: value => value !== leading.value && field.change(toggled(field.value, value, true)),
    });
    return [list, picked.map(choice => row(field, choice))];
  },
});

function row(field: Field, picked: Choice) {
  const own = boxesOf(field, picked);
  const boxes = own.map(({ value, text }) =>
    tick({
      text,
      isOn: tickedOf(field).includes(value),
      isLocked: field.isLocked,
      given: attributes({ id: `${field.id}ComboBox_${value}`, class: field.options.fieldClass, value }),
      press: isOn => writeTicked(field, toggled(tickedOf(field), value, isOn)),
    }),
  );
  const remove = () => {
    // The row's ticks go along with it: with '1', '2' and '5' ticked and boxes 1 and 2 in this
    // row, '5' remains.
    writeTicked(
      field,
      tickedOf(field).filter(value => !own.some(box => box.value === value)),
    );
    field.change(toggled(field.value, picked.value, false));
    // The pressed button vanishes with its row, so the focus needs another place.
    field.focus();
  };
  return html`<div class="picked" role="group" aria-label=${picked.text}>
    <b>${picked.text}</b>
    <span class="ticks">${boxes}</span>
    <button type="button" class="round veska-delete-button" aria-label="Delete" title="Delete" ?disabled=${field.isLocked}
      @click=${remove}>${icon(trash)}</button>
  </div>`;
}

/**
 * One flat list for all rows: a box id that two rows share is ticked in both.
 */
const tickedOf = ({ record, options }: Field) => valueTexts(record?.get(options.checkboxesOptionsName ?? ''));

const boxesOf = ({ options }: Field, { item }: Choice) =>
  heldBy(item, options.checkboxesOptionsName ?? '').map(box => choiceOf(box, { optionField: options.checkboxesOptionOptionField }));

function writeTicked(field: Field, values: string[]) {
  // The whole list is written each time, so the boxes of every offered choice are gathered, not
  // only those of the row that changed.
  const offered = choicesOf(field).flatMap(choice => boxesOf(field, choice));
  field.record?.set(listPairOf(field.record, field.options.checkboxesOptionsName!, values, offered));
  field.render();
}
