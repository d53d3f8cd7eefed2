import { config } from '../../config';
import { Emitter, recordOf, Refused, vent, type AnyRecord } from '../../data';
import { getLogger } from '../../log';
import { busy, hideMessage, LightboxRegion, showMessage } from '../../views';
import * as account from '../account';
import { resetDomain } from '../session';
import { UserLoginForgottenPasswordLayout, type ForgottenOptions } from './forgotten-password';
import { AppUserLoginRegistrationLayout, UserLoginRegistrationLayout } from './layouts';
import type { LoginView, LoginViewOptions } from './login-views';

export type UserLoginOptions = account.GroupOptions & LoginViewOptions & ForgottenOptions;
type SignIn = () => Promise<account.LoginAnswer | undefined>;

/** Raises "trigger:onCustomRegisterButtonClick" itself. What it finds about a person's groups is said on `vent`. */
export class UserLoginApplication extends Emitter {
  readonly vent = new Emitter();
  viewOptions!: UserLoginOptions;
  loginView!: LoginView;

  /** For somebody who is logged in already, a caller asks `onUserLoggedIn` next. */
  createView(options: UserLoginOptions) {
    const { model: _ofGroups, ...screenOptions } = this.viewOptions = options;
    const Layout = config.isApp ? AppUserLoginRegistrationLayout : UserLoginRegistrationLayout;
    const layout = new Layout({ ...screenOptions, modelLogin: recordOf('Core.UserLogin'), modelRegistration: account.newRegistration() });
    this.loginView = layout.loginView;
    answerEvents(layout, {
      onLoginButtonClick: login => this.onLoginButtonClick(login),
      onForgottenButtonClick: login => this.onForgottenButtonClick(login),
      onFacebookLogin: login => this.onFacebookLogin(login),
      onLinkedInLogin: login => this.onLinkedInLogin(login),
      onTryItNowButtonClick: () => this.onTryItNowButtonClick(),
      onRegisterButtonClick: user => this.onRegisterButtonClick(user),
      onCustomRegisterButtonClick: () => this.trigger('trigger:onCustomRegisterButtonClick'),
      onRegisterCancelButtonClick: () => vent.trigger('trigger:app:back'),
    });
    options.region.show(layout);
    return this;
  }

  async onLoginButtonClick(login: AnyRecord) {
    getLogger('VESKA.UserLogin').trace('onLoginButtonClick');
    if (login.validate()) return showMessage('error', 'Please check your form');
    account.chooseSite(login, { isSubdomain: false });
    await this.attempt(login, () => this.signIn(login));
  }

  async onFacebookLogin(login: AnyRecord) {
    const { facebookAppId, onFacebookLoginSuccess } = this.loginView.options;
    await this.attempt(login, async () => {
      const answer = await account.signInWith('Facebook', login, facebookAppId);
      onFacebookLoginSuccess?.call(this.loginView, answer);
      return answer;
    }, () => account.sendLogin(login, 'facebook'));
  }

  async onLinkedInLogin(login: AnyRecord) {
    await this.attempt(login, () => account.signInWithLinkedin(login), () => account.sendLogin(login, 'linkedin'));
  }

  async onRegisterButtonClick(user: AnyRecord) {
    account.fillMember(user);
    if (user.validate()) return showMessage('error', 'Please check your form');
    if (!account.passwordsMatch(user, 'confirmPassword') || !account.hasAgreed(user)) return;
    const next = await account.register(user);
    const login: AnyRecord = recordOf('Core.UserLogin');
    if (next === 'login') await this.onLoginButtonClick(login.set({ email: user.get('email'), password: user.get('password') }));
    if (next === 'wait') this.createView(this.viewOptions);
  }

  onForgottenButtonClick(login: AnyRecord) {
    const { region, forgottenTemplate } = this.viewOptions;
    const view = new UserLoginForgottenPasswordLayout({ model: account.newForgottenPassword(login.get('email')), forgottenTemplate });
    answerEvents(view, {
      onSendButtonClick: record => this.onSendButtonClick(record),
      onCancelButtonClick: () => this.createView(this.viewOptions),
      onLoginButtonClick: () => this.createView(this.viewOptions),
    });
    region.show(view);
  }

  async onSendButtonClick(record: AnyRecord) {
    if (await account.sendRecovery(record)) this.createView(this.viewOptions);
  }

  async onTryItNowButtonClick() {
    const login = await account.allocateDemoSite();
    if (login) await this.onLoginButtonClick(login);
  }

  checkUserGroups() { return account.checkUserGroups(this.viewOptions); }

  onUserLoggedIn() { account.admitUser(this.viewOptions, this.vent); }

  private async signIn(login: AnyRecord) {
    const { customAuthorisation } = this.loginView.options;
    if (customAuthorisation) {
      const answer = await customAuthorisation(login.text('email'), login.text('password'));
      if (!answer?.id) throw new Error("No 'id' returned in login response.");
      return answer;
    }
    if (config.isApp) await account.signOutFirst().catch(() => { throw new Refused(404, { message: 'The site entered does not exist' }); });
    return account.sendLogin(login);
  }

  /** `again` repeats it once the terms are accepted. */
  private async attempt(login: AnyRecord, signIn: SignIn, again = signIn) {
    hideMessage();
    const answer = await signIn().catch(problem => this.fail(login, problem, again));
    login.set({ accepted_eula: undefined });
    if (answer?.id) await account.finishLogin(login, answer, this.viewOptions.redirect);
  }

  private fail(login: AnyRecord, problem: unknown, again: SignIn): undefined {
    const { eula } = account.answerOf(problem);
    if (problem instanceof Refused) login.refuse(problem.errors);
    if (eula) return void askForTerms(eula, () => this.attempt(login.set({ accepted_eula: 1 }), again));
    if (!(problem instanceof account.SignInAbandoned)) account.reportLoginFailure(problem);
    resetDomain();
  }
}

function answerEvents(view: Emitter, handlers: { [event: string]: (record: AnyRecord) => unknown }) {
  for (const [event, run] of Object.entries(handlers)) view.on(`trigger:${event}`, (record, button) => busy(button, () => run(record)));
}

function askForTerms(eula: string, accepted: () => Promise<void>) {
  const view = new account.EulaView({ eula, heading: 'End User Licence Agreement (EULA)' });
  view.on('trigger:accept trigger:decline', LightboxRegion.close);
  view.on('trigger:accept', () => busy(undefined, accepted));
  LightboxRegion.show(view, { width: '90%', maxWidth: 720, maxHeight: 640 });
}
