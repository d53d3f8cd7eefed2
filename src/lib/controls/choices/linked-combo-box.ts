/*
 * Draws two dependent lists: the first picks a record, the second one of the entries that this
 * record holds. The first pick goes through the field's normal change and `write`, which starts a
 * copy without a second choice. The second pick goes through `chooseSecond`, which sets the copy
 * and the first value on the record together. Without a record, the second value lives in
 * `field.linked` alone.
 */
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { attributeOf, choiceOf, choicesOf, heldBy, leadingChoice, pairOf, recordOfChoice, valueText } from './choices';
import { isSet } from './marks';
import type { Choice, ChoiceOptions } from './choices';
import { control, type ControlOf } from '../definition';
import { dropDownList } from './entries';

export interface LinkedComboBoxOptions extends ChoiceOptions {
  /** The second choice: "block" is chosen among the "_blocks" of the first. `optionField` names its entries. */
  linkedEntity: string;
  linkedLabel: string;
  /** The two lists stand side by side. */
  tableView: boolean;
}
interface Members {
  /** The second choice of a control without a record. */
  linked?: string;
}
type Field = ControlOf<string, LinkedComboBoxOptions, Members>;

/** A record, and then one of those that it holds. The second choice is written into a copy of the first under "_name". */
export const LinkedComboBox = control<string, LinkedComboBoxOptions, Members>('LinkedComboBox', {
  label: 'own',
  read: valueText,
  start: field => field.record && field.listenTo(field.record, 'change', field.redraw),
  details: (value, field) => [field.record ? firstWith(value, field)?.item : value],

  write(value, field) {
    // A new first choice resets the second to 0, because the old one belonged to the entries of
    // another record.
    const copy = copyOf(firstWith(value, field), field, 0);
    return { ...pairOf(field, value), [`_${field.name}`]: copy };
  },

  draw(field) {
    const choices = firstChoices(field);
    // This may be an entry that is merely preselected. It is shown although the field has no value
    // yet.
    const first = shown(choices, field.value);
    const list = dropDownList({
      given: field.attributes(),
      choices: [...leadingChoice(field.options), ...choices],
      value: first?.value ?? field.value,
      isLocked: field.isLocked,
      choose(value) {
        // Cleared before the change, or a control without a record would look for the old second
        // value among the new entries.
        field.linked = undefined;
        field.change(value);
      },
    });
    return html`<div class=${field.options.tableView ? 'joined' : 'select-stack'}>
      <div class="veska-control">${field.label()}${list}</div>
      ${first ? secondList(field, first) : nothing}
    </div>`;
  },
});

function secondList(field: Field, first: Choice) {
  const { linkedEntity = '', linkedLabel = '' } = field.options;
  const choices = heldBy(first.item, `${linkedEntity}s`).map(item => choiceOf(item, field.options));
  // A first choice that holds no entries gets neither a second list nor its label.
  if (!choices.length) return nothing;
  const held = field.record?.attributes[`_${field.name}`];
  const list = dropDownList({
    given: field.attributes({ id: `${field.id}Linked`, name: linkedEntity, 'aria-label': undefined, 'aria-required': undefined }),
    choices: [...leadingChoice(field.options).map(choice => ({ ...choice, text: `-- ${linkedLabel} --` })), ...choices],
    value: shown(choices, held ? valueText(attributeOf(held, linkedEntity)) : field.linked)?.value ?? '',
    isLocked: field.isLocked,
    choose: value =>
      chooseSecond(
        field,
        first,
        value,
        choices.find(choice => choice.value === value),
      ),
  });
  return html`<div class="veska-control"><label for="${field.id}Linked">${linkedLabel}</label>${list}</div>`;
}

/**
 * Sets the first value along with the second, so that a first entry which was only preselected is
 * stored too. The set is silent unless `silentChange` is false, so the drawing cannot depend on
 * the record's "change" and is asked for directly.
 */
function chooseSecond(field: Field, first: Choice, value: string, second?: Choice) {
  const { silentChange: silent = true } = field.options;
  field.linked = value;
  field.record?.set({ [`_${field.name}`]: copyOf(first, field, value, second), [field.name]: first.value }, { silent });
  field.render();
  field.trigger('trigger:coreLinkedComboBoxChange', field.record ? second?.item : value);
}

/** The options are shared: a second choice written into one of them would show in every other form. */
function copyOf(first: Choice | undefined, { options: { linkedEntity = '' } }: Field, value: string | 0, second?: Choice) {
  const record = recordOfChoice(first);
  if (!record) return null;
  // The lists of entries stay out of the copy: for "block" these are "blocks" and "_blocks". The
  // second list is drawn from the option itself and does not need them.
  const { [`${linkedEntity}s`]: _ids, [`_${linkedEntity}s`]: _held, ...own } = record.attributes;
  const copy = new (record.constructor as typeof AnyRecord)(own, { fromServer: true });
  return copy.set({ [`_${linkedEntity}`]: second?.item ?? null, [linkedEntity]: value }, { silent: true });
}

/**
 * `optionField` is taken out because it names the entries of the second list, not those of the
 * first.
 */
const firstChoices = ({ options }: Field) => choicesOf({ options: { ...options, optionField: undefined } });
const firstWith = (value: string, field: Field) => firstChoices(field).find(choice => choice.value === value);

/**
 * A value that is set must match exactly. Otherwise, as with the "0" of a reset, the first entry
 * marked "selected" is taken, if there is one.
 */
const shown = (choices: Choice[], value?: string) =>
  choices.find(choice => (isSet(value) ? choice.value === value : isSet(attributeOf(choice.item!, 'selected'))));
