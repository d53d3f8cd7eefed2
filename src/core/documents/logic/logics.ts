/*
 * Two form controls edit the logics of a slide: one holds a single show logic, the other a table
 * of skip logics. Both put a `LogicForm` on each logic and change records in memory only. The show
 * logic reaches the slide in `commit`, while skip logics are added to and removed from the slide's
 * related list at once. Which rows are open or ticked is kept in two sets on the field, and
 * changes to them go through `mark`, which also redraws.
 */
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { control, controlsIn, settle, type ControlOf } from '../../../lib/controls';
import { recordOf, type EntityList } from '../../../lib/data';
import { alert, icon, touch } from '../../../lib/views';
import { LogicForm, type Logic } from './logic-form';
import type { Outline } from './outline';

type Options = { outline: Outline };

const newLogic = () => recordOf('Core.Logic', { _rules: [] });
const isBlank = (logic: Logic) => !logic.get('name') && !logic.related('rules')?.length;

/** A slide's show logic. One without a name and without rules counts as none. */
export const ShowLogic = control<unknown, Options, { logic: Logic }>('ShowLogic', {
  label: 'own',
  className: 'logics',
  // A slide without a show logic gets a fresh record to edit, which the slide does not know of
  // until `commit` hands it over.
  members: ({ record }) => ({ logic: (record!.related('show_logic_id') as Logic | null) ?? newLogic() }),

  commit(field) {
    // Runs only after the controls inside have settled, so that `isBlank` judges what was typed
    // last. Handing over null is what takes a removed or never filled logic off the slide.
    const hand = () => field.record!.set({ _show_logic_id: isBlank(field.logic) ? null : field.logic }, { silent: true });
    void field.waitFor(settle(field.el).then(hand));
  },

  draw(field) {
    const { logic } = field;
    // Swaps in an empty logic and leaves the slide's own field alone: if nothing is entered
    // afterwards, `commit` finds the logic blank and writes null.
    const remove = () => {
      touch(field.el);
      Object.assign(field, { logic: newLogic() }).render();
    };
    return html`
      ${toolbar(field, html`<button type="button" class="button quiet" @click=${remove}>Remove Logic</button>`)}
      ${field.place(logic, () => new LogicForm({ logic, outline: field.options.outline! }))}`;
  },
});

interface Marks {
  opened: Set<Logic>;
  ticked: Set<Logic>;
}
type Skips = ControlOf<unknown, Options, Marks>;

/** A slide's skip logics, in the order in which they are tried. A row opens where it stands. */
export const SkipLogics = control<unknown, Options, Marks>('SkipLogics', {
  label: 'own',
  className: 'logics',
  members: () => ({ opened: new Set(), ticked: new Set() }),

  draw(field) {
    const list = logicsOf(field); // After a save it may be another one.
    // Drawing happens many times, so the former listener is dropped first; otherwise they would
    // pile up. A logic that fails its check is opened, as its form may be hidden in a closed row.
    field.stopListening(list).listenTo(list, 'invalid', (logic: Logic) => mark(field, 'opened', [logic], true));
    const logics = list.models;
    const commands = html`
      <button type="button" class="button secondary" @click=${() => add(field)}>${icon(plus)}Add Logic</button>
      <button type="button" class="button quiet" @click=${() => removeTicked(field)}>Delete Logic(s)</button>`;
    return html`${toolbar(field, commands)}${logics.length ? table(field, logics) : html`<p class="quiet">The next slide always follows.</p>`}`;
  },
});

const toolbar = ({ definition }: Pick<Skips, 'definition'>, commands: unknown) =>
  html`<div class="toolbar"><p class="quiet">${definition!.tip}</p><span class="end">${commands}</span></div>`;

/** The skip logics of a slide. The list is made where it is missing: also the answer to a save may leave the slide without. */
function logicsOf({ record, name }: Skips) {
  if (!record!.related(name)) record!.set({ [`_${name}`]: [] }, { silent: true });
  return record!.related(name) as EntityList<'Core.Logic'>;
}

function table(field: Skips, logics: readonly Logic[]) {
  // Decides what the box in the head does: with two of three logics ticked a click ticks all
  // three, and with three ticked it clears them. `every` would be true of no logics, but the table
  // is drawn only when there are some.
  const areAllTicked = logics.every(logic => field.ticked.has(logic));
  return html`<table class="veska-table administration">
    <thead><tr>
      <th>Name</th>
      <th class="veska-admin-commands">Commands</th>
      <th class="veska-admin-select-all"><label class="tick">
        <input type="checkbox" class="veska-select-all" .checked=${live(areAllTicked)}
          @change=${() => mark(field, 'ticked', logics, !areAllTicked)}>Select All</label></th>
    </tr></thead>
    <tbody>${repeat(
      logics,
      logic => logic,
      logic => row(field, logic),
    )}</tbody>
  </table>`;
}

/** A closed form stays in the page: what was typed there is checked and saved too. */
function row(field: Skips, logic: Logic) {
  const name = logic.get('name') || 'New logic';
  const isOpen = field.opened.has(logic);
  const isTicked = field.ticked.has(logic);
  return html`
    <tr class=${isOpen ? 'open' : nothing}>
      <td data-label="Name: ">${name}</td>
      <td class="veska-admin-commands">
        <button type="button" class="button small quiet" aria-label="${isOpen ? 'Close' : 'Edit'} ${name}" aria-expanded=${isOpen}
          @click=${() => mark(field, 'opened', [logic], !isOpen)}>${isOpen ? 'Close' : 'Edit'}</button>
        <button type="button" class="button small quiet danger" aria-label="Delete ${name}" @click=${() => remove(field, [logic])}>Delete</button>
      </td>
      <td class="veska-admin-select-all"><label class="tick">
        <input type="checkbox" aria-label="Select ${name}" .checked=${live(isTicked)}
          @change=${() => mark(field, 'ticked', [logic], !isTicked)}></label></td>
    </tr>
    <tr class="logic-row" ?hidden=${!isOpen}><td colspan="3" @written=${field.redraw}>
      ${field.place(logic, () => new LogicForm({ logic, outline: field.options.outline!, skips: true }))}
    </td></tr>`;
}

/**
 * Adding a logic that is in the set already, or deleting one that is not, changes nothing, so
 * callers need not look first.
 */
function mark(field: Skips, marks: keyof Marks, logics: readonly Logic[], isOn: boolean) {
  for (const logic of logics) field[marks][isOn ? 'add' : 'delete'](logic);
  field.render();
}

/**
 * The row has to be drawn open by `mark` before its controls can be found and focused. The first
 * control of the new logic's own record is its name, since the form draws that before the rules.
 */
function add(field: Skips) {
  const logic = newLogic();
  logicsOf(field).add(logic);
  mark(field, 'opened', [logic], true);
  controlsIn(field.el)
    .find(({ record }) => record === logic)
    ?.focus();
}

/**
 * The ticks go along with the logics, or `ticked.size` would still count removed ones. The button
 * that was clicked may vanish with its row, so the focus moves to the first button of the field,
 * Add Logic.
 */
function remove(field: Skips, logics: readonly Logic[]) {
  for (const logic of logics) logicsOf(field).remove(logic);
  touch(field.el);
  mark(field, 'ticked', logics, false);
  field.el.querySelector('button')!.focus();
}

/**
 * Hands over a copy, because `mark` takes the logics out of this very set.
 */
const removeTicked = (field: Skips) => (field.ticked.size ? remove(field, [...field.ticked]) : alert('Please select at least one Logic'));
