import { html, nothing } from 'lit-html';
import { Refused, type AnyRecord } from '../../data';
import type { Errors } from '../../entity';
import { busy, giveUp, hideMessage, holdWork, isBeingSaved, settleWork, View, whileSaving } from '../../views';
import { controlsIn, firstRefused, focusRefused, isInSight, settle, type Control } from '../control';
import { fieldIdOf } from '../label';
import type { Edited, FormField, FormFields, FormOptions, FormValues } from './definition';
import { placeErrors } from './errors';
import { controlOf, fieldView } from './field';

const wide = [
  'TextArea',
  'MarkdownArea',
  'PepperBox',
  'ChipsView',
  'ImageCollectionField',
  'DrawingCanvas',
  'MemberFields',
  'PageTileFields',
];

/**
 * Edits a copy of its record, saves it, hands the values over, and then raises "trigger:formSubmit" (record, form).
 * Also raises "trigger:formCancel" (record, form) and "trigger:formChange" (control, form).
 */
export class Form<R extends AnyRecord | undefined = undefined> extends View<FormOptions<R>> {
  static override redrawOn = {};

  /** What is typed belongs to the form until it is saved: lists that show the record must not show it yet. */
  readonly draft = this.options.model?.copy() as R;
  private homeless: readonly string[] = [];

  constructor(options: FormOptions<R>) {
    super(options);
    if (!options.mayBeLost) holdWork(this.el, options.lossQuestion);
  }

  get controls() {
    return controlsIn(this.el);
  }
  control(name: string) {
    return this.controls.find(control => control.name === name);
  }

  get values(): FormValues {
    // A control's inputs may have names of their own, as radio buttons do: only its value counts.
    const inControls = new Set([...this.el.querySelectorAll<HTMLInputElement>('[data-control] [name]')].map(({ name }) => name));
    const plain = [...new FormData(this.el.querySelector('form')!)].filter(([name]) => !inControls.has(name));
    return Object.fromEntries([...plain, ...this.controls.filter(({ name }) => name).map(({ name, value }) => [name, value])]);
  }

  override template() {
    const { formId, formClass = '', fields, content, fieldset, legend } = this.options;
    const body = html`${fields ? this.fields(fields) : nothing}${content?.(this)}`;
    return html`
      <form id=${formId ?? nothing} class="veska-form ${formClass}" novalidate @submit=${this.onSubmit} @written=${this.changed}>
        ${fieldset ? html`<fieldset class="veska-form">${legend ? html`<legend>${legend}</legend>` : nothing}${body}</fieldset>` : body}
        ${this.homelessErrors()}
        ${this.buttons()}
      </form>`;
  }

  /** For `content`: the control of one field of the draft, or of a record that belongs to it. */
  field(name: string, settings: FormField = {}, record: AnyRecord | undefined = this.draft, prefix = this.options.formId) {
    const { readonly } = this.options;
    const fieldId = prefix && fieldIdOf(prefix, name);
    const make = () => settings.view?.(record, prefix) ?? fieldView(record, name, { fieldId, ...settings, ...(readonly && { readonly }) });
    return this.place(`${record?.cid} ${name}`, make);
  }

  /** For `content`: several fields, laid out in columns. */
  fields(fields: FormFields) {
    return html`<div class="row form-fields">${this.columns(fields, this.draft, this.options.formId)}</div>`;
  }

  /** Answers whether the values were taken. A button that stands outside the form gives itself, or its click. */
  async onSubmit(pressed?: Event | Element) {
    if (pressed instanceof Event) pressed.preventDefault();
    if (isBeingSaved(this.el) || this.options.readonly) return false;
    const isByButton = pressed && (!(pressed instanceof SubmitEvent) || pressed.submitter);
    const button = isByButton ? pressed : this.el.querySelector('.veska-submit-button');
    const isTaken = await busy(button, () => whileSaving(this.el, this.submit()));
    if (!isTaken) return false;
    this.trigger('trigger:formSubmit', this.options.model ?? this.values, this);
    return true;
  }

  showErrors(errors: Errors) {
    this.clearErrors();
    this.addErrors(errors);
  }

  clearErrors() {
    for (const control of this.controls) control.showRefusal();
    this.homeless = [];
    this.render();
  }

  /** Leaves standing what the rows of a table have said about themselves. */
  private addErrors(errors: Errors) {
    const placeless = placeErrors(this.controls, this.draft, errors);
    const refused = this.controls.filter(control => control.hasError);
    if (refused.length && !refused.some(isInSight)) this.options.reveal?.(refused[0]!);
    const unseen = refused.flatMap(control => (isInSight(control) ? [] : control.error!));
    this.homeless = [...new Set([...placeless, ...unseen])];
    this.render();
    (firstRefused(this.controls) ?? this.el.querySelector<HTMLElement>('.form-errors'))?.focus();
  }

  private async submit() {
    const { beforeSubmit } = this.options;
    this.clearErrors();
    await settle(this.el);
    if (this.isDestroyed) return false;
    const edited = (this.draft ?? this.values) as Edited<R>;
    if (beforeSubmit && (await beforeSubmit(edited)) !== true) {
      focusRefused(this.el);
      return false;
    }
    const errors = this.draft?.validate();
    if (errors || this.controls.some(control => control.hasError)) {
      hideMessage(); // Of the try before: "has been saved" would stand above what is refused now.
      this.addErrors(errors ?? {});
      return false;
    }
    await this.save(edited);
    return true;
  }

  private async save(edited: Edited<R>) {
    const { model, save } = this.options;
    try {
      if (save !== false) await (save ? save(edited) : this.draft?.save());
    } catch (problem) {
      if (problem instanceof Refused) this.showErrors(problem.errors);
      throw problem;
    }
    settleWork(this.el); // First: who hears of the record's change may ask what is still to be saved.
    if (save === false) model?.set(this.draft!.copy().attributes);
    else model?.take(this.draft!);
  }

  private changed({ detail }: CustomEvent<Control>) {
    this.redraw();
    this.trigger('trigger:formChange', detail, this);
  }

  private cancel() {
    giveUp(this.el, () => this.trigger('trigger:formCancel', this.options.model, this));
  }

  private columns(fields: FormFields, record: AnyRecord | undefined, prefix?: string): unknown[] {
    const listed: [string, FormField?][] = Array.isArray(fields) ? fields.map(name => [name]) : Object.entries(fields);
    return listed.map(([name, settings = {}]) => {
      if (settings.when && !settings.when(record)) return nothing;
      if (settings.fields) return this.columns(settings.fields, partOf(record!, name), prefix && fieldIdOf(prefix, name));
      const control = controlOf(record?.entity.fields[name], settings);
      const el = this.field(name, settings, record, prefix);
      const { width = settings.view || wide.includes(control as string) ? '' : 'medium-6' } = settings;
      return control === 'HiddenField' ? el : html`<div class="columns ${width}">${el}</div>`;
    });
  }

  private homelessErrors() {
    if (!this.homeless.length) return nothing;
    return html`<ul class="form-errors" role="alert" tabindex="-1">${this.homeless.map(message => html`<li>${message}</li>`)}</ul>`;
  }

  private buttons() {
    const { formId, readonly, saveLabel = 'Save', cancelLabel = 'Cancel', actions } = this.options;
    if (!saveLabel && !cancelLabel && !actions) return nothing;
    const idOf = (button: string) => (formId ? formId + button : nothing);
    return html`<div class="form-actions">
      ${saveLabel && !readonly ? html`<button class="button veska-submit-button" id=${idOf('Save')}>${saveLabel}</button>` : nothing}
      ${
        cancelLabel
          ? html`
        <button type="button" class="button quiet veska-cancel-button" id=${idOf('Cancel')}
          @click=${this.cancel}>${cancelLabel}</button>`
          : nothing
      }
      ${actions?.(this)}
    </div>`;
  }
}

export { Form as BaseForm };

/** A new record brings its parts along. One that is stored must have been asked for with them, or it would get second ones. */
function partOf(record: AnyRecord, key: string) {
  if (!record.related(key) && !record.get(key)) record.set({ [`_${key}`]: {} }, { silent: true });
  const part = record.related(key);
  if (!part) throw new Error(`This form edits "${key}" as well: fetch the record with { expand: ['${key}'] }`);
  return part as AnyRecord;
}
