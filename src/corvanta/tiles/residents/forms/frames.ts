/*
 * Gives records of any kind two frames to be edited in: a form beneath a row and a form for a new
 * record above the list. A kind of record brings its fields and, if need be, its own way of
 * saving, and the frame adds the buttons, the messages and the closing. Failed saves go to
 * `explainFailure` in both.
 */
import { html, nothing } from 'lit-html';
import { Form, type FormOptions } from '../../../../lib/controls';
import type { AnyRecord } from '../../../../lib/data';
import { busy } from '../../../../lib/views';
import { confirmRemoval, explainFailure, saidDeleted, saidSaved } from '../../../views';
import type { AddFormOptions, RowFormOptions } from '../given';

/** What a kind of record brings to either frame. */
export interface Content<R extends AnyRecord> extends Pick<FormOptions<R>, 'formId' | 'fields' | 'content' | 'actions'> {
  /** Says that nobody may remove the record here. */
  isManagedElsewhere?: boolean;
  /** In place of the usual one. */
  save?(draft: AnyRecord): Promise<unknown>;
}

/** Under a row: Update, Cancel, Remove. */
export class EditForm<R extends AnyRecord> extends Form<R> {
  /**
   * `content` is spread first, so the frame's own entries below win over it.
   */
  constructor({ model, close }: RowFormOptions<R>, { actions, isManagedElsewhere, save = stored, ...content }: Content<R>) {
    super({
      ...content,
      model,
      saveLabel: 'Update',
      save: draft => save(draft).catch(explainFailure),
      actions: form => [actions?.(form), isManagedElsewhere ? nothing : removeButton(() => this.remove(close))],
    });
    this.on('trigger:formSubmit', saidSaved).whenDone(close);
  }

  private async remove(close: () => void) {
    // When the question is declined, the form closes only if nothing has been changed: a press on
    // Remove must not cost what was typed.
    if (await confirmRemoval(this.options.model!)) saidDeleted(await this.options.model!.destroy());
    else if (!this.draft.isChanged()) close();
  }
}

/** Above the list: a heading, Save, Cancel. */
export class AddForm<R extends AnyRecord> extends Form<R> {
  constructor({ added, close }: AddFormOptions<R>, model: R, { save = stored, ...content }: Content<R>) {
    super({
      ...content,
      model,
      fieldset: true,
      legend: `New ${model.entity.label}`,
      save: draft => save(draft).catch(explainFailure),
    });
    // One submit has two listeners: the person gets the message, and the caller's `added` hears of
    // the new record.
    this.on('trigger:formSubmit', saidSaved).on('trigger:formSubmit', added).whenDone(close);
  }
}

/**
 * Asks nothing itself: the question belongs in `remove`, as in `EditForm`.
 */
export const removeButton = (remove: () => Promise<void>) => html`
  <button type="button" class="button quiet danger" name="remove" @click=${(event: Event) => busy(event, remove)}>Remove</button>`;

/**
 * The usual way to save. It may stand below the classes, since the default is looked up when a
 * form is made.
 */
const stored = (draft: AnyRecord) => draft.save();
