import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { authoredMarkup } from '../../views';
import {
  AccountScreen,
  chooseSite,
  isOffered,
  isRegistrationOffered,
  logoImage,
  versionLine,
  versionText,
  type LoginAnswer,
} from '../account';

export interface LoginViewOptions {
  /** Draws the form in place of the screen's own template. */
  loginTemplate?(screen: LoginView): unknown;
  title?: string;
  /** Markup. */
  textBefore?: string;
  textAfter?: string;
  loginLabel?: string;
  passwordLabel?: string;
  /** The links raise their custom events, for a caller with a recovery or a registration of its own. */
  showCustomForgotten?: boolean;
  showCustomRegister?: boolean;
  /** Called by the forgotten-password link in place of an event. */
  customForgotten?(): void;
  /** In place of the server's login. */
  customAuthorisation?(email: string, password: string): Promise<LoginAnswer>;
  /** Offers Facebook although the site's settings do not. */
  facebookAppId?: string;
  onFacebookLoginSuccess?(this: LoginView, answer: LoginAnswer): void;
  autoLogin?: boolean;
}

export class LoginView extends AccountScreen<LoginViewOptions> {
  static override className = 'card account-card';
  readonly formId = 'CoreLoginTile';

  override template() {
    return this.options.loginTemplate?.(this) ?? this.form();
  }

  onLoginButtonClick(event?: Event) {
    return this.submit(event, 'trigger:onLoginButtonClick');
  }

  onForgottenButtonClick(event: Event) {
    const { customForgotten, showCustomForgotten } = this.options;
    if (!customForgotten) return this.submit(event, `trigger:on${showCustomForgotten ? 'Custom' : ''}ForgottenButtonClick`);
    if (config.isApp) event.preventDefault();
    customForgotten();
  }

  protected form() {
    const { title = 'Login', textBefore, showCustomRegister } = this.options;
    return html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.onLoginButtonClick}>
        <h2>${title}</h2>
        ${prose(textBefore)}
        ${this.credentials()}
        ${this.buttons()}
        ${showCustomRegister || (config.isApp && isRegistrationOffered()) ? this.registerLink() : nothing}
      </form>`;
  }

  protected credentials() {
    const { loginLabel, passwordLabel, showCustomForgotten, textAfter } = this.options;
    const usual = config.isApp ? 'veska-core-login-forgotten' : 'veska-core-login-forgotten-password';
    return html`
      ${this.emailField(loginLabel)}
      ${this.field('password', passwordLabel ?? 'Password', { fieldType: 'password', autocomplete: 'current-password' })}
      <a class="form-link ${showCustomForgotten ? 'veska-core-login-custom-forgotten' : usual}" href=${config.isApp ? '#' : '/forgotten'}
        @click=${this.onForgottenButtonClick}>Forgotten Password?</a>
      ${prose(textAfter)}`;
  }

  protected buttons() {
    const provider = (name: string, className: string, event: string) => html`
      <button type="button" class="button secondary ${className}" @click=${(click: Event) => this.submit(click, event)}>
        Sign in with ${name}
      </button>`;
    const hasFacebook = this.options.facebookAppId || isOffered('Facebook');
    return html`
      <button class="button veska-submit-button">Login</button>
      ${isOffered('Linkedin') ? provider('LinkedIn', 'veska-linkedin-button', 'trigger:onLinkedInLogin') : nothing}
      ${hasFacebook ? provider('Facebook', 'veska-facebook-button facebook-login', 'trigger:onFacebookLogin') : nothing}`;
  }

  protected registerLink() {
    const [className, event] = this.options.showCustomRegister
      ? ['veska-core-login-custom-register', 'trigger:onCustomRegisterButtonClick']
      : ['veska-core-login-register', 'trigger:onShowRegister'];
    return html`<button type="button" class="button quiet ${className}" @click=${() => this.trigger(event)}>Create an Account</button>`;
  }
}

/** The phone's own form: with the logo, the site where there are several, and the version. */
export class AppLoginView extends LoginView {
  override onShow() {
    if (versionText()) this.el.dataset.appVersion = versionText();
    if (this.options.autoLogin) void this.onLoginButtonClick();
  }

  /** For a template that offers a demo, or its caller's own registration. */
  onTryItNowButtonClick(event: Event) {
    return this.submit(event, 'trigger:onTryItNowButtonClick');
  }
  onSignupButtonClick(event: Event) {
    return this.submit(event, 'trigger:onCustomRegisterButtonClick');
  }

  protected override raise(name: string, ...details: unknown[]) {
    chooseSite(this.record); // A provider's proof and a reset request go to the typed site too.
    super.raise(name, ...details);
  }

  protected override form() {
    const { textBefore, showCustomRegister } = this.options;
    return html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.onLoginButtonClick}>
        ${logoImage()}
        ${textBefore ? prose(textBefore) : html`<p class="quiet">Please enter your details below to login.</p>`}
        ${this.siteField()}
        ${this.credentials()}
        ${this.buttons()}
        ${showCustomRegister ? this.registerLink() : nothing}
        ${versionLine()}
      </form>`;
  }
}

export const prose = (markup?: string) => (markup ? html`<div class="prose">${authoredMarkup(markup)}</div>` : nothing);
