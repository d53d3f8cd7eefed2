import { html } from 'lit-html';
import type { AnyPagedList } from '../data';
import { emptyState, failedState, failureText, loadingState, PaginationView, View } from '../views';
import type { Administration } from './administration';
import { ResultTable } from './result-table';
import { classOf } from './texts';

/** One page of what was searched for and the pager, or why there is none. */
export class Results extends View<{ admin: Administration; collection: AnyPagedList }> {
  static override className = 'admin-screen';

  override template() {
    const { admin, collection } = this.options;
    const plural = admin.texts.plural.toLowerCase();
    if (collection.problem) return failedState({ text: failureText(collection.problem), retry: () => admin.load() });
    if (!collection.length && collection.isLoading) return loadingState('rows');
    if (!collection.length)
      return emptyState({ text: admin.isFiltered ? `No ${plural} match this search.` : `There are no ${plural} yet.` });
    const Table = admin.extension.customCollectionView ?? ResultTable;
    return html`
      <div class=${classOf(admin.entity, 'list-content')} aria-busy=${collection.isLoading}>
        ${this.place('table', () => new Table({ admin, collection }))}</div>
      <div class=${classOf(admin.entity, 'list-pagination')}>${this.place('pager', () => new PaginationView({ collection }))}</div>`;
  }
}
