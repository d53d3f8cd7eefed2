/*
 * Draws the controls of a paged list: steps to the first, previous, next and last page around at
 * most five page numbers, and in the app a button that loads more from the server. A press on a
 * step or number goes to `turnTo`, which lets through only a page that can be reached, and from
 * there to `changePage`. The subclass replaces that last step alone, so the same buttons raise an
 * event instead of fetching a page.
 */
import previous from '@tabler/icons/outline/chevron-left.svg?raw';
import next from '@tabler/icons/outline/chevron-right.svg?raw';
import first from '@tabler/icons/outline/chevrons-left.svg?raw';
import last from '@tabler/icons/outline/chevrons-right.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { config } from '../../config';
import type { AnyPagedList } from '../../data';
import { busy } from '../feedback/busy';
import { icon } from '../icon';
import { reportFailure } from '../feedback/messages';
import { View } from '../view';

const numbersShown = 5;

/** Turns the pages of a paged list. With a single page there is nothing to see. */
export class PaginationView extends View<{ collection: AnyPagedList; className?: string }> {
  override template() {
    // The load button does not depend on the number of pages, so a list with a single page can
    // still offer it.
    return html`${this.loadMore()}${this.collection.state.totalPages > 1 ? this.handles() : nothing}`;
  }

  /**
   * Reached through `turnTo`, so the page is already known to be in range. A failed fetch goes to
   * `reportFailure` and does not end as an unhandled rejection.
   */
  protected changePage(page: number) {
    this.collection.getPage(page).catch(reportFailure);
  }

  private handles() {
    const { firstPage, currentPage, lastPage } = this.collection.state;
    return html`
      <nav class="pagination" aria-label="Pages">
        ${this.step('First', first, firstPage)}
        ${this.step('Previous', previous, currentPage - 1)}
        ${repeat(
          pagesAround(currentPage, lastPage),
          page => page,
          page => html`
          <button type="button" class="handle page-index" aria-label="Page ${page}" data-page=${page}
            aria-current=${page === currentPage ? 'page' : 'false'} @click=${() => this.turnTo(page)}>${page}</button>`,
        )}
        ${this.step('Next', next, currentPage + 1)}
        ${this.step('Last', last, lastPage)}
      </nav>`;
  }

  /** A step that leads nowhere only says so: a disabled button would drop the keyboard's focus on reaching the last page. */
  private step(name: string, sign: string, page: number) {
    return html`
      <button type="button" class="handle round" aria-label=${name} title=${name} data-page=${page}
        aria-disabled=${!this.leadsTo(page)} @click=${() => this.turnTo(page)}>${icon(sign)}</button>`;
  }

  /**
   * On page 1 of 4, "Previous" asks for 0 and is refused, while "Next" asks for 2 and passes. The
   * current page is refused too, so pressing its number fetches nothing.
   */
  private leadsTo(page: number) {
    const { firstPage, currentPage, lastPage } = this.collection.state;
    return page >= firstPage && page <= lastPage && page !== currentPage;
  }

  private turnTo(page: number) {
    if (this.leadsTo(page)) this.changePage(page);
  }

  private loadMore() {
    const { collection } = this;
    // While a next page is at hand the reader can simply turn to it, so the button waits until
    // `hasNextPage` is false.
    if (!config.isApp || !collection.remoteAfterLocal || collection.state.noMoreRemote || collection.hasNextPage()) return nothing;
    return html`
      <div class="pagination-load-more load-more">
        <button type="button" class="button small secondary" @click=${(event: Event) => busy(event, () => collection.loadMore())}>
          Load more data from server
        </button>
      </div>`;
  }
}

/** Only raises "veska:pagination:go" with the wanted page; whoever listens turns it, for instance by way of the address. */
export class NoActionPaginationView extends PaginationView {
  protected override changePage(page: number) {
    this.trigger('veska:pagination:go', page);
  }
}

function pagesAround(current: number, lastPage: number) {
  // Keeps the current page in the middle where it can. Page 6 of 10 gives 4 to 8, page 10 of 10 is
  // held back to 6 to 10, and with 3 pages the start is raised from -1 to 1 and the length cut to
  // 3.
  const from = Math.max(1, Math.min(current - Math.floor(numbersShown / 2), lastPage - numbersShown + 1));
  return Array.from({ length: Math.min(numbersShown, lastPage) }, (_, offset) => from + offset);
}
