/*
 * Checks what the rules for people let each role do: admitting and deleting residents with their
 * logins, guarding a member who has several roles, and keeping the list of administrators in step
 * with the groups. Each test builds its own firm and starts signed in as the role given to
 * firmForTest. Both `as` and `site.as` return a person and also switch who makes the requests that
 * follow, so their order matters. Calls on site.server.records change or read the data directly,
 * without a request.
 */
import { expect, test } from 'vitest';
import { Model } from '../../../src/corvanta/model';
import type { AnyRecord } from '../../../src/lib/data';
import type { Row } from '../../database';
import { isPassword } from '../../session/passwords';
import { addressOf, firmForTest, logins } from '../testing/small-firm';

const password = 'twelve letters';
const newcomer = {
  _member_id: { firstname: 'Ava', lastname: 'Cohen', email: 'ava@example.org', active: 1 },
  password,
  confirm_password: password,
};

test('a new resident gets a member and a login, which goes only when that is asked for', async () => {
  const { near, site } = firmForTest('staff');
  // Undefined here means that no login has this address any more, since the first element of an
  // empty column is undefined.
  const storedPassword = () =>
    site.server.database.column<string>(`SELECT password FROM plugin_core_users WHERE email = 'ava@example.org'`)[0];
  const admit = () => new Model.Student({ ...newcomer, property_id: near.Property }).save();

  const ava = await admit();
  expect(ava.get('member_name')).toBe('Ava Cohen');
  expect(await isPassword(password, storedPassword())).toBe(true);
  await expect(admit()).rejects.toMatchObject({ status: 422, errors: { 'member_id.email': 'This email address is already in use.' } });

  // Deletion is tried in three ways: with an option, with a field set on the record, and with
  // neither. The first two must remove the login, the last must leave it.
  await ava.destroy({ deleteUser: 1 });
  expect(storedPassword()).toBeUndefined();
  const again: AnyRecord = await admit();
  await again.set({ delete_user: true }).destroy();
  expect(storedPassword()).toBeUndefined();
  await (await admit()).destroy();
  expect(storedPassword()).toBeDefined();
});

test('the server asks for the password too, unless the person is only invited', async () => {
  const { near, save, site } = firmForTest('staff');
  // A member_id of 0 and a nested member without an id count as a new member, so the password rule
  // applies.
  const invited = { _member_id: newcomer._member_id, member_id: 0, property_id: near.Property };
  // The key counts, not just its value: a password of null is refused as missing, while leaving
  // the field out, as two lines below, makes it an invitation.
  expect((await save('Student', { ...invited, password: null })).body.errors).toEqual({ password: ['Password is required'] });
  expect((await save('Student', { ...invited, password: 'short', confirm_password: 'short' })).status).toBe(422);
  expect((await save('Student', invited)).status).toBe(200);
  // Her daughter is added with the family's address before she has registered.
  const daughter = { ...invited, _member_id: { ...newcomer._member_id, firstname: 'Eve' }, password, confirm_password: password };
  expect((await save('Student', daughter)).body.errors).toEqual({ email: ['This email address is already in use.'] });
  // No login exists yet, so the clash above was with the address of the invited member.
  expect(site.server.records('Core.User').first({ email: 'ava@example.org' })).toBeUndefined();
});

test('nobody gives themselves another role, or more to look after', async () => {
  const { near, far, save, stored, as, site } = firmForTest('resident');
  const tries = [
    ['resident', ['PelbrookStaff', 'Student']],
    ['staff', ['CorporateManager', 'Student', 'TeamMember']],
    ['corporate', ['Administator']],
  ] as const;
  for (const [role, kinds] of tries) {
    const { member } = as(role)!;
    for (const kind of kinds) {
      expect((await save(kind, { member_id: member, property_id: near.Property })).status, `${role} as ${kind}`).toBe(403);
    }
  }

  as('staff');
  // One harmless field travels with three that would widen the staff member's reach. The save
  // succeeds and the phone number changes, while the checks below show that the rest had no
  // effect.
  const own = {
    id: near.PelbrookStaff,
    manage_propertys: [near.Property, far.Property],
    staff_portfolios: [far.Portfolio],
    contact_number: '+61',
  };
  expect((await save('PelbrookStaff', own)).body.contact_number).toBe('+61');
  await save('Property', { id: near.Property, portfolio_id: far.Portfolio, staffs: [far.PelbrookStaff], residences: [far.Student] });
  expect(site.as(logins.staff)).toMatchObject({ properties: [near.Property], portfolios: [near.Portfolio] });
  expect(stored('Student', far.Student).property_id).toBe(far.Property);
});

test('staff do not reach another role through a resident who has both', async () => {
  const { near, save, add, stored, corporateManager, site } = firmForTest('staff');
  const { member_id } = stored('CorporateManager', corporateManager);
  // The corporate manager now is a resident too, in a property that the staff look after. They may
  // edit the resident's row, but its member is shared with the mightier role.
  const id = add('Student', { member_id, property_id: near.Property });
  for (const change of [{ password }, { email: 'mine@example.org' }, { active: 0 }, { phone: '0491570006' }]) {
    expect((await save('Student', { id, _member_id: { id: member_id, ...change } })).status, JSON.stringify(change)).toBe(403);
  }

  // Unlike the changes above, these two member fields do not cause a refusal: they keep their
  // stored values, and the room number in the same request is saved.
  await save('Student', { id, room_number: 'A1', _member_id: { id: member_id, token: 'mine', two_factor_auth_enabled: 1 } });
  expect(stored('Student', id, 'member_id')).toMatchObject({
    room_number: 'A1',
    _member_id: { token: 'push token', two_factor_auth_enabled: 0 },
  });
  // Even with the header that asks for the member to go too, just the resident's row is deleted:
  // the manager can still sign in with the same member.
  expect((await site.request('DELETE', addressOf('Student', id), undefined, { 'x-member-delete': '1' })).status).toBe(200);
  expect(site.as(logins.corporate)).toMatchObject({ member: member_id, corporateManager });
});

test('staff who change the phone of a resident do not get the codes that go there', async () => {
  const { near, save, stored, site } = firmForTest('staff');
  const { id, _member_id: member } = stored('Student', near.Student, 'member_id');
  // Member and second factor start with the same number, so the request below shows that changing
  // the first leaves the second alone.
  site.server.records('Core.Member').save({ phone: '0412345678' }, member.id);
  site.server.database.run("INSERT INTO second_factors VALUES (?, 'sms', '0412345678', 0)", [member.user_id]);
  expect((await save('Student', { id, _member_id: { id: member.id, phone: '0499999999' } })).body._member_id.phone).toBe('0499999999');
  expect(site.server.database.column('SELECT secret FROM second_factors')).toEqual(['0412345678']);
});

test('nor by changing the address to which the invitation of that other role will go', async () => {
  const { near, save, add, site } = firmForTest('staff');
  const member_id = site.seed.insert('Core.Member', newcomer._member_id);
  add('CorporateManager', { member_id });
  const id = add('Student', { member_id, property_id: near.Property });
  expect((await save('Student', { id, _member_id: { id: member_id, email: 'mine@example.org' } })).status).toBe(403);
});

// Each case builds an address from the stored resident: the first deletes through the member's id,
// the second through the id of the resident's row.
test.each([
  ['in the list of registrations', ({ member_id }: Row) => `/feature/core/coremember/api/${member_id}`],
  ['in their row', ({ id }: Row) => addressOf('Student', id)],
])('a resident who was deleted %s can join a team at the address of the login that they left', async (_, address) => {
  const { near, save, stored, site } = firmForTest('staff');
  const join = async (email: string) => {
    const member = { ...newcomer, _member_id: { ...newcomer._member_id, email } };
    return (await save('TeamMember', { ...member, propertys: [near.Property], portfolio_id: near.Portfolio })).status;
  };
  expect(await join(logins.resident)).toBe(422);
  await site.request('DELETE', address(stored('Student', near.Student)));
  expect(await join(logins.resident)).toBe(200);
  expect(site.as(logins.resident)).toMatchObject({ name: 'Ava Cohen' });
  // The line above signed in as the former resident, so staff must be signed in again before they
  // add anybody.
  site.as(logins.staff);
  expect(await join(logins.member)).toBe(422); // Somebody who registered themselves keeps their account.
});

test('a member who has several roles is not deleted with all of them, not even by an administrator', async () => {
  const { near, add, stored, corporateManager, site } = firmForTest('administrator');
  const { member_id } = stored('CorporateManager', corporateManager);
  const resident = addressOf('Student', add('Student', { member_id, property_id: near.Property }));
  const remove = async (address: string) => (await site.request('DELETE', address)).status;
  const member = `/feature/core/coremember/api/${member_id}`;
  // The order matters: the member is refused while two roles exist, then the resident role goes.
  // With one role left, the same request succeeds at the end.
  expect([await remove(member), await remove(resident)]).toEqual([403, 200]);
  expect(stored('CorporateManager', corporateManager)).toMatchObject({ member_id });
  expect(await remove(member)).toBe(200);
});

test('by an address staff find their own team member whole, and of another portfolio only whose they are', async () => {
  const { near, far, site } = firmForTest('staff');
  // The filter by address finds the record, so the id in the path is just 0. The member is asked
  // for each time, which makes its absence for the stranger below a matter of rights.
  const look = async (email: string) =>
    (await site.request('GET', `${addressOf('TeamMember', 0)}?CoreUser_email=${email}&expand=member_id|portfolio|propertys`)).body;
  expect(await look('hal@example.org')).toMatchObject({ id: near.TeamMember, _member_id: { email: 'hal@example.org' } });
  const stranger = await look('ida@example.org');
  expect(stranger).toMatchObject({ id: far.TeamMember, portfolio_id: far.Portfolio });
  expect(stranger).not.toHaveProperty('_member_id');
  expect(await look('nobody@example.org')).toEqual({});
});

test('staff look after the properties of a portfolio that names them', async () => {
  const { near, far, save, as } = firmForTest('corporate');
  // The far portfolio now names the near staff member, which adds far.Property to the near one
  // that they had already.
  await save('Portfolio', { id: far.Portfolio, pelbrook_staff_id: near.PelbrookStaff });
  expect(as('staff')!.properties).toEqual([near.Property, far.Property]);
});

test('promotion to administrator gives the right, once; deleting the record takes it, but not from oneself', async () => {
  const { save, as, site } = firmForTest('staff');
  // Array elements are evaluated from left to right, so the administrator is signed in last and
  // makes the saves below.
  const [{ member: member_id }, { member: own }] = [as('staff')!, as('administrator')!];
  const { id } = (await save('Administator', { member_id })).body;
  expect((await save('Administator', { member_id })).status).toBe(422);
  expect(as('staff')!.isAdministrator).toBe(true);

  as('administrator');
  const listed = site.server.records('Corvanta.Administator').first({ member_id: own })!;
  // An administrator who deletes their own record gets a 409 from setAdministering, because that
  // would take away their own right.
  expect((await site.request('DELETE', addressOf('Administator', listed.id))).status).toBe(409);
  await site.request('DELETE', addressOf('Administator', id));

  // Zoe has no login when she is listed, so there are no groups to change yet. Saving her password
  // creates the login, and the rule for Core.User then gives it the right.
  const invited = site.server.records('Core.Member').save({ firstname: 'Zoe', lastname: 'New', email: 'zoe@example.org', active: 1 }).id;
  await save('Administator', { member_id: invited });
  site.server.records('Core.Member').save({ password: 'a password of my own' }, invited);
  expect([as('staff')!.isAdministrator, site.as('zoe@example.org')!.isAdministrator]).toEqual([false, true]);
});

test('whoever is put into a group that administers joins the list of administrators, and leaves it with the group', async () => {
  const { save, as, site } = firmForTest('administrator');
  const { member: member_id, user } = as('staff')!;
  const { user: own } = as('administrator')!;
  const { id: second } = site.server.records('Core.Group').save({ name: 'Night shift', admin: 1, setting_id: site.server.settings().id });
  // Comparing with exactly 1 also catches a member who is listed twice.
  const isListed = () => site.server.records('Corvanta.Administator').count({ member_id }) === 1;
  const putInto = (groups: number[]) => site.request('PUT', `/admin/users/api/${user}`, { groups });
  // The list of users replaces the group's former one, which is why the administrator stays in
  // group 1 when it is filled with `own`.
  const fill = (group: number, users: number[]) => site.request('PUT', `/admin/core/coregroup/api/${group}`, { users });
  // Each step builds on the one before and names whether the staff member should be listed after
  // it. The right is given and taken from three sides: the record, the login's groups and the
  // group's users.
  const steps: [() => Promise<{ status: number }>, boolean][] = [
    [() => save('Administator', { member_id }), true],
    [() => putInto([]), false],
    [() => save('Administator', { member_id }), true],
    [() => fill(1, [own]), false],
    [() => putInto([second]), true],
    [() => fill(second, []), false],
    [() => fill(second, [user]), true],
  ];
  // The request is awaited before isListed reads the table, and the index is compared along with
  // the rest so that a failure names its step.
  for (const [at, [take, listed]] of steps.entries()) expect([at, (await take()).status, isListed()]).toEqual([at, 200, listed]);
  expect(site.server.records('Core.User').get(user, 'groups').groups).toEqual([second]);
});

test('a team is saved with the people who were typed into its form', async () => {
  const { near, stored } = firmForTest('administrator');
  // The manager needs an address of their own, because the new team member in the same form
  // already uses that of `newcomer`.
  const manager = { ...newcomer, _member_id: { ...newcomer._member_id, email: 'manager@example.org' } };
  const team = await new Model.Team({
    name: 'Nights',
    _property_manager_id: manager,
    _team_members: [{ id: near.TeamMember }, newcomer],
  }).save();
  expect(stored('Team', Number(team.id), 'property_manager|team_members')).toMatchObject({
    _property_manager_id: { member_name: 'Ava Cohen' },
    _team_members: [{ member_name: 'Hal Helper' }, { member_name: 'Ava Cohen' }],
  });
  // Deleting a team must not delete the people in it: Hal was there before the team and stays.
  await team.destroy();
  expect(stored('TeamMember', near.TeamMember).id).toBe(near.TeamMember);
});
