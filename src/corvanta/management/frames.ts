import { html, nothing } from 'lit-html';
import { refuseDeletion } from '../../lib/admin';
import { Form, type Control, type FormOptions } from '../../lib/controls';
import type { AnyRecord, ListOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { busy, isTouched } from '../../lib/views';
import { isOwnAccount } from '../../lib/session';
import { destroyWithLogin } from '../records/leaving';
import { confirmRemoval, explainFailure, saidSaved } from '../views';

/** What is particular to the form of one kind of record. The hooks get the form's copy of it, which Cancel drops. */
export interface InstanceView<R extends AnyRecord> {
  content(form: Form<R>): unknown;
  onOpen?(form: Form<R>): void;
  onChange?(control: Control, form: Form<R>): void;
  /** The values that a new record starts with. */
  modelExpand?(): Row;
  /** False stops the save, and says why itself. */
  preSave?(draft: R, form: Form<R>): boolean | Promise<boolean>;
  /** In place of the plain save. Returns the record as it is stored now. */
  save?(draft: R): Promise<R>;
  /** False refuses the removal before anybody is asked. */
  preDestroy?(record: R): boolean | Promise<boolean>;
  /** What the question before a removal says that will be lost; the record itself, when not given. */
  lossOf?(record: R): string;
  /** Whether the row closes also when the person answers "No". One in which something was entered stays open. */
  closesOnNo?: boolean;
  /** In place of the plain delete. */
  remove?(record: R): Promise<unknown>;
}

export interface FrameSettings<R extends AnyRecord> {
  superListCollection: ListOf<R>;
  /** Makes the instance view of a form, a new one each time a form opens. */
  superListExtendedView(record: R): InstanceView<R>;
  readonly?: boolean;
  labels?: typeof usualLabels;
}

const usualLabels = { update: 'Update', remove: 'Remove', cancel: 'Cancel' };

export function rowFrame<R extends AnyRecord>(record: R, settings: FrameSettings<R>, close: () => void) {
  const { superListCollection: list, readonly, labels = usualLabels } = settings;
  const view = settings.superListExtendedView(record);
  const remove = (event: Event) =>
    busy(event, async () => ((await removal(record, view)) || (view.closesOnNo && !isTouched(form.el))) && close());
  const buttons = {
    saveLabel: labels.update,
    cancelLabel: labels.cancel,
    actions: () =>
      isOwnAccount(record) ? nothing : html`<button type="button" class="button quiet danger" @click=${remove}>${labels.remove}</button>`,
  };
  const form = editorForm(record, view, list, readonly ? { readonly, saveLabel: false, cancelLabel: false } : buttons);
  return form.whenDone(close);
}

export function createFrame<R extends AnyRecord>(record: R, settings: FrameSettings<R>) {
  const view = settings.superListExtendedView(record);
  record.set(view.modelExpand?.() ?? {});
  const content = (form: Form<R>) => html`<h2>New ${record.entity.label}</h2>${view.content(form)}`;
  return editorForm(record, view, settings.superListCollection, { content });
}

/** The form of an instance view. Once the server has agreed, the list takes over what was stored, which may be another record. */
export function editorForm<R extends AnyRecord>(record: R, view: InstanceView<R>, list: ListOf<R>, options: FormOptions<R>) {
  const form: Form<R> = new Form<R>({
    model: record.copy(),
    content: () => view.content(form),
    beforeSubmit: () => view.preSave?.(form.draft, form) ?? true,
    async save() {
      const stored = await (view.save?.(form.draft) ?? form.draft.save()).catch(explainFailure);
      if (!list.get(stored.id)?.take(stored)) list.add(stored.copy());
    },
    ...options,
  });
  view.onOpen?.(form);
  // The list may not show what was changed, or hold a new row out of sight.
  return form.on('trigger:formChange', control => view.onChange?.(control, form)).on('trigger:formSubmit', saidSaved);
}

/** Returns whether the record has gone. One that the server keeps stays in its list. */
export async function removal<R extends AnyRecord>(record: R, view: InstanceView<R>) {
  if ((await view.preDestroy?.(record)) === false) return false;
  await refuseDeletion(record.entity, [record]);
  if (!(await confirmRemoval(record, { loss: view.lossOf?.(record) }))) return false;
  await (view.remove?.(record) ?? destroyWithLogin(record));
  return true;
}
