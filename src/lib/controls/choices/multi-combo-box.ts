/*
 * Draws one drop-down list for each group and joins their picks into a single list of values. The
 * groups are the field's own choices, and what can be picked is held by their records, so `draw`
 * and `write` both start from `groupsOf`.
 */
import { html } from 'lit-html';
import { choiceOf, choicesOf, heldBy, listPairOf, valueTexts, type Choice, type ChoiceOptions } from './choices';
import { control, type ControlOf } from '../definition';
import { dropDownList } from './entries';

type Field = ControlOf<string[], ChoiceOptions>;

/** At most one from each of several groups. Each option is a group, and holds its choices under "_name". */
export const MultiComboBox = control<string[], ChoiceOptions>('MultiComboBox', {
  label: 'group',
  writes: 'silently',
  read: valueTexts,
  // The choices of all groups are passed on, since a value may come from any of them.
  write: (values, field) =>
    listPairOf(
      field.record,
      field.name,
      values,
      groupsOf(field).flatMap(({ choices }) => choices),
    ),
  details: () => [],

  draw(field) {
    const groups = groupsOf(field);
    const chosen = groups.map(({ choices }) => choices.find(({ value }) => field.value.includes(value))?.value ?? '');
    const lists = groups.map(({ group, choices }, position) =>
      dropDownList({
        given: field.attributes({ id: `${field.id}_${group.value}`, name: group.text, 'data-id': group.value, 'aria-label': group.text }),
        choices: [{ value: '', text: group.text }, ...choices],
        value: chosen[position]!,
        isLocked: field.isLocked,
        // Replaces the pick of one group and drops empty ones: with "4", "" and "9", picking "7"
        // in the second gives "4", "7", "9". Emptying the first gives only "9".
        choose: value => field.change(chosen.with(position, value).filter(Boolean)),
      }),
    );
    return html`<div class="select-stack" id=${field.id}>${lists}</div>`;
  },
});

const groupsOf = (field: Field): { group: Choice; choices: Choice[] }[] =>
  choicesOf(field).map(group => ({ group, choices: heldBy(group.item, field.name).map(item => choiceOf(item, {})) }));
