/*
 * Checks the second step of a login, by authenticator or text message, from setting it up to
 * losing the phone. `protectedSite` makes a site whose resident wants two factors, and its
 * `outcome` turns a login into one word: the type of the refusal, or "in". The tests run on a
 * clock that stands still unless they move it, because codes depend on the half minute.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { seed } from './seed';
import { bearer, ownMember, siteForTest } from './testing';
import { codeOf, stepAt } from './totp';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// The examples of RFC 6238, whose key is "12345678901234567890".
test.each([
  [59, '287082'],
  [1_111_111_109, '081804'],
  [20_000_000_000, '353130'],
])('at second %i an authenticator shows %s', (second, code) => {
  // `stepAt` takes milliseconds. Second 59 becomes 59,000, and 59,000 / 30,000 rounds down to step
  // 1.
  expect(codeOf('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ', stepAt(second * 1000))).toBe(code);
});

function protectedSite() {
  // Stops the clock, so that no half minute can end between making a code and sending it.
  vi.setSystemTime(Date.now());
  const site = siteForTest();
  site.changeMember({ two_factor_auth_enabled: 1 });
  const step = async (factor: string, sent = {}) => (await site.login(sent, `local/${factor}`)).body;
  const outcome = async (factor: string, sent = {}) => (await step(factor, sent)).type ?? 'in';

  async function setUpAuthenticator() {
    // A first request without a code is answered with a new key. The key counts as set up once a
    // code made from it comes back along with it.
    const { key } = (await step('googleAuthenticator')).data;
    const sent = { google_authenticator_key: key, google_authenticator_code: codeOf(key) };
    expect(await outcome('googleAuthenticator', { ...sent, google_authenticator_code: 'x' })).toBe('TwoFaSetupFailedException');
    expect(await outcome('googleAuthenticator', sent)).toBe('in');
    return key;
  }
  return { ...site, outcome, setUpAuthenticator };
}

test("an authenticator's code works once, with the password, and its key is not stored as it is", async () => {
  const site = protectedSite();
  expect((await site.login()).body.type).toBe('TwoFaRequiredException');
  const key = await site.setUpAuthenticator();
  // The code is worked out at each call, so it changes when the clock is moved.
  const withCode = (more = {}) => site.outcome('googleAuthenticator', { google_authenticator_code: codeOf(key), ...more });
  // The setup has already used the code of this half minute.
  expect(await withCode()).toBe('TwoFaFailedException');
  vi.setSystemTime(Date.now() + 30_000);
  // A wrong password must not use the code up: the same one lets the person in on the next line.
  expect(await withCode({ password: 'wrong' })).toBe('AuthInvalidCredentialsException');
  expect(await withCode()).toBe('in');
  expect(JSON.stringify(site.server.database.all('SELECT * FROM second_factors'))).not.toContain(key);
});

test.each([
  [1, 'in'],
  [2, 'TwoFaFailedException'],
  [-1, 'in'],
  [-2, 'TwoFaFailedException'],
])('a code that is %i steps old: %s', async (age, outcome) => {
  const site = protectedSite();
  const key = await site.setUpAuthenticator();
  // Twenty steps on, so that even a code two steps old is newer than the one used at setup. What
  // is refused here is refused for its age, not for having been used.
  vi.setSystemTime(Date.now() + 600_000);
  expect(await site.outcome('googleAuthenticator', { google_authenticator_code: codeOf(key, stepAt(Date.now()) - age) })).toBe(outcome);
});

test('the password alone sets up no other method and no other key, until two-factor login was switched off', async () => {
  const site = protectedSite();
  await site.setUpAuthenticator();
  // A key of the caller's choosing with a code that fits it. It must not take the place of the key
  // that was proven before.
  const own = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ';
  expect(await site.outcome('googleAuthenticator', { google_authenticator_key: own, google_authenticator_code: codeOf(own) })).toBe(
    'TwoFaFailedException',
  );
  expect(await site.outcome('sms', { sms_verify_phone: '0400000000' })).toBe('TwoFaOtherMethodException');
  // Plain objects inherit a property of this name, so a lookup by method name must not take it for
  // a method.
  expect(await site.outcome('constructor')).toBe('TwoFaRequiredException');

  // Switching off forgets the method that was set up, so after switching on again a person may
  // choose another.
  site.changeMember({ two_factor_auth_enabled: 0 });
  site.changeMember({ two_factor_auth_enabled: 1 });
  expect(await site.outcome('sms')).toBe('TwoFaSetupRequiredException');
});

test('where everybody needs a second factor, whoever has lost their phone can be helped too', async () => {
  vi.stubEnv('TWO_FACTOR', 'enabled');
  const site = protectedSite();
  // The member's own switch is off, so it is the site's mode that asks for the second factor here.
  site.changeMember({ two_factor_auth_enabled: 0 });
  await site.setUpAuthenticator();
  expect(await site.outcome('sms')).toBe('TwoFaOtherMethodException');
  // Saving the switch as off clears the method here too, although the site goes on asking for one.
  site.changeMember({ two_factor_auth_enabled: 0 });
  expect(await site.outcome('sms')).toBe('TwoFaSetupRequiredException');
});

test('a code by text message goes to the number that was proven, works once, and cannot be guessed', async () => {
  const site = protectedSite();
  const lastCode = () => ({ sms_verify_code: site.lastLetter().body.slice(0, 6) });
  expect(await site.outcome('sms', { sms_verify_phone: '0412 345 678' })).toBe('TwoFaSentException');
  // The number sent along with the code differs from the one that got the text. The login
  // succeeds, but that number must not be the one that is kept, as the next letter shows.
  expect(await site.outcome('sms', { sms_verify_phone: '0499999999', ...lastCode() })).toBe('in');
  expect(await site.outcome('sms', lastCode())).toBe('TwoFaFailedException');

  expect(await site.outcome('sms', { sms_verify_phone: '0499999999' })).toBe('TwoFaSentException');
  expect(site.lastLetter().to).toBe('0412345678');
  for (const guess of ['1', '2', '3', '4']) await site.outcome('sms', { sms_verify_code: guess });
  // After four wrong guesses even the right code is refused.
  expect(await site.outcome('sms', lastCode())).toBe('TooManyAttemptsException');
});

// Codes follow a change of phone if the former phone is the proven number, however it was written,
// and the new one can get texts. Otherwise they stay with the proven number.
test.each([
  ['0412 345 678', '0499 999 999', '0499999999'],
  ['+61 412 345 678', '0499 999 999', '0499999999'],
  ['0412 345 678', 'ask at the desk', '0412345678'],
  ['02 5550 1234', '0499 999 999', '0412345678'], // Texts never went to this one.
])('whose phone %s becomes %s gets codes at %s', async (former, phone, to) => {
  const site = protectedSite();
  site.changeMember({ phone: former });
  const own = { sms_verify_phone: '0412345678' };
  await site.outcome('sms', own);
  // The first login has the code sent, and this one uses it. That proves the number and gives the
  // token for the change below.
  const { body } = await site.login({ ...own, sms_verify_code: site.lastLetter().body.slice(0, 6) }, 'local/sms');
  await site.request('PUT', `${ownMember}/${site.user.member_id}`, { phone }, bearer(body.jwtToken));
  expect(await site.outcome('sms')).toBe('TwoFaSentException');
  expect(site.lastLetter().to).toBe(to);
});

test('the terms are asked before the code, and count as accepted only once the person is in', async () => {
  const site = protectedSite();
  // Without the seeded terms page there would be nothing to accept.
  seed(site.seed);
  site.changeUser({ accepted_eula: 0 });
  expect((await site.login()).body).toMatchObject({
    type: 'EulaNotAcceptedException',
    data: { eula: expect.stringContaining('Terms of use') },
  });
  expect((await site.login({ accepted_eula: 1 })).body.type).toBe('TwoFaRequiredException');
  // With the second factor off, the terms are asked again: the acceptance above was not kept,
  // because that login stopped at the code.
  site.changeMember({ two_factor_auth_enabled: 0 });
  expect((await site.login()).body.type).toBe('EulaNotAcceptedException');
  await site.login({ accepted_eula: 1 });
  expect((await site.login()).status).toBe(200);
});
