/*
 * Asks in the lightbox what is to become of a column and its items. An empty column can only be
 * deleted; one with items can also hand them to another column, chosen in the combo box. Nothing
 * is changed here: the answer leaves as one of two events on `vent`, and only the one for moving
 * carries a target id.
 */
import { html, nothing } from 'lit-html';
import { ComboBox } from '../../controls';
import type { AnyList, AnyRecord } from '../../data';
import { castId } from '../../entity';
import { LightboxRegion, View } from '../../views';
import { idOf, isArchived, type OnBoard } from '../options';

/** Asks before a column (`model`) is deleted, and where its items (`collection`) are to go. */
export class CategoryDeleteView extends View<OnBoard & { model: AnyRecord; collection: AnyList }> {
  static override className = 'stack board-column-delete';

  private isUnchosen = false;
  /**
   * The choices are gathered once, when the view is made, without the column that is to go. One
   * that is still being made is listed under its `cid`.
   */
  private readonly target = new ComboBox({
    fieldId: 'MoveCategory',
    label: "Where do you want to move the column's items?",
    required: true,
    empty: '--- Category List ---',
    options: this.options.appOptions.categoryCollection.models.filter(column => column !== this.model),
    valueField: idOf,
  });

  override template() {
    const hasItems = this.collection.length > 0;
    const archived = this.collection.models.filter(isArchived).length; // The column may look empty.
    const remove = () => this.options.vent.trigger('trigger:delete:category', this.model);
    return html`
      <h2>Are you sure you want to delete this column?</h2>
      ${archived ? html`<p>Archived items in this column: ${archived}</p>` : nothing}
      ${hasItems ? this.place('target', () => this.target) : nothing}
      ${this.isUnchosen ? html`<p class="veska-error-message" role="alert">Please select any category from list</p>` : nothing}
      <div class="button-group">
        ${hasItems ? html`<button type="button" class="button" @click=${this.moveAndDelete}>Move & Delete</button>` : nothing}
        <button type="button" class="button danger" @click=${remove}>${hasItems ? 'Delete All' : 'Delete'}</button>
        <button type="button" class="button quiet" @click=${LightboxRegion.close}>cancel</button>
      </div>`;
  }

  private moveAndDelete() {
    const id = castId(this.target.value);
    // Without a choice the view draws the message and sends nothing. With one, the same drawing
    // removes an earlier message before the event goes out.
    this.isUnchosen = !id;
    this.render();
    if (id) this.options.vent.trigger('trigger:move:delete:category', this.model, id);
  }
}
