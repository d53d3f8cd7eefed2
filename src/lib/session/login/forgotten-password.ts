/*
 * Draws the form that asks for an email address and raises "trigger:onForgottenButtonClick" when
 * it is sent. The instruction and the extra buttons are methods of their own, so a subclass can
 * change them and keep the rest of the template.
 */
import { html, nothing } from 'lit-html';
import { authoredMarkup } from '../../views';
import { LoginScreen } from './screen';

export class ForgottenPassword extends LoginScreen {
  readonly formId = 'LoginExtensionForgotten';

  instruction(): unknown {
    return 'Please enter your email to reset your password.';
  }

  /** Stand after "Send". */
  moreButtons(): unknown {
    return nothing;
  }

  override template() {
    // Goes in as markup through `authoredMarkup`, whereas the instruction is a string that
    // lit-html escapes. Without it the wrapper is left out too.
    const { textBefore } = this.settings;
    return html`
      ${textBefore ? html`<div class="prose">${authoredMarkup(textBefore)}</div>` : nothing}
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.raises('trigger:onForgottenButtonClick')}>
        ${this.heading('Forgotten Password', this.instruction())}
        <div class="veska-login-extension-email">${this.emailField()}</div>
        <button class="button expand veska-login-extension-submit-forgotten">Send</button>
        ${this.moreButtons()}
        <div class="other-ways">
          ${this.quietButton('Login', 'veska-login-extension-login', 'trigger:onCancelForgottenButtonClick')}
          ${this.registerButton()}
        </div>
      </form>`;
  }
}
