/*
 * Ties the events of the login channel to the account calls and to the layout that draws the
 * forms. The constructor subscribes the handlers, but `startExtension` must run before one of them
 * is raised, since it sets the options, records and layout they read. A login goes through
 * `beginLogin` and `attempt` and ends in `handleAuthSuccess` or `handleAuthFailure`. A failure may
 * open the terms or the second factor, and both send the same `userLogin` record again.
 * Registration, recovery and a new password lead back to the login area by raising
 * "trigger:onShowLogin".
 */
import { device } from '../../../platform/device';
import { config, settings } from '../../config';
import { Emitter, recordOf, Refused, vent, type AnyRecord } from '../../data';
import { getLogger } from '../../log';
import { busy, hideMessage, loadDialog, showMessage, withSpinner } from '../../views';
import * as account from '../account';
import { session } from '../session';
import { ExtensionLayoutView } from './layout';
import type { Area, LoginOptions } from './options';

/**
 * Events that do nothing but change the area. The constructor subscribes each with "trigger:" in
 * front, so "trigger:onRegisterCancelButtonClick" shows 'login'.
 */
const areaEvents: { [event: string]: Area } = {
  onShowLogin: 'login',
  onShowRegister: 'register',
  onShowForgotten: 'forgotten',
  onShowResetPassword: 'reset',
  onRegisterCancelButtonClick: 'login',
  onCancelForgottenButtonClick: 'login',
  onCancelResetPasswordButtonClick: 'login',
};

/** What stands behind the login screens. Besides their events, `vent` carries "trigger:onPasswordReset" with the record. */
export class LoginComponent {
  /**
   * The channel of this component alone; the imported `vent` is another one, used below for the
   * app's routes.
   */
  readonly vent = new Emitter();
  extensionOptions!: LoginOptions;
  /**
   * Stays the same object between attempts: `beginLogin` empties and refills it, so the form, the
   * terms dialog and the second factor all hold the present login.
   */
  userLogin!: AnyRecord;
  /** The registration. */
  user!: AnyRecord;
  forgotUser!: AnyRecord;
  private layout!: ExtensionLayoutView;
  /** Who was asked to check the present login; its later steps go to the same address. */
  private provider = 'local';

  constructor() {
    account.answerEvents(this.vent, {
      onLoginButtonClick: record => this.onLoginButtonClick(record),
      onLoginWithGoogleButtonClick: () => this.loginWith('Google'),
      onLoginWithFacebookButtonClick: () => this.loginWith('Facebook'),
      onLoginWithLinkedinButtonClick: () => this.loginWith('Linkedin'),
      onRegisterButtonClick: () => this.onRegisterButtonClick(),
      onForgottenButtonClick: () => this.onForgottenButtonClick(),
      onResetPasswordButtonClick: record => this.onResetPasswordButtonClick(record),
      onPrivacyPolicyClick: () => openDocument(account.documentAddress(settings.site_privacy_policy)),
      onTermsAndConditionsClick: () => openDocument(account.termsAddress()),
    });
    // A record raised with the event is the form being left, from which `showArea` takes the
    // email.
    for (const [event, area] of Object.entries(areaEvents)) this.vent.on(`trigger:${event}`, record => this.showArea(area, record));
  }

  startExtension(options: LoginOptions) {
    const { site, email, password, modelLogin, modelForgot, extensionLayoutView: Layout = ExtensionLayoutView } = options;
    this.extensionOptions = options;
    this.userLogin = modelLogin ?? recordOf('Core.UserLogin');
    this.userLogin.set({ site, email, password });
    this.user = account.newRegistration();
    this.forgotUser = modelForgot ?? account.newForgottenPassword();
    const records = { modelLogin: this.userLogin, modelRegistration: this.user, modelForgot: this.forgotUser };
    this.layout = new Layout({ ...records, extensionOptions: options, vent: this.vent });
    // Shown last: with `autoLogin` the login view submits as soon as it is shown, and the handler
    // then needs the options and the records set above.
    options.region.show(this.layout);
    return this;
  }

  /**
   * Takes the record that came with the event, a fresh registration or a demo login; without one,
   * `userLogin` itself.
   */
  async onLoginButtonClick(given?: AnyRecord) {
    const log = getLogger('VESKA.Login');
    log.trace('Login Module onLoginButtonClick begin');
    const { authenticationProvider = 'local', suppressBannerWarning } = this.extensionOptions;
    const login = this.beginLogin(authenticationProvider, given);
    // A truthy answer from `validate()` means complaints, so the request goes out on a falsy one.
    if (!login.validate()) await this.attempt(() => account.signInWithCredentials(login, authenticationProvider));
    else if (!suppressBannerWarning) showMessage('error', 'Please check your form');
    log.trace('Login Module onLoginButtonClick end');
  }

  /**
   * The checks run in turn and the first that fails ends the method before a request. After that
   * the answer of `register` decides: 'login' signs in with the new credentials, a falsy one
   * leaves the form as typed, and another value just returns to the login area.
   */
  async onRegisterButtonClick() {
    const { user } = this;
    account.fillMember(user);
    if (user.validate()) return showMessage('alert', 'Please check your form!');
    if (!account.passwordsMatch(user, 'confirm_password') || !account.hasAgreed(user)) return;
    const next = await account.register(user, account.fieldTexts);
    // Must come before the passwords are emptied below, because `beginLogin` copies them out of
    // `user`.
    if (next === 'login') await this.onLoginButtonClick(user);
    if (!next) return;
    // Also after a login that asks for more: a second press on "Register" could only be refused.
    user.set({ password: null, confirm_password: null });
    this.vent.trigger('trigger:onShowLogin');
  }

  /**
   * The record goes along with the event, so the address typed here appears in the login form. If
   * `sendRecovery` answers falsy, the area stays.
   */
  async onForgottenButtonClick() {
    if (await account.sendRecovery(this.forgotUser)) this.vent.trigger('trigger:onShowLogin', this.forgotUser);
  }

  async onResetPasswordButtonClick(record: AnyRecord) {
    if (!(await account.sendRecovery(record))) return;
    const { resetRedirect } = this.extensionOptions;
    // Done after the request, which needs these values. The email stays, for the login form.
    record.set({ password: null, confirm_password: null, hash: null });
    this.userLogin.set({ email: record.get('email') });
    // In the app this is a route event; in a browser it loads a page, so 'welcome' leads to
    // "/welcome".
    if (resetRedirect && config.isApp) vent.trigger('trigger:menu:gotoRoute', resetRedirect);
    else if (resetRedirect) location.assign(`/${resetRedirect}`);
    this.vent.trigger('trigger:onShowLogin').trigger('trigger:onPasswordReset', record);
  }

  async onTryItNowButtonClick() {
    const login = await account.allocateDemoSite();
    if (login) await this.onLoginButtonClick(login);
  }

  checkUserGroups() {
    return account.checkUserGroups(this.extensionOptions);
  }

  onUserLoggedIn() {
    account.admitUser(this.extensionOptions, this.vent);
  }

  /**
   * Reached from `attempt` and from the second factor, so whatever must follow a login belongs
   * here.
   */
  async handleAuthSuccess(answer: account.LoginAnswer) {
    await withSpinner(account.finishLogin(this.userLogin, answer, this.extensionOptions.redirect));
  }

  /**
   * An abandoned sign-in says nothing, and a missing second factor or unaccepted terms continue
   * the login instead of failing it. The rest is marked on the form, reported, or both.
   */
  handleAuthFailure(problem: unknown) {
    if (problem instanceof account.SignInAbandoned) return;
    const { type, data } = account.answerOf(problem);
    if (type === 'TwoFaRequiredException') return this.show2faProviders();
    if (type === 'EulaNotAcceptedException') return this.showEulaAcceptance(data?.eula);
    // For wrong credentials the field errors are set aside, so that the failure is reported as a
    // whole. Otherwise an error of `email` just marks its field, while an error of `site` alone is
    // marked and reported too.
    const errors = problem instanceof Refused && type !== 'AuthInvalidCredentialsException' ? problem.errors : {};
    if (Object.keys(errors).length) this.userLogin.refuse(errors);
    // An error of a field that the form does not show would be said nowhere.
    if (!errors.email && !errors.password) account.reportLoginFailure(problem);
  }

  async showEulaAcceptance(eula: string) {
    const { dialog } = await loadDialog();
    const view = new account.EulaView({ eula });
    const opened = dialog({ title: 'EULA', view, buttons: false, fullscreen: config.isApp });
    view.on('trigger:accept trigger:decline', () => opened.close());
    // Sends the whole login again to the provider that `beginLogin` noted. It runs through
    // `attempt`, so a second factor may still be asked for afterwards.
    view.on('trigger:accept', () =>
      busy(this.layout.el.querySelector('button'), () =>
        this.attempt(() => account.sendLogin(this.userLogin.set({ accepted_eula: 1 }), this.provider)),
      ),
    );
  }

  async show2faProviders() {
    const { askForSecondFactor } = await import('./two-factor');
    askForSecondFactor(this.userLogin, {
      // Not wrapped in `attempt`: the promise goes to `askForSecondFactor`, which is given the two
      // callbacks below as ways back.
      send: factor => account.sendLogin(this.userLogin, this.provider, factor),
      succeed: answer => this.handleAuthSuccess(answer),
      askForTerms: eula => this.showEulaAcceptance(eula),
    });
  }

  /**
   * Skips `validate()`, unlike the login button: with another provider, email and password may
   * well be empty.
   */
  private loginWith(provider: account.Provider) {
    const login = this.beginLogin(provider);
    return this.attempt(() => account.signInWith(provider, login));
  }

  /** An attempt starts with the credentials alone: what an earlier one agreed to or proved may have been somebody else's. */
  private beginLogin(provider: string, given = this.userLogin) {
    hideMessage();
    // Kept for the later steps in lower case, so 'Google' becomes 'google'.
    this.provider = provider.toLowerCase();
    // The first filled site wins: that of the given record, the one already in `userLogin`, the
    // session's, or null.
    const site = given.get('site') || this.userLogin.get('site') || session.site || null;
    const credentials = { site, email: given.get('email'), password: given.get('password'), TWOFACode: given.get('TWOFACode') };
    // `given` may be `userLogin` itself, so its values have to be read before this clears it.
    this.userLogin.clear({ silent: true }).set(credentials);
    account.chooseSite(this.userLogin);
    return this.userLogin;
  }

  /**
   * Both handlers stand in one `then`, so an error inside `handleAuthSuccess` is not taken for a
   * refused login; it rejects the returned promise.
   */
  private attempt(signIn: () => Promise<account.LoginAnswer>) {
    return signIn()
      .then(account.accountIn)
      .then(
        answer => this.handleAuthSuccess(answer),
        problem => this.handleAuthFailure(problem),
      );
  }

  /** Nobody types their address twice: it goes along from the form that is left. */
  private showArea(area: Area, left: AnyRecord = this.userLogin) {
    if (this.userLogin.get('site')) account.chooseSite(this.userLogin); // Also for a registration, and for a new password.
    const email = left.get('email');
    // An empty address is not carried over, so it cannot wipe one typed earlier.
    if (email) for (const record of [this.userLogin, this.forgotUser]) record.set({ email });
    // The event may come after a request, when the layout has already been taken away.
    if (!this.layout.isDestroyed) this.layout.showArea(area);
  }
}

/**
 * Does nothing when the site has no such document.
 */
const openDocument = (address?: string) => address && device.openWindow(address);
