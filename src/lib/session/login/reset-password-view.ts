/*
 * Turns a reset link into a record and draws the form for the new password. `resetRecordOf` puts
 * the hash and email of the link on a copy of the forgotten-password record and gives it its own
 * checks; the view then edits that record and raises "trigger:onResetPasswordButtonClick".
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { isEmpty, validators, type Errors, type Row, type Rule } from '../../entity';
import { parseQueryString } from '../../text';
import { LoginScreen } from './screen';

/**
 * Order counts, as `complaints` keeps the first message: an empty password is called required, not
 * too short. A rule that passes gives a falsy value. Eleven characters fail the last rule, twelve
 * pass it.
 */
const newPassword: Rule[] = [
  value => isEmpty(value) && 'Password is required',
  validators.passwords,
  value => String(value).length < 12 && 'Your password must be at least 12 characters.',
];

/** The record that brings a new password back; nothing when the link lacks a part. */
export function resetRecordOf(forgotten: AnyRecord, query: string, rules: readonly Rule[] = newPassword) {
  const { hash, email } = parseQueryString(query);
  if (!hash || !email) return;
  // Set on a copy, so that asking for a new link starts from a record without this hash.
  const record = forgotten.copy().set({ hash, email, confirm_reset: true, reset: undefined, password: null });
  record.checks = values => complaints(values, rules);
  return record;
}

export class ResetPasswordView extends LoginScreen {
  readonly formId = 'LoginExtensionResetPassword';

  override template() {
    // Also goes into a hidden field marked as username, by which a password manager can tell whose
    // password this is.
    const email = String(this.record.get('email'));
    return html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.raises('trigger:onResetPasswordButtonClick')}>
        ${this.heading('Reset Password', `Choose a new password for ${email}, with at least 12 characters.`)}
        <input type="hidden" id="LoginExtensionRegistrationHash" name="hash" value=${String(this.record.get('hash'))}>
        <input type="hidden" id="LoginExtensionResetPasswordEmail" name="email" value=${email} autocomplete="username">
        ${this.newPasswordField('password', 'Password')}
        ${this.newPasswordField('confirm_password', 'Confirm Password')}
        <button class="button expand veska-login-extension-submit-reset">Save Password</button>
        <div class="other-ways">
          ${this.quietButton('Cancel', 'veska-cancel-button', 'trigger:onCancelResetPasswordButtonClick')}
          ${this.quietButton('Ask for a new link', 'veska-login-extension-forgotten-password', 'trigger:onShowForgotten')}
        </div>
      </form>`;
  }
}

/**
 * At most one message for each field, and an empty object when all is well. With both fields empty
 * and the standard rules, it gives 'Password is required' and 'Confirm password is required'. The
 * second password is checked here just for being filled in.
 */
function complaints(values: Row, rules: readonly Rule[]): Errors {
  const password = rules.map(rule => rule(values.password, { key: 'password', label: 'Password', values })).find(Boolean);
  return { ...(password && { password }), ...(isEmpty(values.confirm_password) && { confirm_password: 'Confirm password is required' }) };
}
