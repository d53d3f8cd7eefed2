/*
 * Drives two login screens, LoginComponent and UserLoginApplication, in a browser page against a
 * pretended server. serverAnswers gives connect a send function that records each request and lets
 * the test's own function answer it. A test fills inputs or records, presses a button or calls its
 * handler, then checks addresses, bodies, events or visible text. Config, storage, the request
 * list and the login listener are shared, so they are put back after every test, while changed
 * settings are removed by the test that changed them.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../entities';
import '../../styles/index.css';
import { config, configure, settings } from '../config';
import { connect, recordOf, vent, type AnyRecord } from '../data';
import { hideMessage, Region } from '../views';
import { memberOf, newRegistration } from './account';
import { setupUser } from './connection';
import { LoginComponent } from './login';
import { session, setUser } from './session';
import { UserLoginApplication } from './user-login';

const usual = { ...config };
const requests: { address: string; body?: object }[] = [];
const loggedIn = vi.fn();
let region: Region;

function serverAnswers(answer: (address: string) => object = () => ({ id: 1, _member: { id: 2 } })) {
  connect({
    send(address, { body }) {
      // Recorded before the answer is worked out, so an answer that reads requests.length counts
      // the request in hand: 1 for the first.
      requests.push({ address, body: body && JSON.parse(String(body)) });
      const given = answer(address);
      return given instanceof Response ? given : Response.json(given);
    },
  });
}

/**
 * Without exact, 'Login' would also match 'Login with Linkedin'.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const input = (id: string) => document.getElementById(id) as HTMLInputElement;

beforeEach(() => {
  // Outside the app, finishLogin would replace the page's location and take the running test away,
  // and origin() would add no host to the addresses checked below.
  configure({ isApp: true });
  setupUser();
  serverAnswers();
  region = new Region(document.body.appendChild(document.createElement('div')));
  vent.on('trigger:login:success', loggedIn);
});

afterEach(() => {
  region.reset();
  hideMessage();
  // The hook is named because a copy without that key would not overwrite the one a test has set.
  configure({ ...usual, afterLoginHandler: undefined });
  vent.off('trigger:login:success');
  localStorage.clear();
  requests.length = 0;
  loggedIn.mockClear();
});

// 'My Site' becomes 'mysite', has no dot and gets '.example.com' added; 'halls.example.org' has
// dots and serves as the whole host.
test.each([
  ['My Site', 'https://mysite.example.com', 'mysite'],
  ['halls.example.org', 'https://halls.example.org', 'halls.example.org'],
])('what a browser has filled in silently is sent to the site %s', async (site, host, stored) => {
  configure({ isSaas: true, parent_subdomain: 'www', server_tld: '.example.com' });
  new LoginComponent().startExtension({ region, authenticationProvider: 'LDAP' });
  const filled = { Site: site, Email: 'a@example.com', Password: 'saved' };
  // Assigning a value fires no input event, like a silent autofill. The record learns of these
  // texts because submit dispatches input events before it settles the fields.
  for (const [id, value] of Object.entries(filled)) input(`LoginExtensionLogin${id}`).value = value;
  await press('Login');
  await expect.poll(() => loggedIn.mock.calls.length).toBeTruthy();
  // The logout comes first, since signOutFirst runs before the credentials leave. The provider is
  // lower-cased in the path, while the body keeps the site as typed.
  expect(requests).toMatchObject([
    { address: `${host}/feature/core/core/logout` },
    { address: `${host}/feature/core/core/login/ldap`, body: { site, email: 'a@example.com', password: 'saved' } },
  ]);
  expect([localStorage.getItem('VESKA.site'), session.site]).toEqual([stored, stored]);
});

test('a new password is asked for at the site that was typed', async () => {
  configure({ isSaas: true, parent_subdomain: 'www', server_tld: '.example.com' });
  new LoginComponent().startExtension({ region });
  await userEvent.fill(input('LoginExtensionLoginSite'), 'My Site');
  // The site is not typed again in the second form, so the address shows that it was carried over.
  await press('Forgotten Password?');
  await userEvent.fill(input('LoginExtensionForgottenEmail'), 'a@example.com');
  await press('Send');
  await expect.poll(() => requests.length).toBeTruthy();
  expect(requests[0]!.address).toMatch(/^https:\/\/mysite\.example\.com\//);
});

test('whoever must choose a new password is led to the page of the site that they logged in to', async () => {
  configure({ isSaas: true, parent_subdomain: 'www', server_tld: '.example.com' });
  serverAnswers(() => ({ id: 1, refreshToken: 'of Halls', reset_password_link: '/reset_password?hash=1' }));
  const opened = vi.spyOn(window, 'open').mockReturnValue({} as Window);
  new LoginComponent().startExtension({ region, autoLogin: true, site: 'Halls', email: 'a@example.com', password: 'given' });
  await press('OK');
  await expect.poll(() => opened.mock.lastCall?.[0]).toBe('https://halls.example.com/reset_password?hash=1');
  // In the app, finishLogin turns to sendForNewPassword before takeAnswer, so no user is set, and
  // the session is ended at the server before the alert appears.
  expect(requests.at(-1)!.address).toBe('https://halls.example.com/feature/core/core/logout');
});

test('an automatic login goes on only when the hook lets it', async () => {
  // The promise yields the hook's own next function, which holds the login at the point where
  // afterLoginHandler waits, before the success event.
  const proceed = await new Promise<() => void>(resolve => {
    configure({ afterLoginHandler: (_, next) => resolve(next) });
    new LoginComponent().startExtension({ region, autoLogin: true, email: 'a@example.com', password: 'given' });
  });
  expect(loggedIn).not.toHaveBeenCalled();
  proceed();
  await expect.poll(() => loggedIn.mock.calls.length).toBeTruthy();
});

test('terms that one person has accepted are not accepted for the next', async () => {
  const terms = () => Response.json({ type: 'EulaNotAcceptedException', data: { eula: 'Be kind.' } }, { status: 403 });
  // The requests run: 1 logout, 2 login, 3 the same login with the terms accepted, 4 logout, 5 a
  // fresh login. Number 2 is answered with the terms; 3 and 5 fail with 502, so the form stays for
  // another try. The logouts have no body, which leaves three values to compare at the end.
  serverAnswers(address => (address.endsWith('logout') ? {} : requests.length === 2 ? terms() : new Response('', { status: 502 })));
  new LoginComponent().startExtension({ region, autoLogin: true, email: 'a@example.com', password: 'given' });
  await press('Accept');
  await expect.element(page.getByText('Unable to login at this time. Please try again.')).toBeVisible();
  await press('Login');
  await expect.poll(() => requests.length === 5).toBeTruthy();
  expect(requests.flatMap(({ body }) => (body ? [JSON.stringify(body).includes('accepted_eula')] : []))).toEqual([false, true, false]);
});

test('an answer that names nobody signs nobody in, and registers nobody', async () => {
  settings.register_enable = '1';
  onTestFinished(() => void delete settings.register_enable);
  // The status is 200 but there is no id, so accountIn throws. For a registration it is asked only
  // because the answer has a message.
  serverAnswers(() => ({ message: 'Your account is locked', errors: {} }));
  const given = { email: 'a@example.com', password: 'given' };
  const component = new LoginComponent().startExtension({ region, autoLogin: true, ...given });
  await expect.element(page.getByText('Your account is locked')).toBeVisible();
  expect(loggedIn).not.toHaveBeenCalled();

  // The first message must go, or the last expectation would be met by the text still on the page.
  hideMessage();
  component.user.set({ ...given, confirm_password: 'given' });
  memberOf(component.user).set({ firstname: 'Ann', lastname: 'Other' });
  await component.onRegisterButtonClick();
  await expect.element(page.getByText('Your account is locked')).toBeVisible();
});

// Each row holds the status at the time the form opens, then what the site says when register asks
// again. In the first, 3 would promise an email, but by now 2 applies, so the administrator is
// mentioned.
test.each([
  [3, { register_enable: 1, register_status: 2 }, /wait for an administrator/],
  [2, { register_enable: 0 }, /^Registration is closed/],
])('whoever registers hears what the site says by now: %i, %j', async (register_status, now, text) => {
  Object.assign(settings, { register_enable: 1, register_status });
  onTestFinished(() => void (delete settings.register_enable, delete settings.register_status));
  const closed = Response.json({ message: 'Registration is closed.' }, { status: 403 });
  // The empty answer counts as a stored registration, because register looks for an account only
  // in an answer with a message.
  serverAnswers(address => (address.endsWith('/settings') ? { settings: now } : now.register_enable ? {} : closed));
  const component = new LoginComponent().startExtension({ region, defaultView: 'register' });
  component.user.set({ email: 'a@example.com', password: 'typed', confirm_password: 'typed' });
  memberOf(component.user).set({ firstname: 'Noa', lastname: 'Kim' });
  await component.onRegisterButtonClick();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('Login');
});

test('only what the site offers has a button', () => {
  // A provider needs both a place in the list and its key: Google is listed without a key here,
  // Facebook has a key but is not listed, and Linkedin has both.
  configure({ authProviders: ['Google', 'Linkedin'], linkedinClientId: 'key', facebookAppId: 'key' });
  settings.register_enable = '1';
  onTestFinished(() => void delete settings.register_enable);
  new LoginComponent().startExtension({ region, customForgottenText: 'Locked out?' });
  expect([...region.el.querySelectorAll('button')].map(({ innerText }) => innerText.trim())).toEqual([
    'Login',
    'Login with Linkedin',
    'Register',
    'Locked out?',
  ]);
});

test('a demo login enters the site that the server has set aside', async () => {
  configure({ server_tld: '.example.com', demoEmail: 'demo@example.com', demoPassword: 'demo' });
  // One answer serves every request: its subdomain leads to the demo site, and its id is stored as
  // site_id and also lets the login pass as naming an account.
  serverAnswers(() => ({ id: 9, subdomain: 'demo9' }));
  await new LoginComponent().startExtension({ region }).onTryItNowButtonClick();
  expect(requests.at(-1)).toMatchObject({
    address: 'https://demo9.example.com/feature/core/core/login/local',
    body: { email: 'demo@example.com' },
  });
  expect({ ...localStorage }).toMatchObject({ 'VESKA.subdomain': 'demo9', 'VESKA.site_id': '9', 'VESKA.demo': '1' });
});

// The same refusal is worded differently: the first screen joins the texts of the field with a
// comma, the second shows the general message.
test.each<[string, (user: AnyRecord) => Promise<unknown>]>([
  ['Taken., Too long.', user => Object.assign(new LoginComponent().startExtension({ region }), { user }).onRegisterButtonClick()],
  ['Sorry, no.', user => new UserLoginApplication().createView({ region }).onRegisterButtonClick(user)],
])('a refused registration says "%s"', async (text, register) => {
  const refusal = { message: 'Sorry, no.', errors: { email: ['Taken.', 'Too long.'] } };
  serverAnswers(() => Response.json(refusal, { status: 422 }));
  // passwordsMatch is told which attribute holds the confirmation, so both spellings are filled
  // and one record suits either screen.
  const user = newRegistration().set({ email: 'a@example.com', password: 'typed', confirm_password: 'typed', confirmPassword: 'typed' });
  memberOf(user).set({ firstname: 'Noa', lastname: 'Kim' });
  await register(user);
  await expect.element(page.getByRole('alert').getByText(text, { exact: true })).toBeVisible();
});

test('an answer that names nobody ends the older login without a word', async () => {
  serverAnswers(() => ({ message: 'Your account is locked' }));
  const application = new UserLoginApplication().createView({ region });
  await application.onLoginButtonClick(recordOf('Core.UserLogin', { email: 'a@example.com', password: 'typed' }));
  // The two requests are the logout and the login. Unlike LoginComponent, this screen shows no
  // message for such an answer.
  expect([requests.length, loggedIn.mock.calls.length, document.querySelector('.veska-message')]).toEqual([2, 0, null]);
});

test('the older login asks a custom authoriser in place of the server', async () => {
  const customAuthorisation = vi.fn(async () => ({ id: 3, _member: { id: 4 } }));
  const application = new UserLoginApplication().createView({ region, customAuthorisation });
  await application.onLoginButtonClick(recordOf('Core.UserLogin', { email: 'a@example.com', password: 'typed' }));
  expect(customAuthorisation).toHaveBeenCalledWith('a@example.com', 'typed');
  // With the authoriser no request leaves at all, not even the logout, and the member is taken
  // from _member in its answer.
  expect([requests, session.member.id, loggedIn.mock.calls.length]).toEqual([[], 4, 1]);
});

test("where there are several sites, the older login asks for one in the app's own form, and lets a buyer go on", async () => {
  configure({ isSaas: true, parent_subdomain: 'www', server_tld: '.example.com', version: '2.1', build: '45' });
  const application = new UserLoginApplication().createView({ region, redirect: '/checkout' });
  const mayGoOn = vi.fn();
  application.vent.on('trigger:userLogin:onUserLoggedInAndInGroups', mayGoOn);
  expect(application.loginView.el.dataset.appVersion).toBe('v2.1 (45)');
  const filled = { Site: 'Halls', Email: 'a@example.com', Password: 'saved' };
  for (const [id, value] of Object.entries(filled)) input(`CoreLoginTile${id}`).value = value;
  await press('Login');
  await expect.poll(() => mayGoOn.mock.calls.length).toBeTruthy();
  expect(requests.map(({ address }) => address)).toEqual(
    ['logout', 'login'].map(action => `https://halls.example.com/feature/core/core/${action}`),
  );
});

// The user belongs to Buyers alone. The first row demands no group and is approved, so the buyer
// may go on. In the second the group fits but approval is 0, so a text appears and no event is
// raised. In the third Staff is missing, which raises the other event along with the terms.
test.each([
  [{}, 1, 'AndInGroups', ''],
  [{ a: 'Buyers' }, 0, undefined, 'Congratulations'],
  [{ a: 'Buyers', b: 'Staff' }, 1, 'AndNotInGroups', 'Please agree to the Terms and Conditions'],
])('a buyer meets the demand %j with approval %i', (groups_membership, active, event, shown) => {
  setUser({ id: 1, _groups: [{ id: 5, name: 'Buyers' }] });
  const model = recordOf('Core.Member').set({ active: active ? 1 : 0 });
  const application = new UserLoginApplication().createView({ region, groups_membership, model, activation_attribute: 'active' });
  const said: string[] = [];
  application.vent.on('all', name => said.push(name));
  application.onUserLoggedIn();
  expect(said).toEqual(event ? [`trigger:userLogin:onUserLoggedIn${event}`] : []);
  expect(region.el.textContent).toContain(shown);
});
