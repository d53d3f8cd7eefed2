/*
 * Frames the results with a heading, a record count and the commands that the administration
 * permits. Most buttons that open another screen only raise an event on the tile, while deletion
 * and the extension's commands run directly and mark their button busy. The records themselves,
 * with their pager, are left to the nested results view, which gets the same collection.
 */
import plus from '@tabler/icons/outline/plus.svg?raw';
import searchIcon from '@tabler/icons/outline/search.svg?raw';
import { html, noChange, nothing } from 'lit-html';
import type { AnyPagedList } from '../data';
import { busy, icon, onFirstClick, View, wayBack } from '../views';
import type { Administration } from './administration';
import { Results } from './results';
import { classOf } from './texts';

/** The first screen of an administration: its commands, one page of records, the pager. */
export class ResultList extends View<{ admin: Administration; collection: AnyPagedList }> {
  static override className = 'admin-screen';

  override template() {
    const { admin, collection } = this.options;
    return html`
      ${admin.hosting ? wayBack(() => admin.leave()) : nothing}
      <header class="admin-heading"><h1>${admin.texts.plural}</h1>${this.count()}</header>
      <div class="toolbar veska-commands ${classOf(admin.entity, 'list-commands')}">
        ${admin.canChange ? this.changeButtons() : nothing}
        ${admin.hasFilters ? this.searchButtons() : nothing}
      </div>
      ${this.place('results', () => new Results({ admin, collection }))}`;
  }

  /** The number of records, for people who see the heading. Screen readers announce that of `Results`, which also stands in other lists. */
  private count() {
    // The total covers all pages, not just the one shown: 40 matches with 10 to a page read "40
    // found", or "40 in all" without a filter. A failed or empty list shows no number, since the
    // results below say what is the case.
    const {
      admin,
      collection: { state, problem, length, isLoading },
    } = this.options;
    if (isLoading) return noChange; // The former number is not that of what is searched for now.
    if (problem || !length) return nothing;
    return html`<span class="quiet">${state.totalRecords} ${admin.isFiltered ? 'found' : 'in all'}</span>`;
  }

  private changeButtons() {
    // Promote needs both the right to create and an entity backed by members, matching the
    // conditions under which its route exists. Ordering likewise appears only where the entity's
    // settings define it. Deleting several acts on the ticked records, which the administration
    // holds, so this view passes none along.
    const { admin } = this.options;
    const { texts, events, tile } = admin;
    return html`
      ${
        admin.offers('create')
          ? html`<button type="button" class="button veska-create-button"
        @click=${onFirstClick(() => tile.trigger(events.create))}>${icon(plus)}${texts.create}</button>`
          : nothing
      }
      ${
        admin.offers('create') && admin.entity.isMemberBacked
          ? html`<button type="button" class="button secondary veska-promote-button"
        @click=${() => tile.trigger(events.promote)}>${texts.promote}</button>`
          : nothing
      }
      ${
        admin.settings.ordering
          ? html`<button type="button" class="button secondary veska-order-button"
        @click=${() => tile.trigger(events.order)}>${texts.order}</button>`
          : nothing
      }
      ${admin.extension.commands?.map(
        ({ label, title, run }) => html`<button type="button" class="button secondary"
        title=${title ?? nothing} @click=${(event: Event) => busy(event, () => run(admin))}>${label}</button>`,
      )}
      ${
        admin.offers('delete')
          ? html`<button type="button" class="button secondary veska-delete-multiple-button" title=${texts.deleteSeveral}
        @click=${(event: Event) => busy(event, () => admin.askToDeleteTicked())}>${texts.deleteSeveralButton}</button>`
          : nothing
      }`;
  }

  private searchButtons() {
    // The search button looks more prominent while a filter is active, a sign that the list is not
    // complete. Its event carries the filter along; Reset goes straight to the administration.
    const { admin } = this.options;
    return html`<span class="end">
      <button type="button" class="button veska-search-button ${admin.isFiltered ? 'secondary' : 'quiet'}"
        @click=${() => admin.tile.trigger(admin.events.search, admin.filter)}>${icon(searchIcon)}Search</button>
      <button type="button" class="button quiet veska-search-reset-button" @click=${() => admin.resetFilter()}>Reset</button>
    </span>`;
  }
}
