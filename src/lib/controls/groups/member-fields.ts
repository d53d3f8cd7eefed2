/*
 * Draws the form for a member's record and adds its own rules to that record's checks. The options
 * decide which blocks appear; they and two private flags, for the two-factor warning and the code
 * field, are read anew at each draw, so a change of flag is followed by a render. The rule for a
 * needed phone is shared by the drawing, which marks the field, and by the checks, which report
 * the error. Addresses and extra texts are groups of their own, and the address group is kept so
 * that a surrounding form can submit it first.
 */
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { isOn, type Errors, type Id, type Row } from '../../entity';
import type { FieldSettings } from '../form/field';
import { FieldGroup, type GroupOptions } from './field-group';
import { MemberAddressFields } from './member-address-fields';
import { MemberExtraFields } from './member-extra-fields';

export interface MemberFieldsOptions extends GroupOptions {
  model: AnyRecord;
  /** Side by side, and nothing after the phone. */
  displayHorizontal?: boolean;
  displayActive?: boolean;
  displayTitle?: boolean;
  display2FACheckbox?: boolean;
  displayPhone?: boolean;
  /** Whether or not two-factor login is on. */
  requirePhone?: boolean;
  displayPassword?: boolean;
  displayImage?: boolean;
  emailNotify?: boolean;
  /** Shown unless this is false. */
  displayEmail?: boolean;
  /** The form of address. */
  displayEntityFields?: boolean;
  /** Website and social networks. */
  displayExtraMemberFields?: boolean;
  displayAddress?: boolean;
  selectedAddress?: Id | null;
  /** Screens pass these on from their settings; they change nothing. */
  tooltip?: string;
  displayLabels?: boolean;
  displayLogout?: boolean;
}

const extraFields = ['website', 'facebook', 'google', 'linkedin', 'twitter'];
const shortestPassword = 8;
const twoFactorWarning = 'To enable two-factor authorisation you must be able to recieve text messages.';
const addressEvents = ['trigger:coreMemberAddressSubmit', 'trigger:coreMemberAddressSelect'];
const newPassword = { control: 'Password', autocomplete: 'new-password' } as const;

const codeField: FieldSettings = {
  fieldId: 'UserExtension2FACode',
  fieldType: 'text',
  label: 'Authorisation Code',
  placeholder: 'Authorisation Code',
  notes: 'A code has been sent to the phone number provided. Please enter it here to update your details.',
  maxlength: 255,
  autocomplete: 'on',
};

/** A person's details. It passes on the address group's "trigger:coreMemberAddressSubmit" and "trigger:coreMemberAddressSelect". */
export class MemberFields extends FieldGroup<MemberFieldsOptions> {
  protected readonly suffix = 'MemberId';
  private hasWarning = false;
  private hasCodeField = false;
  private addressFields?: MemberAddressFields;

  constructor(options: MemberFieldsOptions) {
    super(options);
    const { model } = options;
    // Taken out before `checks` is replaced: read inside the new function, it would call itself
    // without end. Both sets of errors are merged, and for the same field the message from here
    // wins.
    const others = model.checks;
    model.checks = values => ({ ...others?.(values), ...errorsOf(values, options) });
    this.listenTo(model, 'sync', this.hideCodeField);
  }

  /**
   * The warning stays until the two-factor box is next written, when `switched` sets it from the
   * box's value.
   */
  display2FAWarning() {
    this.hasWarning = true;
    this.render();
  }

  display2FACodeField() {
    this.hasCodeField = true;
    this.render();
  }

  /** The code was good for one save. */
  private hideCodeField() {
    this.hasCodeField = false;
    this.render();
  }

  /** For the form around it, before it saves. Returns false when an address that is still open breaks a rule. */
  async submitOpenAddress() {
    // True as well when no address group was ever made, so a form without addresses is not held
    // back.
    return (await this.addressFields?.submitOpen()) ?? true;
  }

  override template() {
    const details = this.details();
    if (!this.options.displayHorizontal) return html`<div class="row form-fields veska-member-field">${details}${this.account()}</div>`;
    // The whole two-factor part is one entry and so counts as one column. With title, both names,
    // email and phone the count is 5.
    const columns = details.filter(detail => detail !== nothing).length;
    return html`<div class="side-by-side" style="--across: ${columns}">${details}</div>`;
  }

  private details() {
    const { displayActive, display2FACheckbox, displayPhone, displayEmail = true } = this.options;
    // Either option brings the title, and the names give way to it: 3 + 4 + 5 fill twelve columns,
    // as 6 + 6 do without it.
    const displayTitle = this.options.displayTitle || this.options.displayEntityFields;
    return [
      displayActive && !config.isApp ? this.own('active', {}, '') : nothing,
      displayTitle ? this.own('title', {}, 'small-6 medium-3') : nothing,
      this.own('firstname', {}, displayTitle ? 'medium-4' : 'medium-6'),
      this.own('lastname', {}, displayTitle ? 'medium-5' : 'medium-6'),
      displayEmail ? this.own('email', {}, displayPhone && !display2FACheckbox ? 'medium-6' : '') : nothing,
      display2FACheckbox || this.hasCodeField ? this.twoFactor() : nothing,
      displayPhone ? this.own('phone', { fieldType: 'tel', required: needsPhone(this.model.attributes, this.options) }) : nothing,
    ];
  }

  /**
   * Called only for the checkbox or the code field, so the warning flag alone shows nothing.
   */
  private twoFactor() {
    const warning = html`<p class="warning-message 2FA-warning">${twoFactorWarning}</p>`;
    const box = () => html`<div @written=${this.switched}>${this.field(this.model, 'two_factor_auth_enabled')}</div>`;
    return [
      this.options.display2FACheckbox ? this.block('veska-member-checkbox-2FA', box(), '') : nothing,
      this.hasWarning ? this.block('veska-member-label-2FA-warning', warning, '') : nothing,
      this.hasCodeField ? this.block('veska-member-field-2FA-code', this.field(this.model, 'TWOFACode', codeField)) : nothing,
    ];
  }

  private account() {
    const { model, fieldId, displayPassword, displayImage, emailNotify, displayAddress, displayExtraMemberFields } = this.options;
    const picture = { selectField: config.isBackend }; // Only administrators may search the site's images.
    // A function, so that the group is made only if it is displayed.
    const extra = () => this.place('extra', () => new MemberExtraFields({ model, fieldId, fields: extraFields }));
    return [
      displayExtraMemberFields ? this.block('veska-member-field-extra', extra(), '') : nothing,
      displayPassword ? this.passwordFields() : nothing,
      displayImage ? this.block('veska-member-field-image_id', this.field(this.model, 'image', picture), '') : nothing,
      emailNotify ? this.own('notify', { control: 'CheckBox', label: 'Notify by email' }, '') : nothing,
      displayAddress ? this.block('veska-member-field-address', this.addresses(), '') : nothing,
    ];
  }

  /** The two begin a line of their own. */
  private passwordFields() {
    return this.block(
      '',
      html`<div class="row form-fields">
      ${this.own('password', newPassword)}
      ${this.block('veska-member-field-password-confirm', this.field(this.model, 'confirm_password', newPassword))}
    </div>`,
      '',
    );
  }

  private addresses() {
    const { model: member, fieldId, fieldClass, selectedAddress } = this.options;
    const make = () => {
      // Kept for `submitOpenAddress`, and listened to in the same step, so that no group is handed
      // out without its events being passed on.
      const group = (this.addressFields = new MemberAddressFields({ member, fieldId, fieldClass, selectedAddress }));
      for (const event of addressEvents) this.listenTo(group, event, (address?: AnyRecord) => this.trigger(event, address));
      return group;
    };
    return html`<fieldset><legend>Addresses</legend>${this.place('addresses', make)}</fieldset>`;
  }

  private own(name: string, settings?: FieldSettings, width?: string) {
    return this.block(`veska-member-field-${name}`, this.field(this.model, name, settings), width);
  }

  /**
   * Takes the box's state from the record, not from the event. The redraw also renews the phone's
   * required mark, which hangs on the same value.
   */
  private switched() {
    this.hasWarning = isOn(this.model.get('two_factor_auth_enabled'));
    this.render();
  }
}

/**
 * The box counts only where it is displayed: a record with two-factor login on needs no phone here
 * if `display2FACheckbox` is off and `requirePhone` is not set.
 */
const needsPhone = (values: Row, { requirePhone, display2FACheckbox }: MemberFieldsOptions) =>
  !!requirePhone || (!!display2FACheckbox && isOn(values.two_factor_auth_enabled));

function errorsOf(values: Row, options: MemberFieldsOptions) {
  // Missing values become empty text, so that two untouched fields count as equal.
  const [password, confirmation] = [String(values.password ?? ''), String(values.confirm_password ?? '')];
  const errors: Errors = {};
  if (needsPhone(values, options) && !String(values.phone ?? '').trim()) errors.phone = 'Phone is required';
  if (!options.displayPassword) return errors;
  // An empty password passes, so other details can be saved without a new one; seven characters
  // fail and eight pass.
  if (password && password.length < shortestPassword) errors.password = `Password must be at least ${shortestPassword} characters`;
  // Compared even when the password is empty: a confirmation typed alone is an error.
  if (password !== confirmation) errors.confirm_password = 'Confirm password must be the same as Password';
  return errors;
}
