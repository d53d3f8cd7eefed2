/*
 * Chooses what stands for a page of records: a failure with a way to try again, the table with its
 * pager, a loading state, or a sentence saying that there is nothing. Records already present stay
 * visible while others load, marked as busy.
 */
import { html, nothing } from 'lit-html';
import type { AnyPagedList } from '../data';
import { countOf } from '../entity';
import { emptyState, failedState, foundStatus, loadingState, PaginationView, View } from '../views';
import type { Administration } from './administration';
import { ResultTable } from './result-table';
import { classOf } from './texts';

/** One page of what was searched for and the pager, or why there is none. */
export class Results extends View<{ admin: Administration; collection: AnyPagedList }> {
  static override className = 'admin-screen';

  override template() {
    const { admin, collection } = this.options;
    const plural = admin.texts.plural.toLowerCase();
    const { length, isLoading, problem, state } = collection;
    if (problem) return failedState({ problem, retry: () => admin.load() });
    // An empty result has two causes, and only an active filter makes it a matter of the search.
    const none = admin.isFiltered ? `No ${plural} match this search.` : `There are no ${plural} yet.`;
    return html`
      ${length ? this.page() : isLoading ? loadingState('rows') : nothing}
      ${foundStatus(isLoading ? undefined : countOf(state.totalRecords, admin.entity), length || isLoading ? undefined : emptyState({ text: none }))}`;
  }

  private page() {
    const { admin, collection } = this.options;
    // An extension's own view replaces the table but gets the same options, and the pager stays
    // below it.
    const Table = admin.extension.customCollectionView ?? ResultTable;
    return html`
      <div class=${classOf(admin.entity, 'list-content')} aria-busy=${collection.isLoading}>
        ${this.place('table', () => new Table({ admin, collection }))}</div>
      <div class=${classOf(admin.entity, 'list-pagination')}>${this.place('pager', () => new PaginationView({ collection }))}</div>`;
  }
}
