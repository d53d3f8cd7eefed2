import { html, nothing } from 'lit-html';
import { config } from '../../../../lib/config';
import { Form, MemberFields } from '../../../../lib/controls';
import { Refused, type RecordOf } from '../../../../lib/data';
import { validators, type Errors, type Row } from '../../../../lib/entity';
import { logoutUser } from '../../../../lib/session';
import { View } from '../../../../lib/views';

type Member = RecordOf<'Core.Member'>;

export interface UpdateUserOptions {
  model: Member;
  displayEmail?: boolean;
  displayPhone?: boolean;
  displayPassword?: boolean;
  displayAddress?: boolean;
  edit_address?: boolean;
  displayImage?: boolean;
  displayEntityFields?: boolean;
  displayExtraMemberFields?: boolean;
  displayLogout?: boolean;
  /** Whether the address that was handed over last is stored. Until then the form stays unsaved. */
  isAddressSaved?(): Promise<boolean>;
}

/** Raises "trigger:coreMemberSubmit" with the member once it is saved, and passes on the events of the addresses. */
export class CoreUpdateUserForm extends View<UpdateUserOptions> {
  static override redrawOn = {};
  private memberFields?: MemberFields;

  addTFACodeField() {
    this.memberFields?.display2FACodeField();
  }

  override template() {
    return html`
      <h1 class="only-heard">Your details</h1>
      <section class="card stack"><h2>Update Your Details</h2>${this.place('form', () => this.makeForm())}</section>`;
  }

  private makeForm() {
    const hasLogout = config.isApp && this.options.displayLogout;
    const form = new Form({
      model: this.model,
      formId: 'Member',
      fields: { member: { view: draft => this.makeFields(draft) } },
      saveLabel: 'Update Details',
      cancelLabel: false,
      actions: () => (hasLogout ? html`<button type="button" class="button quiet" @click=${() => logoutUser()}>Logout</button>` : nothing),
      beforeSubmit: async () => (await this.memberFields!.submitOpenAddress()) && (await this.options.isAddressSaved?.()) !== false,
      save: draft => this.save(draft),
    });
    return form.on('trigger:formSubmit', member => this.trigger('trigger:coreMemberSubmit', member));
  }

  private makeFields(draft: Member) {
    const { displayAddress, edit_address, displayPhone } = this.options;
    const requirePhone = config.site_2fa_setting === 'enabled';
    const display2FACheckbox = config.site_2fa_setting === 'optional';
    // A phone that is asked for must have a field, and one without a field must not block the form.
    const hasPhone = displayPhone || requirePhone || display2FACheckbox;
    if (hasPhone) draft.checks = values => (values.phone === this.model.get('phone') ? {} : phoneRule(values));
    const fields = (this.memberFields = new MemberFields({
      ...this.options,
      model: draft,
      fieldId: 'Member',
      displayPhone: hasPhone,
      displayAddress: displayAddress || edit_address,
      display2FACheckbox,
      requirePhone,
    }));
    for (const event of ['trigger:coreMemberAddressSubmit', 'trigger:coreMemberAddressSelect']) {
      this.listenTo(fields, event, address => this.trigger(event, address));
    }
    return fields;
  }

  private save(draft: Member) {
    return draft.save({}, { expand: ['image'] }).catch(problem => {
      if (problem instanceof Refused && problem.answer.type?.startsWith('TwoFa')) this.addTFACodeField();
      throw problem;
    });
  }
}

/** For a number that is being changed: a stored one must not block a change of the name. Its pattern knows the numbers of one country alone. */
function phoneRule(values: Row): Errors {
  const isFromAbroad = /^\(?(\+|00)(?! ?61)/.test(String(values.phone ?? ''));
  const phone = !isFromAbroad && validators.phoneNumber(values.phone, { key: 'phone', label: 'Phone', values });
  return phone ? { phone } : {};
}
