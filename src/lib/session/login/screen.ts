import { html, nothing } from 'lit-html';
import { AccountScreen, isRegistrationOffered } from '../account';
import type { ScreenOptions } from './options';

/** One area of the login. What is pressed is said on the login channel. */
export abstract class LoginScreen extends AccountScreen<ScreenOptions> {
  get settings() {
    return this.options.extensionOptions;
  }

  /** For templates: a handler that raises the event, such as "trigger:onPrivacyPolicyClick". */
  raises(name: string) {
    return (event: Event) => this.submit(event, name);
  }

  heading(title: string, text: unknown) {
    return html`<header><h1>${title}</h1><p class="quiet">${text}</p></header>`;
  }

  quietButton(text: string, className: string, name: string) {
    return html`<button type="button" class="button quiet veska-button ${className}" @click=${this.raises(name)}>${text}</button>`;
  }

  registerButton() {
    return isRegistrationOffered() ? this.quietButton('Register', 'veska-login-extension-register', 'trigger:onShowRegister') : nothing;
  }

  protected override raise(name: string, ...details: unknown[]) {
    this.options.vent.trigger(name, ...details);
  }
}
