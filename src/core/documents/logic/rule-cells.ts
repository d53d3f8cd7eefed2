/*
 * Here are the cells in which a rule gets its question, operator and value, and an action its
 * slide, all offered from an `Outline`. The cells of a rule do not call each other: they share its
 * record and redraw when that changes. Choosing a question rewrites the other fields of the rule
 * too, and the operator and value cells then draw what `conditionOf` finds for it. An id that the
 * outline does not hold is met with a note or an unused look instead of an error.
 */
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  control,
  dropDownList,
  enteredValue,
  strayNote,
  type Control,
  type ControlDefinition,
  type FormField,
} from '../../../lib/controls';
import { castId, compareIds, structureIn, type Id, type Row } from '../../../lib/entity';
import { icon } from '../../../lib/views';
import type { Condition, Outline } from './outline';

type Options = { outline: Outline };
type Cell = Control<unknown, Options>;

/** The settings of the three cells of a table of rules. `mark` keeps its ids apart from those of the other tables in a form. */
export const ruleCells = (outline: Outline, mark: string): { [key: string]: FormField } => ({
  condition: { control: RuleCondition, fieldId: `CoreRuleCondition${mark}`, outline, tooltip: '' },
  operator: { control: RuleOperator, fieldId: `CoreRuleOperator${mark}`, outline, tooltip: '' },
  value: { control: RuleValue, fieldId: `CoreRuleValue${mark}`, outline, tooltip: '' },
});

/** The same of an action. */
export const actionCells = (outline: Outline) => ({ skip: { control: ActionSlide, outline, tooltip: '' } });

export const rulesTable = (outline: Outline, mark: string) => ({
  cells: ['condition', 'operator', 'value'],
  cellSettings: ruleCells(outline, mark),
});

/** Each cell follows what is chosen in the others of its rule. */
const cell = (name: string, definition: ControlDefinition<unknown, Options>) =>
  control<unknown, Options>(name, {
    writes: 'loudly',
    // Without this the operator cell would go on offering the operators of the former question. A
    // definition that brings its own `start` would replace this one, as it is spread in
    // afterwards.
    start: field => void field.listenTo(field.record!, 'change', field.redraw),
    ...definition,
  });

/**
 * The id defaults to the stored question; `write` passes the one just chosen instead.
 */
const conditionOf = ({ options, record }: Cell, id = record!.get('condition')) =>
  options.outline!.conditions.find(condition => compareIds(condition.id, id));

/**
 * Actions hold the id of a slide's page tile, not that of the slide itself, so the two must not be
 * mixed up here.
 */
const slideOf = ({ options, value }: Cell) => options.outline!.slides.find(slide => compareIds(slide.page_tile_id, value));

/** The slide to which an action skips. Those that are called alike, as new ones are, have their number as well. */
const ActionSlide = cell('ActionSlide', {
  draw(field) {
    const { slides } = field.options.outline!;
    // The slide itself is among those counted, so 1 means that no other has its name. Two slides
    // called "Pause" with the orders 3 and 4 are offered as "S3) Pause" and "S4) Pause".
    const isAlone = ({ name }: Row) => slides.filter(other => other.name === name).length === 1;
    const offered = slides.map(slide => ({
      value: String(slide.page_tile_id),
      text: isAlone(slide) ? slide.name : `S${slide._page_tile_id?.order}) ${slide.name}`,
    }));
    // A value of "0" means that no slide is chosen and gets no note; 57 gets one if no slide has
    // that page tile.
    const isGone = !!Number(field.value) && !slideOf(field);
    return html`
      ${list(field, { value: '0', text: 'Select an Slide' }, offered)}
      ${isGone ? strayNote(false) : nothing}`;
  },
});

/** A rule that has been added keeps its question. */
const RuleCondition = cell('RuleCondition', {
  // What was chosen for another question would be saved unseen.
  write(id, field) {
    // Going from a question with options to one without, operator 2 is kept because both kinds
    // offer it, while 5 becomes null. The value is dropped in either case. An id that is not found
    // clears the question and the operator, and leaves `value_type` at 1.
    const condition = conditionOf(field, id);
    const operator = field.record!.get('operator');
    const kept = condition?.operators.some(({ value }) => compareIds(value, operator)) ? operator : null;
    return { condition: condition?.id ?? null, value_type: condition?.value_type ?? 1, operator: kept, value: null };
  },

  draw(field) {
    const { conditions } = field.options.outline!;
    // A record that is in a list counts as added, which locks the choice.
    const isAdded = !!field.record!.lists?.length;
    const offered = conditions.map(({ id, name }) => ({ value: String(id), text: name }));
    const isGone = !!field.value && !conditionOf(field);
    return html`
      ${list(field, { value: '', text: 'Select a Condition' }, offered, isAdded)}
      ${isGone ? html`<small class="notes">This question is no longer in the document.</small>` : nothing}`;
  },
});

const RuleOperator = cell('RuleOperator', {
  draw(field) {
    // Until a known question is chosen there are no operators, and only the invitation is offered.
    const { operators = [] } = conditionOf(field) ?? {};
    const offered = operators.map(({ value, option }) => ({ value: String(value), text: option }));
    return list(field, { value: '', text: 'Select an Operator' }, offered);
  },
});

const RuleValue = cell('RuleValue', {
  draw(field) {
    const condition = conditionOf(field);
    // Operators 1 and 2 make no use of a value, nor does a rule whose question is gone. A rule
    // without a question yet is not marked. Only the look changes: the stored value stays.
    const isUnused = ['1', '2'].includes(String(field.record!.get('operator'))) || (!condition && !!field.record!.get('condition'));
    field.el.classList.toggle('unused', isUnused);
    if (condition?.values) return chosenOptions(field, condition);
    return html`<span class="veska-input">
      <input type="text" ${field.attributes({ placeholder: 'Value' })} .value=${live(String(field.value ?? ''))}
        @input=${(event: Event) => field.change(enteredValue(event))}></span>`;
  },
});

function chosenOptions(field: Cell, condition: Condition) {
  // Anything stored that is not a list, such as nothing at all, counts as no options chosen.
  const stored = structureIn(field.value);
  const ids: readonly Id[] = Array.isArray(stored) ? stored : [];
  // Chosen options are not offered again, so none can be added twice.
  const others = condition.values!.filter(({ id }) => !ids.some(chosen => compareIds(chosen, id)));
  function chip(id: Id) {
    const text = condition.textOf(id);
    // The button disappears with its chip, so the focus is given back to the field.
    const remove = () => {
      field.change(ids.filter(other => other !== id));
      field.focus();
    };
    return html`<span class="veska-chip"><span>${text}</span>
      <button type="button" aria-label="Remove ${text}" @click=${remove}>${icon(cross)}</button></span>`;
  }
  // The drop-down always shows its invitation, since picking adds to the list: with 4 and 7
  // chosen, picking 9 stores all three. Picking the invitation itself does nothing.
  return html`
    ${dropDownList({
      given: field.attributes(),
      choices: [{ value: '', text: 'Add an option' }, ...others.map(({ id, option }) => ({ value: String(id), text: String(option) }))],
      value: '',
      isLocked: false,
      choose: id => id && field.change([...ids, castId(id)]),
    })}
    ${ids.length ? html`<div class="veska-chips-selected-region">${ids.map(chip)}</div>` : nothing}`;
}

interface Offered {
  value: string;
  text: string;
}
const list = (field: Cell, none: Offered, choices: readonly Offered[], isLocked = false) =>
  dropDownList({
    given: field.attributes(),
    choices: [{ ...none, isInvitation: true }, ...choices],
    value: String(field.value || none.value),
    isLocked,
    // An empty choice is written as null, but "0" is a string with content and is written as it
    // is.
    choose: value => field.change(value || null),
  });
