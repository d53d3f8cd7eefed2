import type { AnyRecord, Emitter } from '../../data';
import type { Rule } from '../../entity';
import type { AnyView } from '../../views';
import type { GroupOptions } from '../account';
import type { ExtensionLayoutView, LayoutOptions } from './layout';
import type { LoginView } from './login-view';

export type Area = 'login' | 'register' | 'forgotten' | 'reset';

/** `vent` is the login channel, on which the screens say what was pressed. */
export interface ScreenOptions {
  model: AnyRecord;
  extensionOptions: LoginOptions;
  vent: Emitter;
}
type Screen = new (options: ScreenOptions) => AnyView;

export interface LoginOptions extends GroupOptions {
  /** Submits the login form as soon as it is shown. */
  autoLogin?: boolean;
  site?: string;
  email?: string;
  password?: string;
  /** Checks the credentials; "local" unless given. */
  authenticationProvider?: string;
  /** An incomplete login form marks its fields, and says no more. */
  suppressBannerWarning?: boolean;
  /** The slug of the page that follows a new password. */
  resetRedirect?: string;
  /** In place of the rules for a new password. */
  forgotPasswordValidation?: readonly Rule[];

  /** A feature's own records, which go to its own addresses. */
  modelLogin?: AnyRecord;
  modelForgot?: AnyRecord;

  defaultView?: 'login' | 'register' | 'forgotten';
  extensionLayoutView?: new (options: LayoutOptions) => ExtensionLayoutView;
  loginView?: Screen;
  registrationView?: Screen;
  forgottenView?: Screen;
  resetPasswordView?: Screen;
  /** Draws the login form in place of the screen's own template. */
  loginTemplate?(screen: LoginView): unknown;

  loginLabel?: string;
  passwordLabel?: string;
  firstnameLabel?: string;
  lastnameLabel?: string;
  emailLabel?: string;
  confirmPasswordLabel?: string;
  customForgottenText?: string;
  /** Markup above the forgotten-password form. */
  textBefore?: string;
}
