import { config } from '../../config';
import { Emitter, recordOf, Refused, vent, type AnyRecord } from '../../data';
import { getLogger } from '../../log';
import { busy, hideMessage, LightboxRegion, reportFailure, showMessage, type AnyView } from '../../views';
import * as account from '../account';
import { isSignedIn, resetDomain } from '../session';
import { UserLoginForgottenPasswordLayout, type ForgottenOptions } from './forgotten-password';
import { AppUserLoginRegistrationLayout, UserLoginRegistrationLayout } from './layouts';
import { AppLoginView, type LoginView, type LoginViewOptions } from './login-views';

export type UserLoginOptions = account.GroupOptions & LoginViewOptions & ForgottenOptions;
type SignIn = () => Promise<account.LoginAnswer | undefined>;

/** Raises "trigger:onCustomRegisterButtonClick" itself. What it finds about a person's groups is said on `vent`. */
export class UserLoginApplication extends Emitter {
  readonly vent = new Emitter();
  viewOptions!: UserLoginOptions;
  loginView!: LoginView;

  get region() {
    return this.viewOptions.region;
  }

  /** Makes the screens. For somebody who is logged in already, a caller asks `onUserLoggedIn` next. */
  createView(options: UserLoginOptions) {
    this.viewOptions = options;
    const screens = this.makeScreens();
    account.answerEvents(screens, {
      onLoginButtonClick: login => this.onLoginButtonClick(login),
      onForgottenButtonClick: login => this.onForgottenButtonClick(login),
      onFacebookLogin: login => this.onFacebookLogin(login),
      onLinkedInLogin: login => this.onLinkedInLogin(login),
      onTryItNowButtonClick: () => this.onTryItNowButtonClick(),
      onRegisterButtonClick: user => this.onRegisterButtonClick(user),
      onCustomRegisterButtonClick: () => this.onCustomRegisterButtonClick(),
      onRegisterCancelButtonClick: () => vent.trigger('trigger:app:back'),
    });
    this.region.show(screens);
    return this;
  }

  async onLoginButtonClick(login: AnyRecord) {
    getLogger('VESKA.UserLogin').trace('onLoginButtonClick');
    if (login.validate()) return showMessage('error', 'Please check your form');
    account.chooseSite(login, { isSubdomain: false });
    await this.beginAttempt(login, () => this.signIn(login));
  }

  async onFacebookLogin(login: AnyRecord) {
    const { facebookAppId, onFacebookLoginSuccess } = this.loginView.options;
    await this.beginAttempt(
      login,
      async () => {
        const answer = await account.signInWith('Facebook', login, facebookAppId);
        onFacebookLoginSuccess?.call(this.loginView, answer);
        return answer;
      },
      () => account.sendLogin(login, 'facebook'),
    );
  }

  async onLinkedInLogin(login: AnyRecord) {
    await this.beginAttempt(
      login,
      () => account.signInWithLinkedin(login),
      () => account.sendLogin(login, 'linkedin'),
    );
  }

  async onRegisterButtonClick(user: AnyRecord) {
    account.fillMember(user);
    if (user.validate()) return showMessage('error', 'Please check your form');
    if (!account.passwordsMatch(user, 'confirmPassword') || !account.hasAgreed(user)) return;
    const next = await account.register(user);
    if (!next) return;
    // Before a login that may ask for more: a second press on "Register" could only be refused.
    const login = this.showLogin(user);
    if (next !== 'login') return;
    login.set({ password: user.get('password') });
    await busy(this.loginView.el.querySelector('.veska-submit-button'), () => this.onLoginButtonClick(login));
  }

  onCustomRegisterButtonClick() {
    this.trigger('trigger:onCustomRegisterButtonClick');
  }

  onCustomForgottenButtonClick(login: AnyRecord) {
    this.loginView.trigger('trigger:onCustomForgottenButtonClick', login);
  }

  onForgottenButtonClick(login: AnyRecord) {
    const { forgottenTemplate } = this.viewOptions;
    const view = new UserLoginForgottenPasswordLayout({ model: account.newForgottenPassword(login.get('email')), forgottenTemplate });
    account.answerEvents(view, {
      onSendButtonClick: record => this.onSendButtonClick(record),
      onCancelButtonClick: () => this.onCancelForgottenButtonClick(view.record),
      onLoginButtonClick: () => this.onCancelForgottenButtonClick(view.record),
    });
    this.region.show(view);
  }

  onCancelForgottenButtonClick(forgotten?: AnyRecord) {
    this.showLogin(forgotten);
  }

  async onSendButtonClick(record: AnyRecord) {
    if (await account.sendRecovery(record)) this.showLogin(record);
  }

  async onTryItNowButtonClick() {
    const login = await account.allocateDemoSite();
    if (login) await this.onLoginButtonClick(login);
  }

  checkUserGroups() {
    return account.checkUserGroups(this.viewOptions);
  }

  onUserLoggedIn() {
    account.admitUser(this.viewOptions, this.vent);
  }

  onGroupRegisterButtonClick(record: AnyRecord) {
    return account.registerForGroups(record);
  }

  /** Brings back the first screens. The address that was typed goes along. */
  private showLogin(left?: AnyRecord): AnyRecord {
    this.createView(this.viewOptions);
    const { record } = this.loginView;
    return left ? record.set({ email: left.get('email') }) : record;
  }

  private makeScreens(): AnyView {
    const { model: _ofGroups, ...options } = this.viewOptions;
    const modelLogin = recordOf('Core.UserLogin');
    // Only this form asks for the site, and until one is chosen there is none to register with.
    if (config.isApp && config.isSaas) return (this.loginView = new AppLoginView({ ...options, model: modelLogin }));
    const Layout = config.isApp ? AppUserLoginRegistrationLayout : UserLoginRegistrationLayout;
    const layout = new Layout({ ...options, modelLogin, modelRegistration: account.newRegistration() });
    this.loginView = layout.loginView;
    return layout;
  }

  private async signIn(login: AnyRecord) {
    const { customAuthorisation } = this.loginView.options;
    if (customAuthorisation) {
      if (config.isApp && isSignedIn()) await account.signOutFirst();
      const answer = await customAuthorisation(login.text('email'), login.text('password'));
      if (!answer?.id) throw new Error("No 'id' returned in login response.");
      return answer;
    }
    if (config.isApp)
      await account.signOutFirst().catch(() => {
        throw new Refused(404, { message: 'The site entered does not exist' });
      });
    return account.sendLogin(login);
  }

  /** What was agreed to before may have been somebody else's. */
  private beginAttempt(login: AnyRecord, ...steps: [signIn: SignIn, again?: SignIn]) {
    return this.attempt(login.set({ accepted_eula: undefined }), ...steps);
  }

  /** `again` repeats it once the terms are accepted. */
  private async attempt(login: AnyRecord, signIn: SignIn, again = signIn) {
    hideMessage();
    const answer = await signIn().catch(problem => this.fail(login, problem, again));
    if (!answer?.id) return; // Hosts count on hearing nothing then.
    await this.finish(login, answer);
  }

  private async finish(login: AnyRecord, answer: account.LoginAnswer) {
    await account.finishLogin(login, answer, this.viewOptions.redirect);
    if (config.isApp && isSignedIn()) this.onUserLoggedIn(); // On the web the browser is leaving.
  }

  /** Each step sends the login again, with the code or with what was agreed to. */
  private async askForSecondFactor(login: AnyRecord) {
    const { askForSecondFactor } = await import('../login/two-factor');
    const send = (...steps: string[]) => account.sendLogin(login, 'local', ...steps);
    askForSecondFactor(login, {
      send,
      succeed: answer => this.finish(login, answer),
      askForTerms: eula => askForTerms(eula, () => this.attempt(login.set({ accepted_eula: 1 }), send)),
    });
  }

  private fail(login: AnyRecord, problem: unknown, again: SignIn): undefined {
    const { eula, type } = account.answerOf(problem);
    if (type === 'TwoFaRequiredException') return void this.askForSecondFactor(login).catch(reportFailure);
    if (problem instanceof Refused) login.refuse(problem.errors);
    if (eula) return void askForTerms(eula, () => this.attempt(login.set({ accepted_eula: 1 }), again));
    if (!(problem instanceof account.SignInAbandoned)) account.reportLoginFailure(problem);
    resetDomain();
  }
}

function askForTerms(eula: string, accepted: () => Promise<void>) {
  const view = new account.EulaView({ eula, heading: 'End User Licence Agreement (EULA)' });
  view.on('trigger:accept trigger:decline', LightboxRegion.close);
  view.on('trigger:accept', () => busy(undefined, accepted));
  LightboxRegion.show(view, { width: '90%', maxWidth: 720, maxHeight: 640 });
}
