/*
 * Tests the housing lookups over requests to a small seeded firm, with a different login for each
 * case. The answers depend on state that changes along the way: a reset password, a setting of the
 * property, a known housing site.
 */
import { expect, test } from 'vitest';
import { firmForTest, logins } from '../testing/small-firm';

test('where somebody lives is told once, right after their new password, and never on a mere question', async () => {
  const { site, near } = firmForTest('visitor');
  const email = logins.resident;
  const look = async () => (await site.request('GET', `/custom/corvanta/corvantastudent/student_by_email?email=${email}`)).body;
  const reset = (more = {}) => site.request('POST', '/custom/corvanta/corvanta/resetPassword', { email, ...more });
  const choose = (hash: string) =>
    reset({ confirm_reset: 1, hash, password: 'a long new password', confirm_password: 'a long new password' });
  site.seed.save('Corvanta.Property', { colour: '#55077d' }, near.Property);

  await reset();
  // A wrong hash must not release the look either, so the query after it still gets an empty
  // object.
  await choose('a guess');
  expect(await look()).toEqual({});
  // The right hash is read from the mail that the reset put into the outbox.
  await choose(/hash=([\w-]+)/.exec(site.server.outbox.list({ to: email })[0]!.body)![1]!);
  // The calls run in the order of the array: the first uses up the one telling, the second gets
  // nothing.
  expect([await look(), await look()]).toEqual([{ colour: '#55077d' }, {}]);
});

test("only residents of a property that has one get the housing portal's link", async () => {
  const { site, near, as } = firmForTest('resident');
  const ask = () => site.request('GET', '/custom/corvanta/corvantastudent/getLink/');
  expect((await ask()).status).toBe(404);
  site.seed.save('Corvanta.Property', { show_starrez_section: 1 }, near.Property);
  expect((await ask()).body.link).toMatch(/^https:.*site/);
  as('visitor');
  expect((await ask()).status).toBe(401);
});

test('staff learn the name of a category at a known housing site', async () => {
  const { site, as } = firmForTest('staff');
  site.seed.insert('Corvanta.StarrezDatabase', { subdomain: 'north', token: 'unused' });
  const ask = (path: string) => site.request('GET', `/custom/corvanta/corvantaproperty/getCategory/${path}`);
  const answers = await Promise.all(['12/north', '13/north', '12/south'].map(ask));
  // 12 is a listed category and north a known site. Category 13 is not listed and south is not
  // known, and both give an empty text, not an error.
  expect(answers.map(({ body }) => body)).toEqual(['Undergraduate residences', '', '']);
  as('resident');
  expect((await ask('12/north')).status).toBe(403);
});
