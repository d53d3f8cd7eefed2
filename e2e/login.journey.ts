/*
 * Drives login, logout, registration, password reset and second factors through a browser, first
 * in the app with phone settings, then in the portal. Most tests make an account of their own,
 * which they can then switch off, rename or give a new password without disturbing the others. The
 * usual path is to open a page without a user, fill the form with logIn and let expectLoggedIn
 * compare whom the page holds to be signed in. Beyond the screen, the tests look at browser
 * storage, the outbox and the server's answers to old tokens.
 */
import { randomUUID } from 'node:crypto';
import { inspect } from 'node:util';
import type { Route } from '@playwright/test';
import { codeOf, stepAt } from '../server/session/totp';
import { filesHold } from './device';
import { expect, phone, plainApp, press, seedPassword, test } from './fixtures';
import { expectLoggedIn, logIn, loginForm, newAccount, offerRegistration } from './login';
import { makePage } from './pages';

/**
 * Curly quotes, blanks and a dash outside ASCII: a step between form and server that changed these
 * characters would make a later login with it fail.
 */
const newPassword = 'a “new” password – long';

test.describe('in the app', () => {
  test.use({ ...phone, ...plainApp });

  test('a wrong password, the right one, a restart, and the next person on the same phone', async ({ app, page, site }) => {
    const [first, second] = [await newAccount(site), await newAccount(site)];
    await app(null, 'core_login_tile');
    await press(page, 'Login');
    await expect(page.getByText('Email is required')).toBeVisible();
    await logIn(page, first.email, 'not the password');
    await expect(page.getByText('That email and password do not match')).toBeVisible();
    await expect(page.getByLabel('Email')).toHaveValue(first.email);
    await logIn(page, first.email);
    await expectLoggedIn(page, first.email);
    await page.reload();
    await expectLoggedIn(page, first.email);

    // Read while the first person is still logged in, for the last step of the test: the server
    // must answer 401 to it, so a logout that merely cleared the device would not pass.
    const refresh = await page.evaluate(() => localStorage.getItem('VESKA.refreshToken'));
    await page.goto('/app/#core_user_details_tile');
    await press(page, 'Logout');
    await expectLoggedIn(page, null);
    await page.goto('/app/#core_login_tile');
    await expect(page.getByLabel('Email')).toHaveValue('');
    await logIn(page, second.email);
    await expectLoggedIn(page, second.email);
    await page.goto('/app/#core_user_details_tile');
    await expect(page.getByLabel('Email')).toHaveValue(second.email);
    // Searches all of localStorage as one string, so the first person's address fails the test
    // under whatever key it was left.
    expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(first.email);
    await expect(site.request('POST', '/custom/core/core/generateToken', { refresh_token: refresh })).rejects.toThrow('401');
  });

  test('a login goes on to the address that was asked for', async ({ app, page, site }) => {
    const { email } = await newAccount(site);
    await app(null, 'core_user_details_tile');
    await logIn(page, email);
    await expect(page.getByLabel('Email')).toHaveValue(email);
  });

  test('no password, key, code or token is logged, or kept on the device beside the token pair', async ({ app, page, site }) => {
    const pushToken = 'known-to-the-push-service';
    const { email } = await newAccount(site, {}, { two_factor_auth_enabled: 1, phone: '0412 345 678', token: pushToken });
    const logged: Promise<unknown>[] = [];
    // jsonValue fetches a logged object whole, where text() may shorten it; if the handle can no
    // longer be read, the text has to do. The listener cannot wait, so the promises are gathered
    // here and awaited before the search.
    page.on('console', line => logged.push(...line.args().map(given => given.jsonValue().catch(() => line.text()))));
    await app(null, 'core_login_tile');
    await logIn(page, email, 'not the password');
    await expect(page.getByText('That email and password do not match')).toBeVisible();
    await logIn(page, email);
    await press(page, 'Google Authenticator');
    const key = (await page.locator('.setup-key').innerText()).replace(/\s/g, '');
    const code = codeOf(key, stepAt(Date.now()));
    await page.getByPlaceholder('Code').fill(code);
    // The listener is set up before Confirm is pressed, because a sync that ended earlier would
    // never be noticed and the test would hang until its timeout.
    const synced = page.evaluate(() => new Promise<void>(done => void window.VESKA.vent.on('trigger:app:sync:complete', () => done())));
    await Promise.all([synced, press(page, 'Confirm')]);
    // Shows that filesHold does find text which is there. Without this and the same check for the
    // new last name, the expectations of false further down would also pass if it found nothing at
    // all.
    await expect.poll(() => filesHold(page, 'Quiet hours')).toBe(true);

    await page.goto('/app/#core_user_details_tile');
    await page.getByLabel('Last name').fill('Kim-Oyelaran');
    for (const label of ['Password', 'Confirm password']) await page.getByLabel(label, { exact: true }).fill('a second password');
    await press(page, 'Update Details');
    await expect.poll(() => filesHold(page, 'Kim-Oyelaran')).toBe(true);
    // The snapshot of storage below is taken once, without polling, so the changed user has to
    // have arrived there first.
    await page.waitForFunction(() => localStorage.getItem('VESKA.user')!.includes('Kim-Oyelaran'));

    const stored = await page.evaluate(() => ({ ...sessionStorage, ...localStorage }));
    // The two tokens are taken out of the snapshot, since they may stand in their own entries; a
    // copy of either anywhere else in storage is still caught by the loop below.
    const { 'VESKA.jwtToken': access, 'VESKA.refreshToken': refresh, ...rest } = stored;
    // With its default limits inspect stops at a depth of 2, at 100 array items and at 10,000
    // characters of a string, and a secret beyond them would go unseen. Lifting all three makes
    // the search cover everything.
    const kept = inspect([rest, await Promise.all(logged)], { depth: null, maxArrayLength: null, maxStringLength: null });
    expect(kept).toContain('Kim-Oyelaran');
    // The code is only a few digits and could turn up by chance inside a longer number: 123456 is
    // part of 1712345678, but has no word boundary around it there and so does not count.
    expect(kept).not.toMatch(new RegExp(`\\b${code}\\b`));
    for (const secret of [seedPassword, 'not the password', 'a second password', key, pushToken, access, refresh]) {
      expect(kept).not.toContain(secret);
      await expect.poll(() => filesHold(page, secret), secret).toBe(false);
    }
  });

  test('a session that the server has ended says so once and leads to the login', async ({ app, site }) => {
    const { email, user, admin } = await newAccount(site);
    const page = await app(email, 'core_user_details_tile');
    await expect(page.getByLabel('Email')).toHaveValue(email);
    await page.goto('about:blank'); // Told of it before a reload, the app would be there twice in the browser's history.
    // Switching the account off ends the session at the server only. The device still has its
    // stored login, so the app starts with it and has to learn from the server that it no longer
    // holds.
    await admin('PUT', `/admin/users/api/${user}`, { active: 0 });
    await page.goto('/app/#core_user_details_tile');
    await expect(page.getByRole('dialog')).toContainText('Your session has expired. Please login again');
    await press(page, 'OK');
    await expectLoggedIn(page, null);
    await expect(loginForm(page)).toBeVisible();
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

  test('two tabs whose token has run out renew it once between them, and show nobody whose login has ended in the other', async ({
    app,
    site,
    context,
  }) => {
    const { email } = await newAccount(site);
    const tabs = [await app(email, 'core_user_details_tile'), await context.newPage()] as const;
    await tabs[1].goto('/app/#core_user_details_tile');
    for (const tab of tabs) await expect(tab.getByLabel('Email')).toHaveValue(email);
    await expect(tabs[1].getByText('The app is open in another tab')).toBeVisible(); // Later, it would take the place of the notice below.

    const renewals: Route[] = [];
    // Each renewal is caught here and left unanswered. While the first one hangs, the other tab
    // has time to send its own if it does not wait its turn, and the length of the list would show
    // it.
    await context.route('**/generateToken', route => void renewals.push(route));
    // Just a payload between two dots. Its exp of 1 is one second into 1970, so the token counts
    // as run out for whoever reads the time. The leading dot lets the poll below see when the
    // second tab has the same value.
    await tabs[0].evaluate(() => localStorage.setItem('VESKA.jwtToken', `.${btoa('{"exp":1}')}.`));
    await expect.poll(() => tabs[1].evaluate(() => localStorage.getItem('VESKA.jwtToken'))).toMatch(/^\./);
    for (const tab of tabs) await press(tab, 'Update Details');
    // One tab holds the lock while its renewal hangs, so the other's request for the same lock
    // must show as pending. The renewal is let go only after that; otherwise the second tab might
    // just have been slow, and the test would prove nothing about sharing.
    await expect
      .poll(() => tabs[0].evaluate(async () => (await navigator.locks.query()).pending!.map(({ name }) => name)))
      .toContain('VESKA.refreshToken');
    await expect.poll(() => renewals.length).toBe(1);
    await renewals[0]!.continue();
    await Promise.all(tabs.map(tab => expect(tab.getByText('Your details have been updated.')).toBeVisible())); // The notice goes by itself.
    // Counted again after both updates have gone through: the tab that waited must have gone on
    // with the renewed token and not have sent a request of its own.
    expect(renewals).toHaveLength(1);

    await press(tabs[0], 'Logout');
    for (const tab of tabs) await expect(loginForm(tab)).toBeVisible();
    // The handler never answers by itself, so with it in place any renewal during the logins below
    // would hang.
    await context.unroute('**/generateToken');
    await logIn(tabs[0], 'resident@example.com');
    await expect(loginForm(tabs[0])).toBeHidden();
    // Waited for from before the second login, because it is that login which makes the first tab
    // load again. During the load window.VESKA can be missing for a moment, hence the optional
    // access in the poll below.
    const reloaded = tabs[0].waitForEvent('load');
    await logIn(tabs[1], 'staff@example.com');
    await reloaded;
    await expect.poll(() => tabs[0].evaluate(() => window.VESKA?.user.get('email'))).toBe('staff@example.com');
  });

  test('terms are declined, then accepted; an authenticator is set up and asked the next time', async ({ app, site }) => {
    const { email } = await newAccount(site, { accepted_eula: 0 }, { two_factor_auth_enabled: 1 });
    const page = await app(null, 'core_login_tile');
    await logIn(page, email);
    await expect(page.getByRole('dialog')).toContainText('Terms of use');
    await press(page, 'Decline');
    await press(page, 'Login');
    await press(page, 'Accept');
    await press(page, 'Google Authenticator');
    await expect(page.locator('.qr-code svg')).toBeVisible();
    const key = (await page.locator('.setup-key').innerText()).replace(/\s/g, '');
    // Kept for the second login, which must not use the code of this step again.
    const step = stepAt(Date.now());
    await page.getByPlaceholder('Code').fill(codeOf(key, step));
    await press(page, 'Confirm');
    await expectLoggedIn(page, email);

    // The lines after this go on using page, so app has to lead that same page back to the login
    // and not open another one.
    await logIn(await app(null, 'core_login_tile'), email);
    await press(page, 'Google Authenticator');
    await page.getByPlaceholder('Code').fill('1');
    await press(page, 'Confirm');
    await expect(page.getByText('That code is not right')).toBeVisible();
    // Picks a step later than the one already used. If 100 was used and the clock still stands at
    // 100, max(101, 100) gives 101, a code slightly ahead of time that the server has to take; if
    // the clock has reached 103, it gives 103.
    await page.getByPlaceholder('Code').fill(codeOf(key, Math.max(step + 1, stepAt(Date.now()))));
    await page.keyboard.press('Enter');
    await expectLoggedIn(page, email);
  });

  test('somebody registers, and is logged in', async ({ app, site }) => {
    await offerRegistration(site);
    const page = await app(null, 'core_login_tile');
    const email = `new${Date.now()}@example.com`;
    await press(page, 'Register');
    // Confirm Password is left out, so the first attempt fails on the mismatch and both fields
    // have to be typed again. The labels are matched exactly because "Password" would otherwise
    // find "Confirm Password" as well.
    for (const [label, text] of Object.entries({ 'First Name': 'Noa', 'Last Name': 'Kim', Email: email, Password: newPassword })) {
      await page.getByLabel(label, { exact: true }).fill(text);
    }
    await press(page, 'Register');
    await expect(page.getByText("Passwords don't match")).toBeVisible();
    await expect(page.getByLabel('Password', { exact: true })).toHaveValue('');
    for (const label of ['Password', 'Confirm Password']) await page.getByLabel(label, { exact: true }).fill(newPassword);
    await press(page, 'Register');
    await expect(page.getByText('Please read the Terms and Conditions')).toBeVisible();
    await page.getByRole('checkbox').check();
    await press(page, 'Register');
    await press(page, 'Accept');
    await expectLoggedIn(page, email);
  });

  test("a provider's window is closed half way, then gone through; who was here before is logged out", async ({ app, site }) => {
    const [{ email }, former] = [await newAccount(site), await newAccount(site)];
    const page = await app(former.email, 'core_login_tile');
    // The former person's token, taken before somebody else logs in through the provider. At the
    // end the server must refuse it, which shows that the change of person ended the old session
    // there and not just on the screen.
    const refresh_token = await page.evaluate(() => localStorage.getItem('VESKA.refreshToken'));
    // Waiting for the popup starts before the press, so that the window cannot open unnoticed. The
    // first result is the new window.
    const openProvider = async () => (await Promise.all([page.waitForEvent('popup'), press(page, 'Login with Google')]))[0];
    await (await openProvider()).close();
    // Closing the provider's window is a change of mind and no error: the page must stop being
    // busy, show no alert, and let the same button open a second window.
    await expect(page.locator('[aria-busy=true]')).toHaveCount(0);
    await expect(page.getByRole('alert')).toHaveCount(0);

    const provider = await openProvider();
    await provider.getByLabel('Email').fill(email);
    await provider.getByLabel('Password').fill(seedPassword);
    await provider.getByRole('button', { name: 'Continue' }).dispatchEvent('click'); // The window is gone before a real click has ended.
    await expectLoggedIn(page, email);
    await expect(site.request('POST', '/custom/core/core/generateToken', { refresh_token })).rejects.toThrow('401');
  });

  test('a notification from the outbox page reaches the open app, and opens its page', async ({ app, page, site, context }) => {
    const { email } = await newAccount(site);
    // The app has to have registered its push endpoint before the outbox sends, or there would be
    // no device to reach. The wait begins before the app is opened, as the request may go out
    // while it starts.
    await Promise.all([page.waitForResponse(/registerPushEndpoint/), app(email, 'core_user_details_tile')]);
    const outbox = await context.newPage();
    await outbox.goto('/outbox?kind=push');
    await outbox.getByLabel('To', { exact: true }).selectOption({ label: email });
    await outbox.getByLabel('Title').fill('Quiet hours');
    await outbox.getByLabel('Message', { exact: true }).fill('The house rules have changed.');
    await outbox.getByLabel('Address to open').fill(`${site.address}/house-rules`);
    await press(outbox, 'Send');

    await expect(page.getByRole('dialog')).toContainText('Would you like to view it now?');
    const [opened] = await Promise.all([context.waitForEvent('page'), press(page, 'Yes')]);
    await expect(opened.getByRole('heading', { name: 'House rules' })).toBeVisible();
  });
});

test.describe('in the portal', () => {
  test('a login leads back to the page that asked for it; details are changed; signing out ends it', async ({ portal, site }) => {
    const { email } = await newAccount(site, {}, { phone: '+61 7 3123 4567' });
    const page = await portal(null, '/house-rules');
    await page.goto('/user#addresses');
    await expect(loginForm(page)).toBeInViewport();
    await loginForm(page).click({ position: { x: 2, y: 2 } });
    await expect(page.getByRole('alert')).toHaveCount(0);
    // force skips Playwright's own checks on whether the button can take a click, so it is pressed
    // although consent is still missing. The click in the corner of the form just before must not
    // raise the alert; this one must.
    await page.getByRole('button', { name: 'Login', exact: true }).click({ force: true });
    await expect(page.getByRole('alert')).toHaveText('Please switch on your consent to log in.');
    await logIn(page, email);
    await expect(page).toHaveURL('/user#addresses');
    // One step back has to reach the page from before /user. If the login had left an entry of its
    // own in the history, Back would show that instead.
    await page.goBack();
    await expect(page).toHaveURL('/house-rules');
    await page.goForward();
    // document.cookie leaves out cookies marked HttpOnly. Empty here although somebody is signed
    // in, it shows that scripts cannot read the session, and the null shows that the portal does
    // not store the token as the app does.
    expect(await page.evaluate(() => [document.cookie, localStorage.getItem('VESKA.jwtToken')])).toEqual(['', null]);

    await page.getByLabel('First name').fill('Ada');
    await press(page, 'Update Details'); // With the stored number, which the form would not take.
    await expect(page.getByText('Your details have been updated.')).toBeVisible();
    await expect(page.getByRole('banner')).toContainText('Ada');
    await page.getByLabel('Phone').fill('09 1234 5678');
    await press(page, 'Update Details');
    await expect(page.getByText('Must be a valid phone number')).toBeVisible();
    await page.getByLabel('Phone').fill('0412 345 678');
    await press(page, 'Create');
    await page.locator('.address-editor').getByLabel('Suburb').fill('Tallow Bay');
    // Only the first request for the address is cut off. The second Update Details then has to
    // finish the work, and the single "New address" after the reload shows that the failed attempt
    // neither lost the address nor doubled it.
    await page.route('**/corememberaddress/**', route => route.abort(), { times: 1 });
    await press(page, 'Update Details'); // It takes an address along that is still open.
    await expect(page.getByText('An unknown error has occurred.')).toBeVisible();
    await page.getByLabel('Phone').fill('+86 139 1234 5678');
    await press(page, 'Update Details');
    await expect(page.getByText('Your details have been updated.')).toBeVisible();
    await page.reload();
    await expect(page.getByLabel('Phone')).toHaveValue('+86 139 1234 5678');
    await expect(page.getByRole('option', { name: 'New address' })).toHaveCount(1);

    await press(page, 'Ada Kim');
    await press(page, 'Sign out');
    await expect(loginForm(page)).toBeVisible();
    await page.goto('/user');
    await expect(page).toHaveURL(/\/login/);
  });

  test('signing in as somebody else takes the former person off every other tab; signing in again does not', async ({
    portal,
    site,
    context,
  }) => {
    const [first, second] = [await newAccount(site), await newAccount(site)];
    const page = await portal(first.email, '/user');
    await page.getByLabel('Last name').fill('Half typed');
    const other = await context.newPage();
    // The first round signs in the same person again, and the half typed name must outlive it,
    // which the start of the second round checks. The second round signs in somebody else, after
    // which the waiting page must fall back to the login form.
    for (const { email } of [first, second]) {
      await expect(page.getByLabel('Last name')).toHaveValue('Half typed');
      await other.goto('/login');
      await logIn(other, email);
      await expectLoggedIn(other, email);
    }
    await expect(loginForm(page)).toBeVisible();
  });

  test('whoever signs in on one tab goes on in all that wait at the login, but never round in circles', async ({
    portal,
    site,
    context,
  }) => {
    const { email } = await newAccount(site);
    const page = await portal(null, '/whats-on');
    await page.getByRole('link', { name: 'Sign in' }).click();
    const [other, plain] = [await context.newPage(), await context.newPage()];
    await other.goto('/user#addresses');
    await expect(loginForm(other)).toBeVisible();
    await plain.goto('/login');
    await expect(loginForm(plain)).toBeVisible();
    await logIn(page, email);
    // This tab asked for no particular page, so leaving the login is all that can be expected of
    // it; the other two must each arrive at the address they came from.
    await expect(plain).not.toHaveURL(/login/);
    await expect(page).toHaveURL('/whats-on');
    await expect(other).toHaveURL('/user#addresses');

    // A server may send whoever may not see a page to the login, too, by its answer or by a script.
    const login = '/login?url=%2Fcontact';
    for (const answer of [
      { status: 302, headers: { location: login } },
      { contentType: 'text/html', body: `<script>location = '${login}'</script>` },
    ]) {
      // In the second round both handlers match, and Playwright uses the one added last, so the
      // script answer replaces the redirect.
      await context.route('/contact', route => route.fulfill(answer));
      // The signed-in visitor is sent from the login to /contact at once, so the request is waited
      // for from before the visit, and goto returns at commit because the page may be left before
      // it has loaded. Once /contact has sent the visitor back, the form must stay instead of
      // sending them on again.
      const refused = page.waitForRequest('/contact');
      await page.goto(login, { waitUntil: 'commit' });
      await refused;
      await expect(loginForm(page)).toBeVisible();
    }
  });

  test('a logout asks first when it would take what was typed off another tab', async ({ portal, site, context }) => {
    const { email } = await newAccount(site, {}, { firstname: 'Ada', lastname: 'Kim' });
    const page = await portal(email, '/user');
    await page.getByLabel('Last name').fill('Half typed');
    const other = await context.newPage();
    await other.goto('/user');
    // After No both tabs must be as before: the second round finds the typed name still there and
    // can sign out anew. Only Yes brings both to the login form.
    for (const choice of ['No', 'Yes']) {
      await expect(page.getByLabel('Last name')).toHaveValue('Half typed');
      await press(other, 'Ada Kim');
      await press(other, 'Sign out');
      await expect(other.getByRole('dialog')).toContainText('entered in another tab');
      await press(other, choice);
    }
    for (const tab of [page, other]) await expect(loginForm(tab)).toBeVisible();
  });

  test('a page that Back shows as it was left asks who is signed in by now', async ({ portal, site, context }) => {
    const { email } = await newAccount(site);
    const page = await portal(email, '/user');
    // The page stays on screen while its cookies go, so it cannot know that nobody is signed in
    // until it asks the server again.
    await context.clearCookies();
    // The headless browser keeps no page for Back, so it is only told that it has.
    await page.evaluate(() => dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
    await expect(loginForm(page)).toBeVisible();
  });

  test('a login tile leads on to a page that only members may see', async ({ portal, site }) => {
    const admin = await site.as('admin@example.com');
    const slug = `members-${randomUUID()}`;
    // Comes before the page with the tile, whose redirect needs this id. The random part of the
    // slug keeps it apart from pages made by other runs on the same site.
    const { id } = await admin('POST', '/admin/core/corepage/api', { name: 'For members', slug, show: 0, security_scheme: 'members' });
    const page = await portal(null, `/${await makePage(site, { LoginTile: { _redirects: [{ group: 0, redirect: id }] } })}`);
    await page.locator('#LoginExtensionLoginEmail').fill('resident@example.com');
    await page.locator('#LoginExtensionLoginPassword').fill(seedPassword);
    await press(page, 'Login');
    await expect(page).toHaveURL(`/${slug}`);
  });

  test('a forgotten password is replaced through the outbox, with a link that works once', async ({ portal, site }) => {
    const { email } = await newAccount(site);
    const page = await portal(null, '/login');
    await press(page, 'Forgotten Password?');
    await page.getByLabel('Email').fill(email);
    await press(page, 'Send');
    await expect(page.getByText('a link to reset its password is on its way')).toBeVisible();

    // Opens the outbox for this address, follows the reset link and saves the given password. One
    // mail serves all three calls: "eleven long" has 11 characters, one too few, and its refusal
    // must not use up the link; newPassword is taken; the third call finds the link spent.
    async function choose(password: string) {
      await page.goto(`/outbox?to=${email}`);
      await page.getByRole('link', { name: /reset_password/ }).click();
      for (const label of ['Password', 'Confirm Password']) await page.getByLabel(label, { exact: true }).fill(password);
      await press(page, 'Save Password');
    }
    await choose('eleven long');
    await expect(page.getByText('Your password must be at least 12 characters.')).toBeVisible();
    await choose(newPassword);
    await expect(page.getByText('Your password has been reset.').first()).toBeVisible();
    await choose('yet another password');
    await expect(page.getByText('This link has expired or has been used already.')).toBeVisible();

    await site.login(email, newPassword);
    // To a browser, an address that begins with two slashes names another host. The login must not
    // follow it and has to end at /user.
    await logIn(await portal(null, '/login?url=//elsewhere.example'), email, newPassword);
    await expect(page).toHaveURL('/user');
  });

  test('somebody who must choose a new password gets no session until they have', async ({ portal, site }) => {
    const { email } = await newAccount(site, { reset_password_next_login: 1 });
    const page = await portal(null, '/login');
    await logIn(page, email);
    await expect(page.getByRole('heading', { name: 'Reset Password' })).toBeVisible();
    await expectLoggedIn(page, null);
  });

  test('a code by text message is set up; closing the dialog empties the form', async ({ portal, site }) => {
    const { email } = await newAccount(site, {}, { two_factor_auth_enabled: 1 });
    const page = await portal(null, '/login');
    await logIn(page, email);
    // Closing the dialog abandons the login half way. The password must not be left standing in
    // the form, so the whole login is done again before the code is set up.
    await press(page, 'Close');
    await expect(page.locator('#LoginExtensionLoginPassword')).toHaveValue('');
    await logIn(page, email);
    await press(page, 'SMS Code');
    await press(page, 'Send Code');
    await expect(page.getByText('Please enter your mobile number.')).toBeVisible();
    await page.getByLabel('Mobile number').fill('0412 000 111');
    await press(page, 'Send Code');
    await expect(page.getByText('that was sent to your phone')).toBeVisible();
    // The number was typed with blanks but is looked up as bare digits, the form in which the
    // outbox has to hold it. The code is the first six characters of the message.
    const [text] = await site.outbox({ to: '0412000111' });
    await page.getByPlaceholder('Code').fill(text!.body.slice(0, 6));
    await press(page, 'Confirm');
    await expectLoggedIn(page, email);
  });

  test('the registration tile registers, sends a reset link, and logs in past the terms', async ({ portal, site }) => {
    await offerRegistration(site);
    const page = await portal(null, '/register');
    const email = `tile${Date.now()}@example.com`;
    // The keys are the ends of the field ids, as in #CoreRegistrationTileFirstname. The address
    // belongs to an existing account, so that the first attempt is refused and the typed values
    // remain.
    const typed = { Firstname: 'Noa', Lastname: 'Kim', Email: 'admin@example.com', Password: newPassword, ConfirmPassword: newPassword };
    for (const [id, text] of Object.entries(typed)) await page.locator(`#CoreRegistrationTile${id}`).fill(text);
    await page.getByRole('checkbox').check();
    await press(page, 'Register');
    await expect(page.locator('#CoreRegistrationTile')).toContainText('This email address is already in use.');
    // Closing with runBeforeUnload gives the page the chance to object and does not wait for the
    // outcome. The dialog has to be dismissed, which means staying, or the rest of the test would
    // have no page left.
    const asked = page.waitForEvent('dialog', { timeout: 5000 });
    await page.close({ runBeforeUnload: true });
    await (await asked).dismiss(); // What was refused is still there to lose.
    await page.locator('#CoreLoginTileEmail').fill(email);
    await page.locator('#CoreLoginTilePassword').fill('not the password');
    await page.keyboard.press('Enter');
    await expect(page.getByText('That email and password do not match')).toBeVisible();
    await expect(page.locator('#CoreLoginTilePassword')).toBeFocused(); // Not what is wrong with the registration.
    await page.locator('#CoreRegistrationTileEmail').fill(email);
    await press(page, 'Register');
    await press(page, 'Decline');

    await expect(page.locator('#CoreRegistrationTileEmail')).toHaveValue(''); // Sent again, it could only be refused.
    await expect(page.locator('#CoreLoginTileEmail')).toHaveValue(email);
    await page.getByRole('link', { name: 'Forgotten Password?' }).click();
    await press(page, 'Send email');
    await page.locator('#CoreLoginTileEmail').fill(email);
    // An exact count: a second message to this address, from the registration or from a repeated
    // sending, fails here just as none would.
    expect(await site.outbox({ to: email })).toHaveLength(1);
    await page.locator('#CoreLoginTilePassword').fill(newPassword);
    await page.keyboard.press('Enter');
    // The terms come up again because they were declined after the registration, which
    // nevertheless left an account that can log in.
    await press(page, 'Accept');
    await expect(page).toHaveURL('/user');
  });
});
