/*
 * Exercises the people rules through HTTP requests to a laboratory site and then looks at what is
 * stored. Each test gets its own site from beforeEach. Calling site.as switches who the following
 * requests come from and returns that person, so its place among the requests matters.
 */
import { beforeEach, expect, it } from 'vitest';
import { laboratory } from '../../testing/laboratory';

let site: ReturnType<typeof laboratory>;
beforeEach(() => {
  site = laboratory();
});

const lodgers = '/feature/lab/lablodger/api';
const dana = { firstname: 'Dana', lastname: 'Reed', email: 'dana@example.org' };
const password = 'a new long password';
/**
 * Reads the table itself, so that columns such as the stored password can be compared.
 */
const loginOf = (email: string) => site.server.database.get('SELECT * FROM plugin_core_users WHERE email = ?', [email]);
const hasMember = (email: string) => site.server.records('Core.Member').count({ email }) > 0;

it('a new record with a member and a password gets a login, and the password is nowhere in the clear', async () => {
  site.as('warden@example.org');
  // The nested member has to be saved first: the login is made after the lodger's save, from the
  // member's id, address and active flag.
  const { body } = await site.request('POST', lodgers, { house_id: 1, member_id: 0, _member_id: dana, password });
  expect(loginOf(dana.email)).toMatchObject({ id: body._member_id.user_id, member_id: body.member_id, active: 1 });
  expect(site.as(dana.email)).toMatchObject({ name: 'Dana Reed', isAdministrator: false });
  const stored = ['plugin_core_users', 'plugin_core_members', 'plugin_lab_lodgers'].map(table =>
    site.server.database.all(`SELECT * FROM ${table}`),
  );
  // The answer and all rows of the three tables are searched as one text, so a password left in
  // any column would be found.
  expect(JSON.stringify([body, stored])).not.toContain(password);
});

it('an administrator cannot lock themselves out', async () => {
  const { user, member } = site.as('admin@example.com')!;
  const group = `/admin/core/coregroup/api/${site.server.records('Core.Group').first({ admin: 1 })!.id}`;
  const tries = [
    ['DELETE', group],
    ['PUT', group, { admin: 0 }],
    ['PUT', group, { users: [] }],
    ['DELETE', `/admin/users/api/${user}`],
    ['PUT', `/admin/users/api/${user}`, { groups: [] }],
    ['PUT', `/admin/users/api/${user}`, { active: 0 }],
    ['PUT', `/admin/core/coremember/api/${member}`, { active: 0 }],
  ] as const;
  // The rule looks at the stored state after the write, so a refusal has to undo that write.
  // Otherwise the first try would already remove the group that the following ones rely on.
  for (const [method, path, body] of tries) expect((await site.request(method, path, body)).status, `${method} ${path}`).toBe(409);
  expect((await site.request('PUT', group, { name: 'Keepers' })).status).toBe(200);
});

it('one tick does not make an administrator of everybody', async () => {
  site.as('admin@example.com');
  const groups = '/admin/core/coregroup/api';
  const { id } = site.server.records('Core.Group').first({ default: 1 })!;
  // Sending admin alone is enough to be refused, because the rule lays the sent values over the
  // stored row, where default is already 1.
  expect((await site.request('PUT', `${groups}/${id}`, { admin: 1 })).body.errors).toHaveProperty('admin');
  expect((await site.request('PUT', `${groups}/${id}`, { name: 'Everybody' })).status).toBe(200);
});

it('who corrects the address of a login corrects that of its person, who can go on changing it', async () => {
  const { user, member } = site.as('anna@example.org')!;
  const address = (root: string, id: number, email: string) => site.request('PUT', `${root}/${id}`, { email });
  site.as('admin@example.com');
  // Saving the login passes the new address on to the member, whose own rule would pass it back.
  // That ends there: the login already has anne@ while the member's former address is anna@, so
  // the two no longer count as the same.
  await address('/admin/users/api', user, 'anne@example.org');
  expect(site.server.records('Core.Member').get(member).email).toBe('anne@example.org');
  site.as('anne@example.org');
  // This works only if the step before kept both addresses equal, since a login follows its
  // member's address only while they match.
  await address('/feature/core/coremember/api', member, 'annie@example.org');
  expect(loginOf('annie@example.org')).toMatchObject({ id: user });
});

it('refuses an address that has a login already, beside its field, and makes nothing', async () => {
  // The capitals check that case does not get round the refusal. By the time the login is refused
  // the member has been saved, so the count of 0 below shows that it was rolled back.
  const { status, body } = await site.request('POST', lodgers, { _member_id: { ...dana, email: 'ANNA@example.org' }, password });
  expect([status, Object.keys(body.errors)]).toEqual([422, ['member_id.email']]);
  expect(site.server.records('Core.Member').count({ firstname: 'Dana' })).toBe(0);
});

it("members read and change their own user, member and address, and nobody else's", async () => {
  const { user, member } = site.as('anna@example.org')!;
  const former = loginOf('anna@example.org')!.password;
  // Address and password go to the member, yet both must arrive at the login.
  await site.request('PUT', `/feature/core/coremember/api/${member}`, { email: 'anne@example.org', password, confirm_password: password });
  expect(loginOf('anne@example.org')!.password).not.toBe(former);

  site.as('anne@example.org');
  // The status is left open on purpose: what counts is that neither the group nor the other member
  // has taken hold afterwards.
  await site.request('PUT', `/feature/users/api/${user}`, { groups: [1], member_id: 1 });
  expect(site.as('anne@example.org')).toMatchObject({ member, isAdministrator: false });
  expect((await site.request('GET', '/feature/users/api?expand=groups')).body).toMatchObject([{ id: user, groups: [] }]);
  expect((await site.request('PUT', '/feature/core/coremember/api/1', { firstname: 'X' })).status).toBe(403);
  const address = (member_id: number) => site.request('POST', '/feature/core/corememberaddress/api', { member_id, address: '1 Bay St' });
  expect([(await address(member)).status, (await address(1)).status]).toEqual([200, 403]);
});

it.each([
  ['a password', { password }],
  ['an address', { _member_id: { id: 1, email: 'mine@example.org' } }],
])('whoever looks after a lodger cannot take over an administrator among them with %s', async (_, sent) => {
  // The lodger record gives the warden a way to member 1, whose login administers the site. Rights
  // to the lodger must not extend to that login, so changing it and deleting it along with the
  // member both end in 403.
  const { id } = (await site.request('POST', lodgers, { house_id: 1, member_id: 1 })).body;
  const before = loginOf('admin@example.com');
  site.as('warden@example.org');
  expect((await site.request('PUT', `${lodgers}/${id}`, sent)).status).toBe(403);
  expect((await site.request('DELETE', `${lodgers}/${id}`, undefined, { 'x-member-delete': '1' })).status).toBe(403);
  expect(loginOf('admin@example.com')).toEqual(before);
});

it('whoever looks after a lodger cannot part them from their login, as a form from before their registration would', async () => {
  site.as('warden@example.org');
  // The null is dropped rather than refused, so the rest of an outdated form can still be saved:
  // status 200, and the link remains.
  const { status } = await site.request('PUT', `${lodgers}/1`, { _member_id: { id: site.members.anna, user_id: null } });
  expect([status, loginOf('anna@example.org')!.member_id]).toEqual([200, site.members.anna]);
});

// Seven characters are too few. The array has eight entries, so a check of length alone would let
// it through, and the number 1 has no length at all. The last case reaches the password through
// the nested member, hence the longer key.
it.each<[string, string, object, string]>([
  ['anna', '/feature/users/api/3', { password: '1234567' }, 'password'],
  ['anna', '/feature/core/coremember/api/3', { password: '1234567' }, 'password'],
  ['anna', '/feature/core/coremember/api/3', { password: ['1', '2', '3', '4', '5', '6', '7', '8'] }, 'password'],
  ['warden', `${lodgers}/1`, { password: 1 }, 'password'],
  ['warden', `${lodgers}/1`, { _member_id: { id: 3, password: '1234567' } }, 'member_id.password'],
])('a short password is refused on every road: %s at %s with %j', async (who, address, sent, field) => {
  site.as(`${who}@example.org`);
  const { status, body } = await site.request('PUT', address, sent);
  expect([status, Object.keys(body.errors ?? {})]).toEqual([422, [field]]);
});

// The header counts as a yes when it is a number above 0. "undefined" becomes NaN, which is not
// above 0, so the login stays; 37 works just like 1.
it.each([
  ['0', true],
  ['undefined', true],
  ['1', false],
  ['37', false],
])('X-Member-delete %s: the login stays: %s', async (header, stays) => {
  expect((await site.request('DELETE', `${lodgers}?ids=1`, undefined, { 'x-member-delete': header })).body.success).toBe(true);
  expect([Boolean(loginOf('anna@example.org')), hasMember('anna@example.org')]).toEqual([stays, stays]);
});

it('keeps both sides of a one-to-one in step, and takes no partner away', async () => {
  const { anna, ben } = site.members;
  const [user, rival] = ['anna@example.org', 'ben@example.org'].map(email => loginOf(email)!.id);
  const give = (login: number, member_id: number | null) => site.request('PUT', `/admin/users/api/${login}`, { member_id });
  // Ben still has a login, so he is refused to another one until his own is released by the null
  // below.
  expect((await give(user, ben)).body.message).toContain('has another user already: ben@example.org.');
  await give(rival, null);
  await give(user, ben);
  const userOf = (member: number) => site.server.records('Core.Member').get(member).user_id;
  // Moving the login to Ben must also clear it from Anna's record, hence null, user, null.
  expect([userOf(anna), userOf(ben), loginOf('ben@example.org')!.member_id]).toEqual([null, user, null]);
});
