/*
 * Checks how sessions begin, are renewed and end, and which requests may use them, by sending
 * requests to a test server. A typical test logs in, changes something about the account, the
 * clock or the headers, and then asks with `statusWith` whether the token or cookie still counts:
 * 200 if so, 401 if not. The rest covers the limit on wrong passwords and what happens when a
 * password changes while a request is under way.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { seedPassword } from '../testing';
import { days, minutes } from './durations';
import { closeSessionsOf } from './sessions';
import { bearer, email, ownMember, siteForTest } from './testing';

// `wait` replaces the clock, which would otherwise stay shifted for the tests that follow.
afterEach(() => vi.useRealTimers());
/**
 * Sets only the date, as no fake timers are on, so real timeouts and the server's own work go on.
 * Waits add up, because each starts from the date set before.
 */
const wait = (time: number) => vi.setSystemTime(Date.now() + time);
/**
 * The `name=value` part alone, ready to be sent back as a `cookie` header, or an empty string if
 * the answer sets none.
 */
const cookieOf = ({ headers }: { headers: Headers }) => headers.get('set-cookie')?.split(';')[0] ?? '';

test('a login answers the account and its tokens, of which the database holds none', async () => {
  const site = siteForTest();
  const answer = await site.login({ email: ' Resident@Example.com ' });
  expect(answer.body).toMatchObject({ email, _member: { firstname: 'Mia' }, _groups: [{ name: 'Members' }], isGod: false });
  expect(answer.body).not.toHaveProperty('password');
  expect(answer.headers.get('set-cookie')).toMatch(/HttpOnly; SameSite=Lax/);

  // Both tables are searched as one text, so a secret would be found in whatever column it stood.
  const rows = JSON.stringify(['sessions', 'plugin_core_users'].map(table => site.server.database.all(`SELECT * FROM ${table}`)));
  for (const secret of [seedPassword, answer.body.jwtToken, answer.body.refreshToken, cookieOf(answer).split('=')[1]]) {
    expect(rows).not.toContain(secret);
  }
});

test('an access token expires, and a refresh token buys the next pair once', async () => {
  const site = siteForTest();
  const { jwtToken, refreshToken } = (await site.login()).body;
  expect(await site.statusWith(bearer(jwtToken))).toBe(200);
  expect(await site.statusWith(bearer(refreshToken))).toBe(401);
  // Longer than the 15 minutes of an access token and shorter than the 60 days of a refresh token,
  // so just the first has run out.
  wait(days(21));
  expect(await site.statusWith(bearer(jwtToken))).toBe(401);

  const next = (await site.refresh(refreshToken)).body;
  expect(await site.statusWith(bearer(next.token))).toBe(200);
  expect((await site.refresh(refreshToken)).status).toBe(401);
  // The second pair was made on day 21 and its refresh token lasts until day 81. This makes it day
  // 82.
  wait(days(61));
  expect((await site.refresh(next.refresh_token)).status).toBe(401);
});

type Site = ReturnType<typeof siteForTest>;
// Each row is one way to end a session. The login comes first and the action second, so the tokens
// were good until then.
test.each<[string, (site: Site, refreshToken: string) => unknown]>([
  ['a logout', (site, token) => site.request('GET', '/feature/core/core/logout', undefined, bearer(token))],
  ['switching the account off', site => site.changeUser({ active: 0 })],
  ['switching the member off', site => site.changeMember({ active: 0 })],
  [
    'deleting the member',
    site => {
      // The administration's address needs an administrator, so the requests that follow come from
      // one. The final checks are about the resident's tokens all the same.
      site.as('admin@example.com');
      return site.request('DELETE', `/admin/core/coremember/api/${site.user.member_id}`);
    },
  ],
  [
    'giving the login to another member',
    site => site.changeUser({ member_id: site.server.records('Core.Member').save({ firstname: 'Mia', lastname: 'Lowe', email }).id }),
  ],
  ['taking the login from the member', site => site.changeMember({ user_id: null })],
  [
    'a new password from an administrator',
    site => {
      site.as('admin@example.com');
      return site.request('PUT', `/admin/users/api/${site.user.id}`, { password: 'another long password' });
    },
  ],
])('%s ends both tokens', async (_, end) => {
  const site = siteForTest();
  const { jwtToken, refreshToken } = (await site.login()).body;
  await end(site, refreshToken);
  expect([await site.statusWith(bearer(jwtToken)), (await site.refresh(refreshToken)).status]).toEqual([401, 401]);
});

// The rows differ in the length they announce and in the address, since neither may decide when
// the sender is looked up. The body is the same 21 bytes in each.
test.each([
  ['a large one', { 'content-length': '2000000' }, ownMember],
  ['one of unknown length', {}, ownMember],
  ['one to the administration', { 'content-length': '100' }, '/admin/core/coremember/api'],
])('a request counts for whoever its sender is when its body has come: %s', async (_, length, address) => {
  const site = siteForTest();
  const sender = site.as('admin@example.com')!;
  const { jwtToken } = (await site.login({ email: sender.email })).body;
  const headers = { 'content-type': 'application/json', ...bearer(jwtToken), ...length };
  // A body that the test writes piece by piece, so that it can change the account between two
  // pieces.
  const body = new TransformStream<Uint8Array, Uint8Array>();
  const writer = body.writable.getWriter();
  // Not awaited here: the answer waits for the end of the body, which is written further down.
  // Node asks for `duplex: 'half'` when a body is a stream.
  const answer = site.server.app.request(`${address}/${sender.member}`, {
    method: 'PUT',
    headers,
    body: body.readable,
    duplex: 'half',
  } as RequestInit);
  await writer.write(Buffer.from('{"firstname":'));
  // The token was good when the headers came. From here on the password is new and the session
  // gone, so a server that had settled the sender at the start would still save the name.
  site.server.records('Core.User').save({ password: 'another long password' }, sender.user);
  closeSessionsOf(site.server.database, sender.user);
  await writer.write(Buffer.from('"Thief"}'));
  await writer.close();
  expect((await answer).status).toBe(401);
});

test('a login with the old password is refused when that changes while it is being checked', async () => {
  const site = siteForTest();
  const login = site.login();
  // A row in `attempts` shows that the login has been counted and is on its way to the password
  // check. Polling each millisecond leaves time to change the password before that check ends.
  await vi.waitUntil(() => site.server.database.get('SELECT 1 FROM attempts'), { interval: 1, timeout: 15_000 });
  site.changeUser({ password: 'another long password' });
  expect((await login).status).toBe(403);
});

test('who changes their password stays logged in there, and nowhere else', async () => {
  const site = siteForTest();
  // Two logins of one person make two sessions. The password is changed with the first, which has
  // to outlive the second.
  const [here, elsewhere] = [bearer((await site.login()).body.jwtToken), bearer((await site.login()).body.jwtToken)];
  const password = 'another long password';
  await site.request('PUT', `${ownMember}/${site.user.member_id}`, { password, confirm_password: password }, here);
  expect([await site.statusWith(here), await site.statusWith(elsewhere), (await site.login({ password })).status]).toEqual([200, 401, 200]);
});

test("X-Member must be the caller's own", async () => {
  const site = siteForTest();
  const token = bearer((await site.login()).body.jwtToken);
  const { member_id } = site.user;
  expect(await site.statusWith({ ...token, 'x-member': String(member_id) })).toBe(200);
  // The neighbouring id stands for somebody else's member. It gives 403, as the caller is known
  // but may not act for that member, while the header without a token gives 401.
  expect(await site.statusWith({ ...token, 'x-member': String(member_id - 1) })).toBe(403);
  expect(await site.statusWith({ 'x-member': String(member_id) })).toBe(401);
});

// The cookie is meant for the portal's pages. The last row has the same origin as they do, and is
// told apart by its `referer` alone: the app has to use its tokens.
test.each([
  ['a page of the portal', { 'sec-fetch-site': 'same-origin' }, 200],
  ['another site', { 'sec-fetch-site': 'cross-site' }, 401],
  ['another port of this host', { 'sec-fetch-site': 'same-site' }, 401],
  ['a form of another site', { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'document' }, 401],
  ['another site in an old browser', { origin: 'https://elsewhere.example' }, 401],
  ['the app', { 'sec-fetch-site': 'same-origin', referer: 'http://localhost/app/' }, 401],
])('a change with the cookie from %s', async (_, from, status) => {
  const site = siteForTest();
  const cookie = cookieOf(await site.login());
  expect((await site.request('PUT', `${ownMember}/${site.user.member_id}`, { phone: '1' }, { cookie, ...from })).status).toBe(status);
});

test('another site can neither log a visitor in nor out', async () => {
  const site = siteForTest();
  const crossSite = { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'document' };
  // The email and password are right here, so it is the origin of the request that keeps the
  // cookie from being set.
  expect(cookieOf(await site.login({}, 'local', crossSite))).toBe('');
  const cookie = cookieOf(await site.login());
  await site.request('GET', '/feature/core/core/logout', undefined, { cookie, ...crossSite });
  // The logout from the other site must have left the session open. Without this check the 401 at
  // the end would prove nothing.
  expect(await site.statusWith({ cookie })).toBe(200);
  await site.request('POST', '/logout', undefined, { cookie });
  expect(await site.statusWith({ cookie })).toBe(401);
});

test('guesses are limited, also side by side, and tell nobody who has an account', async () => {
  const site = siteForTest();
  expect((await site.login({ email: 'nobody@example.com' })).body).toEqual((await site.login({ password: 'wrong' })).body);
  const guesses = await Promise.all(Array.from({ length: 14 }, (_, guess) => site.login({ password: `guess ${guess}` })));
  // With the wrong password above, this account has had 1 + 14 = 15 tries. Five refusals leave ten
  // that were checked, which would be more if tries were counted only after the slow check.
  expect(guesses.filter(({ status }) => status === 429)).toHaveLength(5);
  expect((await site.login()).body.message).toBe('Too many attempts. Please try again in 15 minutes.');
  wait(minutes(16));
  expect((await site.login()).status).toBe(200);
});

test('nobody waits for a page while the passwords of many are checked', async () => {
  const site = siteForTest();
  let checked = 0;
  // Started without waiting, so that the page has to compete with 40 password checks. Each login
  // has its own address, so none meets the limit for a single account.
  const logins = Array.from({ length: 40 }, (_, stranger) => site.login({ email: `${stranger}@example.com` }).then(() => checked++));
  await site.request('GET', '/login', undefined, { 'accept-encoding': 'gzip' });
  expect(checked).toBeLessThan(20);
  // Lets the remaining logins finish before the test ends.
  await Promise.all(logins);
});

test('whoever gets a new password after too many wrong tries can sign in with it at once', async () => {
  const site = siteForTest();
  for (let guess = 0; guess < 11; guess++) await site.login({ password: `guess ${guess}` });
  expect((await site.login()).status).toBe(429);
  const password = 'a new long password';
  // The clock is not moved, so it is the new password that lifts the limit, not the passing of
  // time.
  site.changeUser({ password });
  expect((await site.login({ password })).status).toBe(200);
});

test("a device is registered for the caller's own member only", async () => {
  const site = siteForTest();
  const register = async (member: number) => (await site.request('GET', `/custom/core/core/registerPushEndpoint/${member}?token=a`)).status;
  expect(await register(site.user.member_id)).toBe(401);
  site.as(email);
  expect([await register(site.user.member_id), await register(site.user.member_id - 1)]).toEqual([200, 403]);
});
