/*
 * Sorts records into named groups and draws the heading row of each group. `groupedLines` flattens
 * headings and records into one run of lines, and keeps the `Group` objects in a map that the
 * caller passes in again each time. A `GroupHeading` holds such an object and reads it at every
 * render, while presses go to the table, which folds the group or selects its records.
 */
import chevron from '@tabler/icons/outline/chevron-down.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { bindHandlers } from '../handlers';
import { icon } from '../icon';
import { View } from '../view';
import { groupOf } from './arrangement';
import { checkBoxFor } from './headings';
import { answerOf, type SuperListOptions } from './options';
import type { SuperListCollection } from './table';

/** The records that share a value. It lasts as long as its list, so that what was folded out stays so. */
export class Group<R> {
  records: R[] = [];
  position = 0;
  /**
   * Undefined until `groupedLines` first meets the group; from then on the stored answer stands.
   */
  isCollapsed?: boolean;

  constructor(readonly name: string) {}
}

/** Each group's heading, followed by its records unless it is collapsed. Records without a group come first, under no heading. */
export function groupedLines<R extends AnyRecord>(options: SuperListOptions<R>, records: readonly R[], known: Map<string, Group<R>>) {
  // The empty name is entered first because a Map keeps the order of entry. Records in groups B,
  // none, B, A thus give the ungrouped one, then B at position 0 and A at position 1; hence the
  // `position - 1` below.
  const byName = new Map<string, R[]>([['', []]]);
  for (const record of records) {
    const name = groupOf(options, record);
    if (!byName.has(name)) byName.set(name, []);
    byName.get(name)!.push(record);
  }
  // The empty name is always counted, so more than 2 means at least two named groups. These start
  // collapsed, while a single group starts open.
  const hasSeveral = byName.size > 2;
  return [...byName].flatMap(([name, members], position): (R | Group<R>)[] => {
    if (!name) return members;
    // A known group is updated in place, not replaced, so a heading that already holds it sees the
    // new records and position.
    const group = Object.assign(known.get(name) ?? new Group<R>(name), { records: members, position: position - 1 });
    group.isCollapsed ??= hasSeveral;
    known.set(name, group);
    return group.isCollapsed ? [group] : [group, ...members];
  });
}

export class GroupHeading<R extends AnyRecord> extends View<{ group: Group<R>; table: SuperListCollection<R> }> {
  static override tag = 'tr';
  static override className = 'veska-super-list-list-group-header';

  constructor(options: { group: Group<R>; table: SuperListCollection<R> }) {
    super(options);
    const {
      group,
      table: { settings },
    } = options;
    // The attributes are asked for once, when the heading is made; `update` does not renew them.
    this.el.dataset.groupHeaderRow = group.name;
    for (const [name, value] of Object.entries(answerOf(settings.groupHeaderAttrs, group.name, settings, this.el) ?? {}))
      this.el.setAttribute(name, value);
    bindHandlers(this.el, settings.groupHeaderEvents);
  }

  update(position: number) {
    // Rows count from 1 for assistive technology and the heading row is the first, so the line at
    // position 0 is row 2.
    this.el.ariaRowIndex = String(position + 2);
    this.el.classList.toggle('veska-super-list-alt-group-header', this.options.group.position % 2 === 1);
    this.render();
  }

  override template() {
    const { group, table } = this.options;
    const { multiEdit } = table.settings;
    return html`
      ${multiEdit ? html`<td class="multi-edit-checkbox">${checkBoxFor(table, group.records, `Select ${group.name}`)}</td>` : nothing}
      <td class="veska-super-list-list-group-header-text" colspan=${table.span - (multiEdit ? 1 : 0)} @click=${this.press}><div>
        <span>${group.name}</span><small>${group.records.length}</small>
        <button type="button" class="button small quiet groupby-toggle ${group.isCollapsed ? 'groupby-show' : 'groupby-hide'}"
          aria-expanded=${!group.isCollapsed}>${group.isCollapsed ? 'Show' : 'Hide'}${icon(chevron)}</button>
      </div></td>`;
  }

  private press(event: Event) {
    const { group, table } = this.options;
    const { multiEdit, selectGroupHeaderOnClicked } = table.settings;
    // The click on the button bubbles up to this cell, so the toggle is tested first and never
    // selects as well. Elsewhere in the cell, a group selected in part becomes selected in full,
    // and only a full one is cleared.
    if ((event.target as Element).closest('.groupby-toggle')) table.toggleGroup(group);
    else if (multiEdit && selectGroupHeaderOnClicked) table.select(group.records, table.selection.stateOf(group.records) !== 'all');
  }
}
