/*
 * Shows the documents as cards, or a loading, failed or empty state in their place. The loading
 * itself is handed in through the options; the view starts it when shown, starts it again on
 * retry, and redraws once it has ended. Choosing a card or going back only raises an event, so
 * whoever listens decides what is shown next.
 */
import clipboard from '@tabler/icons/outline/clipboard-text.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import type { EntityList } from '../../data';
import { imageAddress } from '../../files';
import { emptyState, failedState, icon, loadingState, View, wayBack } from '../../views';
import type { Document } from '../versions';

/** The documents that can be filled in. Raises "trigger:showDocumentSubmissions" with the chosen one, and "trigger:backDocumentEvent". */
export class DocumentLayout extends View<{ collection: EntityList<'Core.Document'>; load(): Promise<void> }> {
  static override className = 'veska-documents';

  /**
   * While this is true, list() draws a problem of the collection as loading.
   */
  private isAsking = false;

  override onShow() {
    void this.load();
  }

  /** After a failure of the server the device may still have the documents, so the failure shows only at the end. */
  private async load() {
    this.isAsking = true;
    await this.options.load();
    this.isAsking = false;
    // A plain field draws nothing by itself, so a problem held back until now needs this redraw to
    // appear.
    this.redraw();
  }

  override template() {
    return html`
      ${config.isApp ? nothing : wayBack(() => this.trigger('trigger:backDocumentEvent'))}
      <header><h1>Documents</h1></header>
      <div class="veska-document-management-list">${this.list()}</div>`;
  }

  private list() {
    const { models, problem, isLoading } = this.collection;
    // Documents at hand come before any problem, so a failed reload does not take the list off the
    // screen.
    if (models.length) return html`<ul class="document-types">${models.map(document => this.item(document))}</ul>`;
    if (problem && !this.isAsking) return failedState({ problem, retry: () => void this.load() });
    return problem || isLoading ? loadingState() : emptyState({ text: 'There are no documents to fill in.', picture: clipboard });
  }

  private item(document: Document) {
    const image = document.related('icon');
    const choose = (event: Event) => {
      // Keeps the browser from following the href, which would leave the page instead of raising
      // the event.
      event.preventDefault();
      this.trigger('trigger:showDocumentSubmissions', document);
    };
    return html`<li><a class="card veska-view-button" href="list/${document.id}" @click=${choose}>
      <i>${image?.id ? html`<img src=${imageAddress(image)} alt="">` : icon(clipboard)}</i>
      <b>${document.displayText}</b>
      <small>${document.get('description')}</small>
    </a></li>`;
  }
}
