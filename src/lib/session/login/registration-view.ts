/*
 * Draws the registration form and raises "trigger:onRegisterButtonClick" when it is sent. The two
 * names are edited on the member inside the registration, the email and passwords on the
 * registration itself.
 */
import { html } from 'lit-html';
import { memberOf, termsAddress } from '../account';
import { LoginScreen } from './screen';

export class RegistrationView extends LoginScreen {
  readonly formId = 'LoginExtensionRegistration';

  override onShow() {
    this.holdUntilStored();
  }

  /**
   * The component compares and later empties the passwords by the names 'password' and
   * 'confirm_password', so these must stay as they are.
   */
  override template() {
    // An empty name or password label gets the default text as well, because of `||`; the email
    // label is handed on as given.
    const { firstnameLabel, lastnameLabel, emailLabel, passwordLabel, confirmPasswordLabel } = this.settings;
    const member = memberOf(this.record);
    return html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.raises('trigger:onRegisterButtonClick')}>
        ${this.heading('Registration', 'Please register below.')}
        <div class="side-by-side">
          ${this.field('firstname', firstnameLabel || 'First Name', { model: member, autocomplete: 'given-name' })}
          ${this.field('lastname', lastnameLabel || 'Last Name', { model: member, autocomplete: 'family-name' })}
        </div>
        ${this.emailField(emailLabel)}
        ${this.newPasswordField('password', passwordLabel || 'Password')}
        ${this.newPasswordField('confirm_password', confirmPasswordLabel || 'Confirm Password')}
        ${this.termsBox(termsAddress(), 'LoginExtensionRegistrationTCs')}
        <button class="button expand veska-login-extension-submit-register">Register</button>
        <div class="other-ways">${this.quietButton('Cancel', 'veska-cancel-button', 'trigger:onRegisterCancelButtonClick')}</div>
      </form>`;
  }
}
