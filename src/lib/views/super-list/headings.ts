/*
 * Draws the head of the table: a checkbox for all records, the column headings with their sort
 * buttons, and the current order both as an attribute and as words to be spoken. Nothing is kept
 * here. Order and selection are read afresh at each render, and presses are handed to the table.
 */
import chevron from '@tabler/icons/outline/chevron-down.svg?raw';
import help from '@tabler/icons/outline/help-circle.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyRecord } from '../../data';
import { tipButton } from '../feedback/tip';
import { icon } from '../icon';
import { canSortBy, sortingOf } from './arrangement';
import { columnsOf } from './columns';
import type { Column, ListSettings } from './options';
import type { SuperListCollection } from './table';

/**
 * The numbers of `sortOrder` serve as keys here. `nothing` makes lit leave the attribute out for
 * an unsorted column.
 */
const orders = { '1': 'ascending', '-1': 'descending', '0': nothing };

export function headings<R extends AnyRecord>(table: SuperListCollection<R>) {
  const { multiEdit, image } = table.settings;
  return html`
    <thead class="veska-super-list-list-sort"><tr>
      ${multiEdit ? html`<th class="multi-edit-checkbox">${checkBoxFor(table, table.records, 'Select all')}</th>` : nothing}
      ${image ? html`<td class="image"></td>` : nothing}
      ${columnsOf(table.settings).map((column, position) => heading(table, column, position))}
      ${table.hasToggles ? html`<td class="show-extended"></td>` : nothing}
    </tr></thead>`;
}

/** The order somebody has chosen. A press on a heading changes nothing else that is heard. */
export function spokenOrder<R extends AnyRecord>(settings: ListSettings<R>) {
  const sorting = sortingOf(settings);
  // Gives, for instance, “, sorted by Name, descending”, starting with a comma so that it can
  // follow other words. With no order chosen, or one switched off, it is empty.
  return sorting?.sortOrder ? `, sorted by ${columnsOf(settings)[sorting.sortColumn]?.heading}, ${orders[sorting.sortOrder]}` : '';
}

export function checkBoxFor<R extends AnyRecord>(table: SuperListCollection<R>, records: readonly R[], label: string) {
  // A press changes the box itself before the selection answers. `live` therefore compares with
  // what the box really shows; otherwise lit could take the value for unchanged and leave a wrong
  // tick. With 2 of 5 records selected the state is 'some', and a press selects all 5.
  const state = table.selection.stateOf(records);
  return html`
    <label class="tick">
      <input type="checkbox" aria-label=${label} .checked=${live(state === 'all')} .indeterminate=${live(state === 'some')}
        @change=${() => table.select(records, state !== 'all')}>
    </label>`;
}

function heading<R extends AnyRecord>(table: SuperListCollection<R>, column: Column<R>, position: number) {
  const { heading: text = '', tip } = column;
  const sorting = sortingOf(table.settings);
  // A sorting that was switched off has column -1, which matches no position, so every heading
  // then gets 0.
  const order = sorting?.sortColumn === position ? sorting.sortOrder : 0;
  const explanation = tip ? html`<span class="column-tip">${tipButton(tip, icon(help), `What “${text}” means`)}</span>` : nothing;
  return html`
    <th scope="col" class="${position ? '' : 'leading'} ${column.className}" data-sort-heading=${text}
      aria-sort=${orders[order]} title=${tip || nothing}>
      ${
        canSortBy(table.settings, column)
          ? html`<button type="button" @click=${() => table.onSort(position)}>${text}${icon(chevron)}</button>`
          : text
      }${explanation}
    </th>`;
}
