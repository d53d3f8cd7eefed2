import { html } from 'lit-html';
import { AccountScreen } from '../account';
import { prose } from './login-views';

export interface ForgottenOptions {
  textBefore?: string;
  /** Draws the screen in place of its own template. */
  forgottenTemplate?(screen: UserLoginForgottenPasswordLayout): unknown;
}

export class UserLoginForgottenPasswordLayout extends AccountScreen<ForgottenOptions> {
  static override className = 'card account-card';
  readonly formId = 'CoreForgottenTile';

  override template() {
    return (
      this.options.forgottenTemplate?.(this) ??
      html`
      ${prose(this.options.textBefore)}
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.send}>
        <header><h2>Forgotten Password</h2><p class="quiet">Please enter your email to reset your password.</p></header>
        ${this.emailField('Email', { autoFocus: true })}
        <button class="button veska-submit-button">Send email</button>
        <button type="button" class="button secondary veska-cancel-button" @click=${this.cancel}>Cancel</button>
      </form>`
    );
  }

  send(event: Event) {
    return this.submit(event, 'trigger:onSendButtonClick');
  }

  cancel() {
    this.trigger('trigger:onCancelButtonClick');
  }
}
