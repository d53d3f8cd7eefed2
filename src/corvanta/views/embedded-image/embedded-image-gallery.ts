import { html } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { AnyList, AnyRecord } from '../../../lib/data';
import { View } from '../../../lib/views';
import { EmbeddedImage } from './embedded-image';

export interface GalleryOptions {
  collection: AnyList;
  attributeName: string;
  readonly?: boolean;
}

/**
 * One picture field a record. The record marked `blank` is the empty slot for the next picture.
 * It raises "add:image" and "remove:image" with the field, its working copy and its record.
 */
export class EmbeddedImageGallery extends View<GalleryOptions> {
  static override tag = 'ul';
  static override className = 'veska-corvanta-event-share-photo-list';

  private shown: readonly AnyRecord[] = [];
  private made = 0;

  constructor(options: GalleryOptions) {
    super(options);
    this.listenTo(options.collection, 'reset', () => {
      this.shown = [];
    });
    for (const name of ['add:image', 'remove:image']) this.on(`childview:${name}`, (...details) => this.trigger(name, ...details));
  }

  /** Pictures may still be being read. */
  async settle() {
    await Promise.all(this.fields.map(({ reading }) => reading));
    this.saveLocalChanges();
  }

  saveLocalChanges() {
    for (const field of this.fields) field.saveLocalChange();
  }

  private get fields() {
    return this.shown.map(record => this.partAt(record) as EmbeddedImage); // Each was placed by `fieldOf`.
  }

  override template() {
    this.shown = [...this.collection, ...this.slotsTakenOut()];
    if (!this.shown.length) return this.place('empty', () => new EmptyEmbeddedImage({}));
    return repeat(
      this.shown,
      record => record,
      record => this.place(record, () => this.fieldOf(record)),
    );
  }

  /** The slot is taken out of the list while the list is saved. It stays on screen until another one comes. */
  private slotsTakenOut() {
    const isSlot = (record: AnyRecord) => record.get('blank') === true;
    return this.options.readonly || this.collection.models.some(isSlot) ? [] : this.shown.filter(isSlot);
  }

  private fieldOf(model: AnyRecord) {
    const { attributeName, readonly } = this.options;
    model.set({ index: this.made++ });
    return new EmbeddedImage({
      model,
      attributeName,
      readonly,
      noTitle: true,
      tagName: 'li',
      className: 'veska-corvanta-event-share-photo-item',
    });
  }
}

export class EmptyEmbeddedImage extends View {
  static override tag = 'li';
  static override className = 'veska-corvanta-empty-image';
  override template() {
    return html`<div class="veska-corvanta-empty-image-list-item"></div>`;
  }
}
