import { device } from '../../../platform/device';
import { config, type Config } from '../../config';
import { serverAddress, vent, type AnyRecord } from '../../data';
import { getLogger } from '../../log';
import { alert, hideMessage, showSpinner } from '../../views';
import { endSessionAtServer } from '../logout';
import { withoutSecrets } from '../secrets';
import { rememberLogin, session, setUser } from '../session';
import { storeTokens } from '../tokens';
import { landingPage, type Redirect } from './redirect';
import type { LoginAnswer } from './sign-in';
import { siteOf, subdomainOf } from './site';

declare module '../../data/bus' {
  interface BusEvents {
    /** On the portal: somebody has signed in, and the page is about to leave. */
    'trigger:login:accepted': [];
  }
}

declare module '../../shell/start' {
  interface SetByPage {
    /** As in the settings. Where both are there, both run. */
    afterLoginHandler?: Config['afterLoginHandler'];
  }
}

/** The end of every login that the server has accepted. */
export async function finishLogin(login: AnyRecord, answer: LoginAnswer, redirect?: Redirect) {
  if (config.isApp && answer.reset_password_link) return sendForNewPassword(answer);
  const site = siteOf(login);
  takeAnswer(login, answer);
  await afterLoginHandler(login);
  hideMessage();
  if (!config.isApp) return leavePage(answer, redirect);
  await registerForPush(site);
  vent.trigger('trigger:login:success');
}

export async function afterLoginHandler(login: AnyRecord) {
  for (const handler of [config.afterLoginHandler, globalThis.window?.VESKA?.afterLoginHandler])
    if (handler) await new Promise<void>(proceed => handler(login, proceed));
}

/** Only the site has a page for it. The person is let into the app with the new password. */
async function sendForNewPassword({ reset_password_link = '', refreshToken }: LoginAnswer) {
  await endSessionAtServer(refreshToken).catch(() => getLogger('VESKA.Login').warn('The logout did not reach the server'));
  hideMessage();
  void alert('Please choose a new password on the page that opens next. Then log in with it here.', { title: 'New password' }).then(() =>
    device.openWindow(serverAddress(reset_password_link)),
  );
}

function takeAnswer(login: AnyRecord, answer: LoginAnswer) {
  const kept = withoutSecrets(answer);
  const site = login.get('site');
  setUser({ ...kept, subdomain: subdomainOf(login) });
  if (config.isApp) {
    storeTokens(answer);
    rememberLogin();
  }
  login
    .clear({ silent: true })
    .set({ ...structuredClone(kept), site }, { fromServer: true })
    .trigger('sync', login);
}

/** Somebody who cannot be reached by push can still log in. */
async function registerForPush(site: string) {
  if (!config.registerSns) return;
  const { id } = session.member;
  const registered = import('../push')
    .then(({ SNS }) => SNS.registerEndpoint(id, site))
    .catch(() => getLogger('VESKA.Login').warn('Logged in without push notifications'));
  if (device.isNative) await registered;
}

async function leavePage({ reset_password_link, _groups }: LoginAnswer, redirect?: Redirect) {
  vent.trigger('trigger:login:accepted');
  if (reset_password_link) await endSessionAtServer();
  showSpinner();
  // Back would show a login to somebody who is logged in.
  location.replace(reset_password_link || (await landingPage(redirect, _groups)));
}
