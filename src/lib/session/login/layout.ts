/*
 * Shows one of the four login areas and builds a screen for that area alone. `showArea` notes the
 * area and renders; `template` falls back to the login when the area is not offered, and `screen`
 * picks the view given in the options or the standard one. The screens work on records handed in
 * from outside, except the reset screen, whose record is made here from the link.
 */
import { html, nothing } from 'lit-html';
import { config, settings } from '../../config';
import { vent, type AnyRecord, type Emitter } from '../../data';
import { alert, View } from '../../views';
import { isRegistrationOffered, logoImage } from '../account';
import { ForgottenPassword } from './forgotten-password';
import { LoginView } from './login-view';
import type { Area, LoginOptions } from './options';
import { RegistrationView } from './registration-view';
import { resetRecordOf, ResetPasswordView } from './reset-password-view';

export interface LayoutOptions {
  modelLogin: AnyRecord;
  modelRegistration: AnyRecord;
  modelForgot: AnyRecord;
  extensionOptions: LoginOptions;
  vent: Emitter;
}

/**
 * All four containers are drawn each time; the ones not shown are hidden and empty.
 */
const containers: [Area, string][] = [
  ['login', 'veska-core-login-extension-login-view'],
  ['register', 'veska-core-login-extension-registration-view'],
  ['forgotten', 'veska-core-login-extension-forgotten-password-view'],
  ['reset', 'veska-core-login-extension-reset-password-view'],
];

/** Four areas, one at a time. What was typed lives in the records, so it is still there on the way back. */
export class ExtensionLayoutView extends View<LayoutOptions> {
  static override className = 'veska-sign-in';

  /**
   * The order of these fields matters: `modelReset` reads this one, and `area` reads `modelReset`.
   */
  private readonly isResetPage = location.pathname.includes('/reset_password');
  /**
   * `slice(1)` drops the question mark. Undefined away from the reset page, and also when the link
   * lacks its hash or email.
   */
  private readonly modelReset = this.isResetPage
    ? resetRecordOf(this.options.modelForgot, location.search.slice(1), this.options.extensionOptions.forgotPasswordValidation)
    : undefined;
  /**
   * A usable reset link goes before `defaultView`.
   */
  private area: Area = this.modelReset ? 'reset' : (this.options.extensionOptions.defaultView ?? 'login');
  private hasLeftFirstArea = false;
  /**
   * Typed loosely because the options may supply another screen, which need not have `show2FA`.
   */
  private loginView?: object;

  /** Stands on the coloured ground above the forms. */
  brand(): unknown {
    return config.isApp && config.logoImage ? logoImage() : (settings.site_name ?? config.title);
  }

  showArea(area: Area) {
    this.area = area;
    this.hasLeftFirstArea = true;
    // Has to come before the search for the heading, which belongs to the new screen.
    this.render();
    // The pressed button has gone, and the focus with it.
    const heading = this.el.querySelector('h1');
    // A heading takes focus from a script only with a tabindex; -1 keeps it out of the tab order.
    heading?.setAttribute('tabindex', '-1');
    heading?.focus();
  }

  show2FA() {
    // Goes first, so that the login view has been built when it is asked for the code field.
    this.showArea('login');
    if (this.loginView instanceof LoginView) this.loginView.show2FA();
  }

  override onShow() {
    this.listenTo(vent, 'trigger:site:settings', this.redraw);
    // The page still shows a form, since `area` has then fallen back to `defaultView` or the
    // login.
    if (this.isResetPage && !this.modelReset) void alert('Invalid URL!');
  }

  override template() {
    // `area` itself is left alone, so the registration form returns if the site offers it again.
    const shown = this.isOffered(this.area) ? this.area : 'login';
    return html`
      <header class="sign-in-brand">${this.brand()}</header>
      <div class="sign-in-sheet">${containers.map(
        ([area, className]) => html`
        <div class=${className} ?hidden=${area !== shown}>${area === shown ? this.screen(area) : nothing}</div>`,
      )}
      </div>`;
  }

  /** The site may end registration while somebody fills in the form. */
  private isOffered(area: Area) {
    if (area === 'register') return isRegistrationOffered();
    return area !== 'reset' || !!this.modelReset;
  }

  private screen(area: Area) {
    // This `vent` is the login channel and hides the imported one inside the method.
    const { modelLogin, modelRegistration, modelForgot, vent } = this.options;
    // Coming back to the form is no reason to log in by itself once more.
    const extensionOptions = { ...this.options.extensionOptions, ...(this.hasLeftFirstArea && { autoLogin: false }) };
    const { loginView, registrationView, forgottenView, resetPasswordView } = extensionOptions;
    const given = (model: AnyRecord) => ({ model, extensionOptions, vent });
    // Functions, so that a screen is not constructed until its area is wanted.
    const screens = {
      login: () => (this.loginView = new (loginView ?? LoginView)(given(modelLogin))),
      register: () => new (registrationView ?? RegistrationView)(given(modelRegistration)),
      forgotten: () => new (forgottenView ?? ForgottenPassword)(given(modelForgot)),
      // Never undefined here, because `isOffered` lets 'reset' through only with a record.
      reset: () => new (resetPasswordView ?? ResetPasswordView)(given(this.modelReset!)),
    };
    return this.place(area, screens[area]);
  }
}
