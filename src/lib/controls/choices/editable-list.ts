import pencil from '@tabler/icons/outline/pencil.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../../data';
import { icon, LightboxRegion, touch, View, type AnyView, type LightboxSettings } from '../../views';
import { choiceOf } from './choices';

export interface EditableListOptions {
  collection: AnyList;
  /** The class of a new entry. */
  modelName: new () => AnyRecord;
  /** Given `formOptions`, and the record as `model`. */
  form: new (options: any) => AnyView; // Every form has options of its own.
  formOptions?: object;
  /** What an edit or a new entry means for the list is decided here: each handler gets the event's first argument. */
  formEvents?: { [event: string]: (first: any) => void };
  displayName?: string;
  lightboxOptions?: LightboxSettings;
  childViewOptions?: { deleteItem?: boolean };
}

const lightbox: LightboxSettings = { modal: true, width: '400px', height: '600px', closeImage: false, saveImage: false, canRotate: false };

/** Lists records, and opens a form in the lightbox to edit one or to make one. It saves nothing. */
export class EditableList extends View<EditableListOptions> {
  static override className = 'veska-editable-list';
  static override redrawOn = { collection: 'update reset sync change' };

  private get noun() {
    return this.options.displayName ?? this.collection.entity.label;
  }

  override template() {
    return html`
      <ul class="veska-editable-list-wrapper">${this.collection.models.map(record => this.entry(record))}</ul>
      <button type="button" class="button small secondary veska-editable-list-add" @click=${() => this.openForm()}>
        ${icon(plus)}Add ${this.noun}
      </button>`;
  }

  openForm(model = new this.options.modelName()) {
    const { formOptions, formEvents = {}, lightboxOptions } = this.options;
    const form = new this.options.form({ ...formOptions, model });
    for (const [event, handle] of Object.entries(formEvents)) form.on(event, first => handle(first));
    LightboxRegion.show(form.whenDone(LightboxRegion.close), { title: this.noun, ...lightbox, ...lightboxOptions });
  }

  private remove(record: AnyRecord) {
    this.collection.remove(record);
    touch(this.el);
  }

  private entry(record: AnyRecord) {
    const { text } = choiceOf(record, {});
    return html`<li class="veska-editable-list-item">
      <button type="button" class="veska-editable-list-edit" @click=${() => this.openForm(record)}>${text}${icon(pencil)}</button>
      ${
        this.options.childViewOptions?.deleteItem
          ? html`
        <button type="button" class="round veska-editable-list-delete" aria-label="Delete ${text}"
          @click=${() => this.remove(record)}>${icon(trash)}</button>`
          : nothing
      }
    </li>`;
  }
}
