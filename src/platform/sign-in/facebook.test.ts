/*
 * Checks that reported scopes decide by themselves, and that Facebook's own list counts only when
 * they are empty, as text or as a list.
 */
import { expect, test } from 'vitest';
import { checkFacebookPermissions, type Facebook } from './facebook';

test.each([
  ['public_profile,email', 'declined', true],
  [['public_profile'], 'granted', false],
  ['', 'granted', true],
  [[], 'declined', false],
])('scopes %j, and the email %s when Facebook is asked: %s', async (scopes, status, isEnough) => {
  // In the second row this list would be enough, so `false` proves that it was not used.
  const data = [
    { permission: 'public_profile', status: 'granted' },
    { permission: 'email', status },
  ];
  const facebook: Facebook = { init() {}, login() {}, api: (_, answered) => answered({ data }) };
  expect(await checkFacebookPermissions(facebook, scopes)).toBe(isEnough);
});
