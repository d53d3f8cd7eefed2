import { html, nothing } from 'lit-html';
import { controlsIn } from '../../controls';
import { vent, type AnyRecord } from '../../data';
import { View } from '../../views';
import { isRegistrationOffered } from '../account';
import { LoginView, type LoginViewOptions } from './login-views';
import { RegistrationView } from './registration-view';

type Options = LoginViewOptions & { modelLogin: AnyRecord; modelRegistration: AnyRecord };

/** Login and, where the site offers it, registration side by side. It passes on all that the two say. */
export class UserLoginRegistrationLayout extends View<Options> {
  static override className = 'login-and-registration';

  readonly loginView = new LoginView({ ...this.loginOptions(), model: this.options.modelLogin });
  private readonly registrationView = new RegistrationView({ model: this.options.modelRegistration });

  constructor(options: Options) {
    super(options);
    for (const screen of [this.loginView, this.registrationView]) this.listenTo(screen, 'all', this.trigger);
    this.listenTo(vent, 'trigger:site:settings', this.redraw);
    this.on('trigger:onShowRegister', () => controlsIn(this.registrationView.el)[0]?.focus());
  }

  override template() {
    const registration = isRegistrationOffered() ? this.place('registration', () => this.registrationView) : nothing;
    return html`${this.place('login', () => this.loginView)}${registration}`;
  }

  protected loginOptions(): LoginViewOptions {
    return { ...this.options, showCustomForgotten: false, showCustomRegister: false };
  }
}

export class AppUserLoginRegistrationLayout extends UserLoginRegistrationLayout {
  protected override loginOptions() {
    return { ...this.options, loginTemplate: undefined };
  }
}
