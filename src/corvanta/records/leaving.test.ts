/*
 * Deletes one resident by either way, with and without a second role on the same member, and
 * compares the DELETE requests that reach the test server. The mocked `confirm` answers yes, so
 * nothing waits for a person.
 */
import { expect, test, vi } from 'vitest';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { recordOf } from '../../lib/data';
import '../model';
import { initialiseGlobals } from '../state';
import { remove } from '../tiles/residents/registration-steps';
import { destroyWithLogin } from './leaving';

vi.mock('../../lib/views', async real => ({ ...(await real<object>()), confirm: async () => true, showMessage() {} }));

const [member, resident] = ['DELETE /feature/core/coremember/api/', 'DELETE /feature/corvanta/corvantastudent/api/'];

test.each([
  ['in their row', 'works here too', remove, [resident]],
  ['in their row', 'only lives here', remove, [member, resident]],
  ['on their page', 'works here too', destroyWithLogin, [resident]],
  ['on their page', 'only lives here', destroyWithLogin, [`${resident} with login`]],
])('what is deleted %s, at any server, of a resident who %s', async (_, situation, end, expected) => {
  const { site, near, add, stored } = firmForTest('corporate');
  initialiseGlobals();
  const { member_id } = stored('Student', near.Student);
  // This row points at the same member but is no role in Corvanta, so `hasOtherRole` must not
  // count it.
  site.seed.insert('Core.ChatParticipant', { member_id, screen_name: 'mia' });
  if (situation === 'works here too') add('PelbrookStaff', { member_id });
  const asked = vi.spyOn(site.server.app, 'request');
  await end(await recordOf('Corvanta.Student', { id: near.Student }).fetch({ expand: ['member_id'] }));
  const deletions = asked.mock.calls.filter(([, request]) => request?.method === 'DELETE');
  // Both ways address the resident alike; only this header shows that the login goes too.
  const withLogin = (request?: RequestInit) => (new Headers(request?.headers).has('X-Member-delete') ? ' with login' : '');
  // The id at the end is cut off, so ".../api/12" matches ".../api/". Order counts: the member
  // goes before the resident.
  expect(deletions.map(([address, request]) => `DELETE ${String(address).replace(/\d+$/, '')}${withLogin(request)}`)).toEqual(expected);
});
