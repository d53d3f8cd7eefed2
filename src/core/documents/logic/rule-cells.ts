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
import type { AnyRecord } from '../../../lib/data';
import { castId, compareIds, structureIn, type Id, type Row } from '../../../lib/entity';
import { icon, reportFailure } from '../../../lib/views';
import { outlineAround, outlineOfLogic, type Condition, type Outline } from './outline';

type Options = { outline: Outline };
type Cell = Control<unknown, Options>;

/** The settings of the three cells of a table of rules. `mark` keeps its ids apart from those of the other tables in a form. */
export const ruleCells = (outline: Outline, mark: string): { [key: string]: FormField } => ({
  condition: { control: RuleCondition, fieldId: `CoreRuleCondition${mark}`, outline, tooltip: '' },
  operator: { control: RuleOperator, fieldId: `CoreRuleOperator${mark}`, outline, tooltip: '' },
  value: { control: RuleValue, fieldId: `CoreRuleValue${mark}`, outline, tooltip: '' },
});

export const rulesTable = (outline: Outline, mark: string) => ({
  cells: ['condition', 'operator', 'value'],
  cellSettings: ruleCells(outline, mark),
});

/** Each cell follows what is chosen in the others of its rule. */
const cell = (name: string, definition: ControlDefinition<unknown, Options>) =>
  control<unknown, Options>(name, {
    writes: 'loudly',
    start: field => void field.listenTo(field.record!, 'change', field.redraw),
    ...definition,
  });

const conditionOf = ({ options, record }: Cell, id = record!.get('condition')) =>
  options.outline!.conditions.find(condition => compareIds(condition.id, id));

/** The setting of a rule's or an action's own choice of its logic. The fields that name a part of the document follow it. */
export const logicChoice: FormField = { onChange: (record: AnyRecord) => record.trigger('trigger:logicChosen') };

/** Offers what is in the document of the logic that was chosen. What was named in another document would never be found, and is dropped. */
function followLogic(field: Cell, named: (field: Cell) => unknown) {
  const record = field.record!;
  async function follow() {
    const logic = record.get('logic_id') as Id | null;
    if (logic) await field.options.outline!.learn?.(outlineOfLogic(logic));
    if (named(field)) field.redraw();
    else field.change(null);
  }
  field.listenTo(record, 'trigger:logicChosen', () => field.waitFor(follow()).catch(reportFailure));
}

const slideOf = ({ options, value }: Cell) => options.outline!.slides.find(slide => compareIds(slide.page_tile_id, value));

/** The slide to which an action skips. Those that are called alike, as new ones are, have their number as well. */
export const ActionSlide = cell('ActionSlide', {
  start: field => followLogic(field, slideOf),

  draw(field) {
    const { learn, slides } = field.options.outline!;
    const isAlone = ({ name }: Row) => slides.filter(other => other.name === name).length === 1;
    const offered = slides.map(slide => ({
      value: String(slide.page_tile_id),
      text: isAlone(slide) ? slide.name : `S${slide._page_tile_id?.order}) ${slide.name}`,
    }));
    const isGone = !!Number(field.value) && !slideOf(field);
    const isToCome = learn && !slides.length;
    return html`
      ${list(field, { value: '0', text: 'Select an Slide' }, offered)}
      ${isToCome ? html`<small class="notes">Choose a logic first: its questions tell the document.</small>` : nothing}
      ${isGone && !isToCome ? strayNote(false) : nothing}`;
  },
});

/** A rule that has been added keeps its question. */
const RuleCondition = cell('RuleCondition', {
  start(field) {
    field.listenTo(field.record!, 'change', field.redraw);
    followLogic(field, () => conditionOf(field));
  },

  // What was chosen for another question would be saved unseen.
  write(id, field) {
    const condition = conditionOf(field, id);
    const operator = field.record!.get('operator');
    const kept = condition?.operators.some(({ value }) => compareIds(value, operator)) ? operator : null;
    return { condition: condition?.id ?? null, value_type: condition?.value_type ?? 1, operator: kept, value: null };
  },

  draw(field) {
    const { learn, conditions } = field.options.outline!;
    if (learn && !conditions.length) return questionId(field, learn);
    const isAdded = !!field.record!.lists?.length;
    const offered = conditions.map(({ id, name }) => ({ value: String(id), text: name }));
    const isGone = !!field.value && !conditionOf(field);
    return html`
      ${list(field, { value: '', text: 'Select a Condition' }, offered, isAdded)}
      ${isGone ? html`<small class="notes">This question is no longer in the document.</small>` : nothing}`;
  },
});

/** Until the document is known, the id of a question is typed. The cells then offer what they do on a slide. */
function questionId(field: Cell, learn: NonNullable<Outline['learn']>) {
  const find = async (id: Id) => {
    if (id) await learn(outlineAround([id]));
    if (!id || conditionOf(field, id)) field.change(id || null);
    else field.showError('No document has a question with this id');
  };
  return html`<span class="veska-input">
    <input type="number" ${field.attributes({ placeholder: 'Id of the question' })} .value=${String(field.value ?? '')}
      @change=${(event: Event) => field.waitFor(find(castId(enteredValue(event)))).catch(reportFailure)}></span>`;
}

const RuleOperator = cell('RuleOperator', {
  draw(field) {
    const { operators = [] } = conditionOf(field) ?? {};
    const offered = operators.map(({ value, option }) => ({ value: String(value), text: option }));
    return list(field, { value: '', text: 'Select an Operator' }, offered);
  },
});

const RuleValue = cell('RuleValue', {
  draw(field) {
    const condition = conditionOf(field);
    const isUnused = ['1', '2'].includes(String(field.record!.get('operator'))) || (!condition && !!field.record!.get('condition'));
    field.el.classList.toggle('unused', isUnused);
    if (condition?.values) return chosenOptions(field, condition);
    return html`<span class="veska-input">
      <input type="text" ${field.attributes({ placeholder: 'Value' })} .value=${live(String(field.value ?? ''))}
        @input=${(event: Event) => field.change(enteredValue(event))}></span>`;
  },
});

function chosenOptions(field: Cell, condition: Condition) {
  const stored = structureIn(field.value);
  const ids: readonly Id[] = Array.isArray(stored) ? stored : [];
  const others = condition.values!.filter(({ id }) => !ids.some(chosen => compareIds(chosen, id)));
  function chip(id: Id) {
    const text = condition.textOf(id);
    const remove = () => {
      field.change(ids.filter(other => other !== id));
      field.focus();
    };
    return html`<span class="veska-chip"><span>${text}</span>
      <button type="button" aria-label="Remove ${text}" @click=${remove}>${icon(cross)}</button></span>`;
  }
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
    choose: value => field.change(value || null),
  });
