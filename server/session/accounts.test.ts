/*
 * Plays account flows over HTTP, from password resets and registrations to provider sign-in and
 * the cookie's attributes, against a fresh site per test. Requests go in as a browser or app would
 * send them, and the answers' status, body and headers are compared. Links are taken from the last
 * one the site sent, so a test has to read a link before it causes another. Records and settings
 * are changed directly on the site where a flow needs a certain state first, and expiry is reached
 * by moving the clock.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { seedPassword } from '../testing';
import { days, hours } from './durations';
import { bearer, email, siteForTest } from './testing';

// A moved clock or a stubbed client id would otherwise reach the tests that follow.
afterEach(() => {
  // `vi.setSystemTime` replaces the date even where no fake timers were asked for; this brings the
  // real one back.
  vi.useRealTimers();
  vi.unstubAllEnvs().unstubAllGlobals();
});

const password = 'a new and long password';

describe('a forgotten password', () => {
  // Gives a site whose last link resets the password of `email`, and a `reset` that answers only
  // the status.
  async function siteWithLink() {
    const site = siteForTest();
    const ask = (address: string) => site.request('PUT', '/feature/users/api/0', { email: address, password: 'reset', reset: true });
    // Both answers must be alike, so that nobody learns which addresses have an account. The
    // unknown address is asked for first, which leaves the link of `email` as the last one.
    expect((await ask('nobody@example.com')).body).toEqual((await ask(email)).body);
    const link = Object.fromEntries(site.lastLink().searchParams);
    // `more` is spread last, so a test can replace any part of what the link carried, such as its
    // hash or address.
    const reset = async (more = {}) =>
      (await site.request('PUT', '/feature/users/api/0', { ...link, confirm_reset: true, password, confirm_password: password, ...more }))
        .status;
    return { ...site, reset };
  }

  test('is replaced by the link once, which ends the old sessions', async () => {
    const site = await siteWithLink();
    const { jwtToken } = (await site.login()).body;
    // A refused password does not use up the link: the next reset still answers 200.
    expect(await site.reset({ password: 'too short', confirm_password: 'too short' })).toBe(422);
    // The entries are awaited in order, so 200 is the first use of the link and 410 the second.
    expect([await site.reset(), await site.reset()]).toEqual([200, 410]);
    expect([(await site.login()).status, (await site.login({ password })).status]).toEqual([403, 200]);
    expect(await site.statusWith(bearer(jwtToken))).toBe(401);
  });

  test('that must be changed leaves its session good for nothing else', async () => {
    const site = siteForTest();
    site.changeUser({ reset_password_next_login: 1 });
    const { body, headers } = await site.login();
    // Only the name and value before the first semicolon go back to the server; the attributes
    // after it are for the browser.
    const cookie = headers.get('set-cookie')!.split(';')[0]!;
    expect([await site.statusWith(bearer(body.jwtToken)), await site.statusWith({ cookie })]).toEqual([403, 401]);
    // The same cookie that was just refused elsewhere does open the page for the new password.
    expect((await site.request('GET', body.reset_password_link, undefined, { cookie })).status).toBe(200);
  });

  test('stays when the link went to an address that has been put right since', async () => {
    const site = await siteWithLink();
    site.changeMember({ email: 'right@example.com' });
    expect(await site.reset({ email: 'right@example.com' })).toBe(410);
  });

  test('stays when the link is wrong, for somebody else or too old', async () => {
    const site = await siteWithLink();
    expect([await site.reset({ hash: '' }), await site.reset({ email: 'admin@example.com' })]).toEqual([410, 410]);
    vi.setSystemTime(Date.now() + hours(2));
    expect(await site.reset()).toBe(410);
  });
});

describe('a registration', () => {
  const newcomer = { email: 'new@example.com', password, tc_checked: 1, _member_id: { firstname: 'Noa', lastname: 'Kim' } };
  // `more` replaces whole fields. A nested `_member_id` is not merged, so a test that adds to it
  // must spread the newcomer's own first.
  const register = (site: ReturnType<typeof siteForTest>, more = {}) =>
    site.request('POST', '/feature/users/api', { ...newcomer, ...more });
  const login = async (site: ReturnType<typeof siteForTest>) => (await site.login({ ...newcomer, accepted_eula: 1 })).body;

  function siteOffering(settings = {}) {
    const site = siteForTest();
    site.changeSettings({ register_enable: 1, ...settings });
    return site;
  }

  test('chooses neither its groups, nor its member, nor whether it is approved', async () => {
    const site = siteOffering({ registration_status: 2 });
    // Everything a newcomer may not decide is sent along. The account still starts inactive, and
    // later shows one group and a new member tied to this user.
    const { id } = (await register(site, { active: 1, groups: [1], member_id: 1, _member_id: { ...newcomer._member_id, id: 1 } })).body;
    expect((await login(site)).type).toBe('AuthInactiveException');
    site.server.records('Core.User').save({ active: 1 }, id);
    expect(await login(site)).toMatchObject({ isGod: false, _groups: [{ name: 'Members' }], _member: { firstname: 'Noa', user_id: id } });
  });

  test('is confirmed behind its link where the site asks for that, and not by the mail program that opens it first', async () => {
    const site = siteOffering({ registration_status: 3 });
    await register(site);
    expect((await login(site)).type).toBe('AuthInactiveException');
    const { href } = site.lastLink();
    expect((await site.request('GET', href)).status).toBe(200);
    expect((await login(site)).type).toBe('AuthInactiveException');
    // Opening the link changed nothing; posting to it confirms. A second press is answered like
    // the first, so a double click shows no error.
    for (const _press of [1, 2]) expect((await site.request('POST', href)).status).toBe(303);
    expect(await login(site)).toHaveProperty('jwtToken');
  });

  test('is confirmed by a new password as well: its link went to the same address, and the first letter may be lost', async () => {
    const site = siteOffering({ registration_status: 3 });
    await register(site);
    // After four days the link no longer confirms, and its page points to the forgotten password
    // instead.
    vi.setSystemTime(Date.now() + days(4));
    expect((await site.request('GET', site.lastLink().href)).body.message).toContain('"Forgotten Password?"');
    const change = (sent: object) => site.request('PUT', '/feature/users/api/0', { email: newcomer.email, ...sent });
    await change({ reset: true });
    // The last link is now that of the reset, no longer that of the registration. Using its hash
    // also activates the account, as the login below shows.
    await change({ confirm_reset: true, hash: site.lastLink().searchParams.get('hash'), password, confirm_password: password });
    expect(await login(site)).toHaveProperty('jwtToken');
  });

  test.each(['Core.User', 'Core.Member'] as const)(
    'that was approved by hand stays switched off, whatever its link says: %s',
    async name => {
      const site = siteOffering({ registration_status: 3 });
      const { id, member_id } = (await register(site)).body;
      site.server.records('Core.User').save({ active: 1 }, id);
      site.server.records(name).save({ active: 0 }, name === 'Core.User' ? id : member_id);
      // Switching off the user reaches its member too, so both cases arrive here with an inactive
      // member.
      expect(site.server.records('Core.Member').get(member_id).active).toBe(0);
      expect((await site.request('GET', site.lastLink().href)).status).toBe(410);
      expect((await login(site)).type).toBe('AuthInactiveException');
    },
  );

  // Each row overrides part of a valid registration and names the field that must carry the error.
  // The first takes an address that already has an account; the fourth sends an id where the
  // member's own fields belong.
  test.each([
    [{ email }, 'email'],
    [{ password: 'short' }, 'password'],
    [{ tc_checked: 0 }, 'tc_checked'],
    [{ _member_id: 1 }, 'lastname'],
    [{ _member_id: { firstname: 'a'.repeat(2001), lastname: 'Kim' } }, 'firstname'],
  ])('with %j is refused at %s, and leaves no member behind', async (sent, field) => {
    const site = siteOffering();
    const members = site.server.records('Core.Member').count();
    expect((await register(site, sent)).body.errors).toHaveProperty(field);
    // The count is compared because user and member are made by one request: a refusal must undo
    // both.
    expect(site.server.records('Core.Member').count()).toBe(members);
  });

  test('needs no consent to terms whose page is not there', async () => {
    // No page has this id. On a site without this setting, the same unticked box is refused in the
    // table above.
    const site = siteOffering({ site_privacy_policy: 999 });
    expect((await register(site, { tc_checked: 0 })).status).toBe(200);
  });

  test('is refused where the site offers none', async () => {
    const site = siteForTest();
    site.changeSettings({ register_enable: 0 });
    expect((await register(site)).status).toBe(403);
  });
});

describe('a provider', () => {
  test('that stands in vouches only for who knows the password, and only as itself', async () => {
    vi.stubEnv('LINKEDIN_CLIENT_ID', 'stand-in');
    const site = siteForTest();
    // The token sits in the page as escaped JSON, hence `&quot;` in the pattern. Without a match
    // the answer is undefined, as for a wrong password.
    const tokenFor = async (typed: string) =>
      /token&quot;:&quot;([\w-]+)/.exec((await site.request('POST', '/sign-in/google', { email, password: typed })).body)?.[1];
    expect(await tokenFor('wrong')).toBeUndefined();
    const token = await tokenFor(seedPassword);
    // The token decides who signs in, not the address sent beside it: the administrator's is sent,
    // and the token's owner comes back.
    expect((await site.login({ email: 'admin@example.com', google_id_token: token }, 'google')).body.email).toBe(email);
    expect((await site.login({ linkedin_oauth_token: token }, 'linkedin')).status).toBe(403);
    expect((await site.login({}, 'google')).status).toBe(403);
    expect((await site.login({ facebook_user_id: '1' }, 'facebook')).status).toBe(404);
  });

  test('that stands in gives a token that belongs to the account, works once, and ends with a new password', async () => {
    const site = siteForTest();
    const token = async (address: string) =>
      /token&quot;:&quot;([\w-]+)/.exec(
        (await site.request('POST', '/sign-in/google', { email: address, password: seedPassword })).body,
      )![1];
    const login = (google_id_token?: string) => site.login({ google_id_token }, 'google');
    // Both tokens are fetched before anything changes: the first is for the moved address and for
    // reuse, the second stays unused until the password changes.
    const [first, second] = [await token(email), await token(email)];
    site.changeMember({ email: 'moved@example.com' });
    // Somebody else now has the old address, so a token looked up by address would open the wrong
    // account.
    site.seed.login({ email, firstname: 'Next', lastname: 'Owner' });
    expect((await login(first)).body.id).toBe(site.user.id);
    expect((await login(first)).status).toBe(403);
    site.changeUser({ password });
    expect((await login(second)).status).toBe(403);
  });
});

test.each([
  ['https', true],
  ['http', false],
])('where a proxy says that the browser speaks %s, its cookie keeps to https: %s', async (protocol, isSecure) => {
  // The origin changes along with the forwarded protocol, so that the two agree as they would
  // behind a real proxy.
  const { headers } = await siteForTest().login({}, 'local', { 'x-forwarded-proto': protocol, origin: `${protocol}://localhost` });
  expect(headers.get('set-cookie')!.includes('; Secure')).toBe(isSecure);
});
