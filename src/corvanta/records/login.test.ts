/*
 * Takes the login records through signing in, logging out and asking for a reset, against a test
 * server. The requests show which address each step uses, and `memberRecords` shows what an answer
 * leaves behind and when that ends. Storage is emptied before each sign-in, so that no earlier
 * session plays a part.
 */
import { expect, test, vi } from 'vitest';
import { logins, smallFirm } from '../../../server/corvanta/testing/small-firm';
import { seedPassword, serverForTest } from '../../../server/testing';
import { configure } from '../../lib/config';
import { logoutUser, session } from '../../lib/session';
import { finishLogin, sendRecovery, signInWithCredentials } from '../../lib/session/account';
import { emptyStorage } from '../../lib/session/testing/storage';
import { Model } from '../model';
import { memberRecords } from '.';

vi.mock('../../lib/views', async original => ({ ...(await original()), showMessage: vi.fn(), hideMessage: vi.fn() }));

test("the product's form signs in at the one address for it; saved by itself, its record goes to its own", async () => {
  const site = serverForTest();
  smallFirm(site.seed);
  emptyStorage();
  configure({ isApp: true });
  const values = { email: logins.resident, password: seedPassword };
  // The same values go out twice: first through the session's sign-in, then through the record's
  // own `save`. The order of the two addresses below follows from that.
  await signInWithCredentials(new Model.UserLogin(values));
  await new Model.UserLogin(values).save();
  expect(site.requests.filter(({ method }) => method === 'POST').map(({ address }) => address)).toEqual([
    '/feature/core/core/login/local',
    '/feature/corvanta/corvanta/login',
  ]);
});

test('the answer to a login turns what the member is into records, until the logout', async () => {
  smallFirm(serverForTest().seed);
  emptyStorage();
  configure({ isApp: true });
  const login = new Model.UserLogin({ email: logins.resident, password: seedPassword });
  const answer = await signInWithCredentials(login);
  // Put in by hand before `finishLogin`, which has the entries bound: "Student" names an entity,
  // "Stranger" none and so must come through unchanged.
  answer._member!._is_members = [{ member_id: answer._member!.id, is_member_model: 'Student' }, { is_member_model: 'Stranger' }];
  await finishLogin(login, answer);

  const [student, stranger] = login.attributes._member._is_members;
  expect([student instanceof Model.Student, stranger]).toEqual([true, { is_member_model: 'Stranger' }]);
  // One entry yields two records, so that a change to the one in the answer does not reach the one
  // in the map.
  expect(memberRecords.get('Student')).not.toBe(student);
  expect(memberRecords.get('Student')!.get('member_id')).toBe(session.member.id);
  expect(login.get('password')).toBeNull();
  await logoutUser({ evenWhileSyncing: true });
  expect(memberRecords.size).toBe(0);
});

test('a reset needs only the address, and tells a visitor nothing about the member', async () => {
  const site = serverForTest();
  const forgot = new Model.UserForgot({ email: logins.member });
  expect(await sendRecovery(forgot)).toBe(true);
  // The list must hold exactly this one request, though its body may have more fields than
  // `reset`.
  expect(site.requests).toMatchObject([{ method: 'POST', address: '/custom/corvanta/corvanta/resetPassword', body: { reset: true } }]);
  expect(site.server.outbox.list({ to: logins.member })).toHaveLength(1);
  // Without a `_member`, the handler for `sync` returns early and binds nothing.
  expect(forgot.attributes._member).toBeUndefined();
});
