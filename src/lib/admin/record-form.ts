/*
 * Builds the generated form for one record from the entity's layout, the usual field settings and
 * what the extension adds to them. The form works on a draft: on submit the extension may check it
 * first, then the event is raised and the administration saves it. Only after the form reports its
 * submit does the administration carry on from there. Cancelling raises its own event and leads
 * back to the list.
 */
import { html, nothing } from 'lit-html';
import { Form, type FormField } from '../controls';
import type { AnyRecord } from '../data';
import { busy, hideMessage, settleWork, View } from '../views';
import type { Administration } from './administration';
import type { FormKind } from './extension';
import { demandedKeysOf, formFieldsOf } from './form-fields';
import { sectionsOf } from './form-layout';
import { heading } from './heading';
import { hiddenFields } from './hidden-fields';
import { References } from './references';

export interface RecordFormOptions {
  admin: Administration;
  model: AnyRecord;
  kind: FormKind;
  /** The prefix of its fields' ids. */
  layoutId: string;
  /**
   * Stands as the heading above the form.
   */
  label: string;
}

/** The create, promote and edit form of every entity. */
export class RecordForm extends View<RecordFormOptions> {
  static override className = 'admin-screen';
  static override redrawOn = {};

  private readonly references = new References({});

  override template() {
    const { admin, label } = this.options;
    return html`
      ${heading(admin, label)}
      ${this.place('references', () => this.references)}
      ${this.place('form', () => this.form())}`;
  }

  private form() {
    const { admin, model, kind, layoutId } = this.options;
    const sections = this.sections();
    // Only an edit form whose settings have `editCancel` at exactly false goes without Cancel;
    // leaving the setting out keeps the button.
    const form = new Form({
      model,
      formId: layoutId,
      formClass: 'card',
      saveLabel: admin.texts.save,
      cancelLabel: kind === 'edit' && admin.settings.editCancel === false ? false : 'Cancel',
      // A section without a legend is drawn without a fieldset, its fields standing directly in
      // the form.
      content: own => [
        hiddenFields(layoutId, model),
        sections.map(({ legend, fields }) =>
          legend ? html`<fieldset class="veska-form"><legend>${legend}</legend>${own.fields(fields)}</fieldset>` : own.fields(fields),
        ),
      ],
      async beforeSubmit(draft) {
        hideMessage(); // It may still say that the save before this one went well.
        await admin.extension.beforeCheck?.(draft, model);
        return true;
      },
      actions: () => this.deleteButton(),
      // The event comes before the save, so its listeners get the draft while nothing has been
      // sent yet.
      save: draft => this.announce('Submit', draft).save(draft, kind),
    });
    this.listenTo(form, 'trigger:formSubmit', () => admin.afterSave(model, kind));
    // Once the record is deleted there is nothing left that the entries could be saved to.
    this.listenTo(model, 'destroy', () => settleWork(this.el));
    this.listenTo(form, 'trigger:formCancel', () => this.announce('Cancel', model).showList());
    return form;
  }

  private sections() {
    const { admin, model, kind } = this.options;
    // Settings of the extension, by field key. Keys that the layout does not name have no effect,
    // as only the layout's fields are gone through.
    const own = admin.extension.fields?.(model, kind) ?? {};
    const demanded = demandedKeysOf(model);
    return sectionsOf(admin.entity, kind).map(({ legend, keys }) => {
      // Later spreads win: the usual settings, then `required` for demanded keys, then the
      // extension's own. An extension that gives `required: false` therefore overrides the demand.
      const usual = Object.entries(formFieldsOf(admin.entity, keys, { kind, recordId: model.id, references: this.references }));
      return {
        legend,
        fields: Object.fromEntries(
          usual.map(([key, settings]): [string, FormField] => [
            key,
            { ...settings, ...(demanded.includes(key) && { required: true }), ...own[key] },
          ]),
        ),
      };
    });
  }

  /** Where there is no list to delete from, this form offers it: a save leads nowhere else. */
  private deleteButton() {
    const { admin, model } = this.options;
    if (admin.hasList || model.isNew() || !admin.offers('delete')) return nothing;
    return html`<button type="button" class="button quiet danger end veska-delete-button"
      @click=${(event: Event) => busy(event.currentTarget as Element, () => admin.askToDelete(model))}>Delete</button>`;
  }

  /**
   * Submit hands over the draft and Cancel the model itself. Returning the administration lets the
   * caller go on with `save` or `showList` in the same expression.
   */
  private announce(button: 'Submit' | 'Cancel', record: AnyRecord) {
    const { admin, kind } = this.options;
    this.trigger(admin.events.ofForm(kind, button), record);
    return admin;
  }
}
