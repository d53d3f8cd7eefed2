/*
 * Checks which page a person of group 5 lands on after a login, and which addresses are turned
 * down as paths of this site.
 */
import { expect, test } from 'vitest';
import { isSitePath, landingPage, type Redirect } from './redirect';

const row = (group: number | string, slug?: string) => ({ group, _redirect: slug ? { slug } : null });

// The first matching row decides, even without a slug: row(5) ends the search at /user although a
// home row follows.
test.each<[Redirect | undefined, string]>([
  [[row('5', 'staff'), row(0, 'home')], '/staff'],
  [[row(0, 'home'), row(5, 'staff')], '/home'],
  [[row(6, 'managers'), row(0, 'home')], '/home'],
  [[row(6, 'managers')], '/user'],
  [[row(5), row(0, 'home')], '/user'],
  [[row(0, '/elsewhere.example')], '/user'],
  ['/events?page=2', '/events?page=2'],
  [undefined, '/user'],
])('with %j somebody of group 5 lands on %s', async (redirect, target) => {
  expect(await landingPage(redirect, [{ id: 5 }])).toBe(target);
});

test.each(['//elsewhere.example', '/\\elsewhere.example', '/\t/elsewhere.example', 'https://elsewhere.example', 'javascript:1', 'events'])(
  '%j is no path of this site',
  address => expect(isSitePath(address)).toBe(false),
);
