/*
 * Removes property managers through the real form and `removal`, then looks in the server's
 * records for what is left. The general manager has to stay; another manager goes, and their
 * portfolio passes on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { firmForTest, logins } from '../../../../server/corvanta/testing/small-firm';
import { recordOf } from '../../../lib/data';
import { setUser } from '../../../lib/session/session';
import { alert } from '../../../lib/views';
import { removal } from '../../management';
import '../../model';
import { PropertyManagerForm } from './property-manager-form';

// Every question is answered with yes, so only the form itself can stop a removal; `alert` is a
// mock so that its text can be checked.
vi.mock('../../../lib/views', async real => ({ ...(await real<object>()), alert: vi.fn(), confirm: async () => true }));
afterEach(() => void vi.mocked(alert).mockClear());

/** The far manager is the general manager of the near one's portfolio. */
function start() {
  const firm = firmForTest('corporate');
  const { site, near, far } = firm;
  const { user, member } = site.as(logins.corporate)!;
  setUser({ id: user, _member: { id: member } });
  const stored = site.server.records.bind(site.server);
  stored('Corvanta.Portfolio').save({ general_manager_id: far.PropertyManager }, near.Portfolio);
  // Follows the path of the screen: the account is fetched with its member and handed to `removal`
  // with a new form, whose list of portfolios is still empty.
  const remove = async (id: number) =>
    removal(await recordOf('Corvanta.PropertyManager', { id }).fetch({ expand: ['member_id'] }), new PropertyManagerForm());
  const managers = () => stored('Corvanta.PropertyManager').list({});
  const memberOf = (id: number) => managers().find(manager => manager.id === id)!.member_id;
  return { ...firm, stored, remove, managers, memberOf };
}

test('a general manager cannot be removed', async () => {
  const { far, remove, managers } = start();
  expect(await remove(far.PropertyManager)).toBe(false);
  expect(alert).toHaveBeenCalledExactlyOnceWith('You cannot delete Property Managers who are also General Managers.');
  expect(managers()).toHaveLength(2);
});

test.each([
  ['goes with member and login', false],
  ['keeps a member who has another role, with the login for it', true],
])('any other manager leaves their portfolio to its general manager, and %s', async (_, hasOtherRole) => {
  const { near, far, add, stored, remove, managers, memberOf } = start();
  const member_id = memberOf(near.PropertyManager);
  // Read before the removal, since the login is looked up by it afterwards.
  const { email } = stored('Core.Member').first({ id: member_id })!;
  if (hasOtherRole) add('TeamMember', { member_id });
  expect(await remove(near.PropertyManager)).toBe(true);
  expect(stored('Corvanta.Portfolio').first({ id: near.Portfolio })!.property_manager_id).toBe(far.PropertyManager);
  expect(managers().map(({ id }) => id)).toEqual([far.PropertyManager]);
  // Member and login share one expected value: they stay together or go together.
  expect([!!stored('Core.Member').first({ email }), !!stored('Core.User').first({ email })]).toEqual([hasOtherRole, hasOtherRole]);
});
