/*
 * Grid cells that show a button in place of a value, and the text area that one of them opens. A
 * press runs the column's onClick if there is one, and otherwise the act of the class, which
 * subclasses override to delete the record or open a lightbox. The lightbox edits the same record
 * as its cell and reuses the text cell's way of writing, checking and saving.
 */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { busy, confirm, LightboxRegion } from '../../views';
import { TablegridField } from './cell';
import { TablegridTextField } from './input-cells';

export class TablegridButtonField extends TablegridField {
  /**
   * Shown only where the column gives no value of its own.
   */
  protected readonly caption: string = '';
  protected readonly look: string = 'secondary';

  override template() {
    return html`<button type="button" class="button small ${this.look}" aria-disabled=${this.isLocked} @click=${this.press}>
      ${this.fallback ?? this.caption}
    </button>`;
  }

  protected act(): unknown {
    return undefined;
  }

  private press(event: Event) {
    const { onClick } = this.options;
    // Triggered for a locked cell too: aria-disabled does not stop clicks, so only the action
    // below is held back.
    this.clicked();
    if (!this.isLocked) void busy(event, () => (onClick ? onClick.call(this, this.options) : this.act()));
  }
}

/** Deletes a record by marking it as not active. Its row goes once that is saved. */
export class TablegridDeleteButtonField extends TablegridButtonField {
  protected override readonly caption = 'Delete';
  protected override readonly look = 'delete quiet danger';

  protected override async act() {
    if (!(await confirm('Are you sure you want to delete this entry?', { warning: true }))) return;
    // A new record skips the update and just leaves the list. If the update throws, the removal is
    // not reached and the row stays.
    if (!this.model.isNew()) await this.model.update({ is_active: 0 });
    this.collection.remove(this.model);
  }
}

export class TablegridTextareaField extends TablegridButtonField {
  protected override readonly caption = 'View';
  protected override readonly look = 'edit quiet';

  protected override act() {
    const { value, ...options } = this.options;
    // A fixed value is the button's caption and would otherwise stand in the text area of a record
    // without text.
    const view = new TablegridTextareaFieldLightbox({ ...options, value: typeof value === 'function' ? value : undefined });
    LightboxRegion.show(view, { title: this.header, width: '100%', maxWidth: '480px', maxHeight: '480px' });
  }
}

export class TablegridTextareaFieldLightbox extends TablegridTextField {
  private isUnsaved = false;

  override template() {
    return html`
      <span class="veska-input">
        <textarea style="--rows: 8" aria-label=${this.header} aria-invalid=${!!this.error} .value=${live(this.text)}
          @input=${this.write} @change=${this.changed}></textarea>
      </span>
      ${this.error ? html`<small class="error" role="alert">${this.error}</small>` : nothing}`;
  }

  /** Escape closes the lightbox without the text area ever being left. */
  override onDestroy() {
    this.changed();
  }

  protected override write(event: Event) {
    this.isUnsaved = true;
    super.write(event);
  }

  protected override changed() {
    // Leaving the text area and then closing the lightbox both lead here; the flag keeps the same
    // text from being checked and saved twice, and untouched text from being saved at all.
    if (!this.isUnsaved) return;
    this.isUnsaved = false;
    super.changed();
  }
}
