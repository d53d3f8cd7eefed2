/*
 * Draws the login form: the fields, the button, the other providers on offer and the ways to the
 * other areas. What is pressed leaves as an event on the login channel, and no request is made
 * here. A subclass can override `isReady` and `consent` to ask for something first; while
 * `isReady` is false, the login and provider buttons are disabled and `autoLogin` does not submit.
 */
import facebook from '@tabler/icons/filled/brand-facebook.svg?raw';
import google from '@tabler/icons/filled/brand-google.svg?raw';
import linkedin from '@tabler/icons/filled/brand-linkedin.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { icon } from '../../views';
import { isOffered, versionLine, versionText, type Provider } from '../account';
import { LoginScreen } from './screen';

/**
 * The name becomes part of the event: 'Google' raises "trigger:onLoginWithGoogleButtonClick", so
 * it must match the handler's name in the component, capitals included.
 */
const providers: [Provider, string][] = [
  ['Google', google],
  ['Facebook', facebook],
  ['Linkedin', linkedin],
];

export class LoginView extends LoginScreen {
  readonly formId = 'LoginExtensionLogin';
  private isAskingForCode = false;

  /** A feature's form may ask for something first; until then no way in can be pressed. */
  get isReady() {
    return true;
  }

  /** Stands between the fields and the buttons. */
  consent(): unknown {
    return nothing;
  }

  /**
   * Uncovers the code field and sends nothing; the code goes with the next submit.
   */
  show2FA() {
    this.isAskingForCode = true;
    this.render();
  }

  override onShow() {
    if (versionText()) this.el.dataset.appVersion = versionText();
    // There is no browser event to hand on, hence `undefined`. `isReady` is read once, so a form
    // that becomes ready later waits for a press.
    if (this.settings.autoLogin && this.isReady) void this.submit(undefined, 'trigger:onLoginButtonClick');
  }

  override template() {
    // A `loginTemplate` that returns null or undefined gets the standard form after all.
    const { loginTemplate, customForgottenText = 'Forgotten Password?' } = this.settings;
    return (
      loginTemplate?.(this) ??
      html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.raises('trigger:onLoginButtonClick')}>
        ${this.heading('Login', 'Please enter your details below to login.')}
        ${this.fields()}
        ${this.consent()}
        <button class="button expand veska-login-extension-submit-login ${this.isReady ? '' : 'disabled'}" ?disabled=${!this.isReady}>
          Login
        </button>
        ${providers.map(([provider, sign]) => (isOffered(provider) ? this.providerButton(provider, sign) : nothing))}
        <div class="other-ways">
          ${this.registerButton()}
          ${this.quietButton(customForgottenText, 'veska-login-extension-forgotten-password', 'trigger:onShowForgotten')}
        </div>
        ${versionLine()}
      </form>`
    );
  }

  /**
   * Apart from `template`, so that a `loginTemplate`, which receives the screen, can reuse it.
   */
  fields() {
    // A given label serves as placeholder too. Without one the label stays empty and the
    // placeholder says 'Email' or 'Password'.
    const { loginLabel = '', passwordLabel = '' } = this.settings;
    const password = { fieldType: 'password', autocomplete: 'current-password', placeholder: passwordLabel || 'Password' } as const;
    return html`
      ${config.isSaas ? html`<div class="veska-login-extension-site">${this.siteField()}</div>` : nothing}
      <div class="veska-login-extension-email">${this.emailField(loginLabel, { placeholder: loginLabel || 'Email' })}</div>
      <div class="veska-login-extension-password">${this.field('password', passwordLabel, password)}</div>
      <div class="veska-login-extension-2FACode" ?hidden=${!this.isAskingForCode}>
        ${this.isAskingForCode ? this.field('TWOFACode', 'Authorisation Code', { autocomplete: 'one-time-code' }) : nothing}
      </div>`;
  }

  /**
   * The button has type "button", so a press raises the provider's event and does not submit the
   * form around it.
   */
  private providerButton(provider: Provider, sign: string) {
    return html`
      <button type="button" class="button expand secondary veska-button veska-login-extension-${provider.toLowerCase()}"
        ?disabled=${!this.isReady} @click=${this.raises(`trigger:onLoginWith${provider}ButtonClick`)}>
        ${icon(sign)}Login with ${provider}
      </button>`;
  }
}
