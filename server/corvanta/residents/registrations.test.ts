/*
 * Exercises residents' access from end to end: switching it on and off, the end of leases,
 * invitations, new passwords, the clearing of accounts, and the phone alerts. A test builds its
 * own small firm, prepares rows through `site.seed` or `site.server.records`, and then acts by
 * request as whichever role is signed in. It judges the outcome by status codes, stored rows and
 * the outbox. Where a login must follow the end of a lease, `runScheduled` has to come between the
 * change and the check. The outbox lists the newest message first, and `invitation()` relies on
 * that.
 */
import { expect, test } from 'vitest';
import type { Row } from '../../database';
import { seedPassword } from '../../testing';
import { day } from '../seed/clock';
import { addressOf, firmForTest, logins, type Role } from '../testing/small-firm';
import { actions } from './rights';

/**
 * Relative to today, so that a resident is inside their lease until a test moves an end of it. An
 * end of `day(0)` still counts as running, and `day(-1)` is the first that has passed.
 */
const lease = { lease_start: day(-10), lease_end: day(10) };

/**
 * Signs in the given role and puts the residents of both properties inside a lease. It adds a
 * newcomer at the near property whose member is inactive, so that they can be activated or
 * invited.
 */
function firm(role: Role = 'staff') {
  const given = firmForTest(role);
  const { site, near, far, add } = given;
  for (const { Student } of [near, far]) site.server.records('Corvanta.Student').save(lease, Student);
  const member = site.seed.insert('Core.Member', { firstname: 'Ida', lastname: 'New', email: 'new@example.org', active: 0 });
  // Two different ids: `id` is the resident record, which goes out as `student_id`, and `member`
  // is the person, which goes out as `member_id`. Mixing them up would address another row.
  return {
    ...given,
    newcomer: { member, id: add('Student', { ...lease, member_id: member, property_id: near.Property }) },
    act: async (name: string, sent: Row) => (await site.request('POST', `${actions}/${name}`, sent)).status,
    // Answers with the status alone: 200 for a sign-in, 403 for a login that is switched off or a
    // wrong password.
    logIn: async (email: string, password = seedPassword) =>
      (await site.request('POST', '/feature/core/core/login/local', { email, password, accepted_eula: 1 })).status,
    // Takes the first link in the newest mail, of whatever sort that mail is, so it also reads the
    // links to a new password. It throws if there is no mail yet. A test that needs an older link
    // must keep it before the next letter goes out.
    invitation: () => /http\S+/.exec(site.server.outbox.list({ kind: 'mail' })[0]!.body)![0],
  };
}

type Firm = ReturnType<typeof firm>;

// Another property's resident is answered with 404 for staff, as if there were none, while
// corporate reaches both sides.
test.each<[Role, 'near' | 'far', number]>([
  ['visitor', 'near', 401],
  ['member', 'near', 403],
  ['resident', 'near', 403],
  ['staff', 'far', 404],
  ['corporate', 'far', 200],
])('deactivating by the %s on the %s side answers %i', async (role, side, status) => {
  // What is left in `sides` still holds `near` and `far`, so the side in the table can pick the
  // resident.
  const { act, stored, ...sides } = firm(role);
  expect(await act('deactivate', { student_id: sides[side].Student })).toBe(status);
  // The status alone would not show a refusal that had changed the member all the same, so the
  // stored row is read too.
  expect(stored('Student', sides[side].Student, 'member_id')._member_id.active).toBe(status === 200 ? 0 : 1);
});

test('a deactivated resident cannot log in before they are activated again', async () => {
  const { act, logIn, near } = firm();
  await act('deactivate', { student_id: near.Student });
  expect(await logIn(logins.resident)).toBe(403);
  await act('activate', { student_id: near.Student });
  expect(await logIn(logins.resident)).toBe(200);
});

test('a resident signs in until the last day of their lease, and again once it is prolonged; who also works here goes on signing in', async () => {
  const { add, logIn, near, site, stored } = firm();
  // These two have reasons to stay that are found in different places: `closeEndedLeases` leaves
  // administrators out in its query, and passes over staff because `isExpected` finds another
  // role. Both get a lease of their own here, so that its end could hit them.
  const administrator = site.server.records('Core.User').first({ email: logins.administrator })!.member_id;
  const workers = [stored('PelbrookStaff', near.PelbrookStaff).member_id, administrator].map(member_id =>
    add('Student', { ...lease, property_id: near.Property, member_id }),
  );
  const afterMoving = async (lease_end: string) => {
    // All three leases move together, so any difference between the answers comes from what else
    // the person is here.
    for (const id of [near.Student, ...workers]) site.server.records('Corvanta.Student').save({ lease_end }, id);
    site.server.runScheduled();
    return [await logIn(logins.resident), await logIn(logins.staff), await logIn(logins.administrator)];
  };
  // On the last day itself `lease_end < dayOf()` is still false. One day later it is true, and the
  // resident's login closes while the other two stay open.
  expect(await afterMoving(day(0))).toEqual([200, 200, 200]);
  expect(await afterMoving(day(-1))).toEqual([403, 200, 200]);
  expect(await afterMoving(day(9))).toEqual([200, 200, 200]);
});

test.each([0, 1])(
  'a former resident whom an administrator then sets to active=%i stays so, also when the lease is prolonged',
  async active => {
    const { logIn, near, site, stored } = firm();
    const { member_id } = stored('Student', near.Student);
    const moveLease = (lease_end: string) => {
      site.server.records('Corvanta.Student').save({ lease_end }, near.Student);
      site.server.runScheduled();
    };
    // The closing switches the login off and then notes it in `closed_with_lease`. The order
    // matters, because switching off by itself removes such a note.
    moveLease(day(-1));
    // With 1 the note from the closing stays, so the next run passes the login over. With 0 the
    // person is let in and switched off again, which removes the note, and a longer lease then
    // finds nothing to reopen.
    for (const value of [1, active]) site.server.records('Core.Member').save({ active: value }, member_id);
    // The first end is still in the past and checks that the closing does not happen twice. The
    // second prolongs the lease and checks that nothing is reopened against the administrator's
    // choice.
    for (const end of [day(-2), day(9)]) {
      moveLease(end);
      expect(await logIn(logins.resident)).toBe(active ? 200 : 403);
    }
  },
);

test('a former resident whose login was off before their lease ended stays in once an administrator has switched it on', async () => {
  const { logIn, near, site, stored } = firm();
  const { user_id } = stored('Student', near.Student, 'member_id')._member_id;
  // Off before the lease ends, so the scheduled run passes this login over and leaves no note of
  // it.
  site.server.records('Core.User').save({ active: 0 }, user_id);
  site.server.records('Corvanta.Student').save({ lease_end: day(-1) }, near.Student);
  site.server.runScheduled();
  // Letting in somebody who is no longer expected has to write the note itself. Without it the
  // second run would find an active login with an ended lease and close it again.
  site.server.records('Core.User').save({ active: 1 }, user_id);
  site.server.runScheduled();
  expect(await logIn(logins.resident)).toBe(200);
});

test('a former resident who comes to work here is let in again, or invited', async () => {
  const { act, add, logIn, near, newcomer, save, site, stored } = firm('administrator');
  // One of the two has a login that closes with the lease, while the other has not come in yet.
  // The first can simply be reopened, the second needs an invitation.
  for (const id of [near.Student, newcomer.id]) site.server.records('Corvanta.Student').save({ lease_end: day(-1) }, id);
  site.server.runScheduled();
  await save('PelbrookStaff', { member_id: stored('Student', near.Student).member_id });
  expect(await logIn(logins.resident)).toBe(200);
  add('PelbrookStaff', { member_id: newcomer.member });
  site.as(logins.administrator);
  // The ended lease alone would be answered with 409, so the 200 comes from the new role.
  expect(await act('resend_registration_email', { member_id: newcomer.member })).toBe(200);
});

test('a former resident who is put into the group of administrators is let in again', async () => {
  const { logIn, near, site, stored } = firm('administrator');
  site.server.records('Corvanta.Student').save({ lease_end: day(-1) }, near.Student);
  site.server.runScheduled();
  const { user_id } = stored('Student', near.Student, 'member_id')._member_id;
  // Being an administrator comes from the group here. No role record is added, unlike in the test
  // before, so letting them in cannot wait for one to be saved.
  const { id } = site.server.records('Core.Group').first({ admin: 1 })!;
  await site.request('PUT', `/admin/users/api/${user_id}`, { groups: [id] });
  expect(await logIn(logins.resident)).toBe(200);
});

test.each([{ synced_with_starrez: 'SR-1' }, { lease_end: day(-1) }])(
  'a resident with %o is neither activated nor invited',
  async values => {
    const { act, site, newcomer } = firm();
    site.server.records('Corvanta.Student').save(values, newcomer.id);
    expect(await act('activate', { student_id: newcomer.id })).toBe(409);
    expect(await act('resend_registration_email', { member_id: newcomer.member })).toBe(409);
    // Shows that the refusals came before any letter was sent.
    expect(site.server.outbox.list()).toEqual([]);
  },
);

test.each<[string, (firm: Firm) => Promise<unknown>]>([
  [
    'whose property no longer gets its residents from StarRez',
    ({ save, near }) => save('Property', { id: near.Property, sync_with_starrez: 0 }),
  ],
  ['who has moved to one that does not', ({ save, far, newcomer }) => save('Student', { id: newcomer.id, property_id: far.Property })],
])('a resident %s can be activated by its staff again', async (_, change) => {
  // Corporate, because one of the changes moves the resident to the far property, which near staff
  // could not reach.
  const given = firm('corporate');
  const { site, near, newcomer, act } = given;
  site.seed.save('Corvanta.Property', { sync_with_starrez: 1 }, near.Property);
  site.seed.save('Corvanta.Student', { synced_with_starrez: 'SR-1' }, newcomer.id);
  // Proves that the refusal holds beforehand. Otherwise the 200 at the end could not be credited
  // to the change.
  expect(await act('activate', { student_id: newcomer.id })).toBe(409);
  await change(given);
  expect(await act('activate', { student_id: newcomer.id })).toBe(200);
});

test('properties follow the new name of their StarRez site, and keep the site while they use it', async () => {
  const { site, near } = firm('resident');
  const sites = site.server.records('Corvanta.StarrezDatabase');
  const setUp = (values: Row) => site.seed.save('Corvanta.Property', values, near.Property);
  // The property refers to its site by name rather than by id, so renaming the site has to carry
  // over to it.
  setUp({ starrez_domain: 'Near', sync_with_starrez: 1, show_starrez_section: 1 });
  sites.save({ subdomain: 'north' }, near.StarrezDatabase);
  expect((await site.request('GET', `${actions}/getLink/`)).body.link).toMatch(/\/north$/);
  // A function and not a call, since `expect` has to run it to catch the error, and it is tried
  // twice.
  const remove = () => sites.remove([near.StarrezDatabase]);
  expect(remove).toThrow('Properties rely on north, such as Near House.');
  // Switching off both uses releases the site, although nothing is sent for `starrez_domain`.
  setUp({ sync_with_starrez: 0, show_starrez_section: 0 });
  expect(remove).not.toThrow();
});

test('an invitation ends when the person is deactivated, also before they have ever been active', async () => {
  const { act, site, newcomer, invitation } = firm();
  await act('resend_registration_email', { member_id: newcomer.member });
  // The newcomer is inactive already, so this save changes nothing in `active`. The invitation
  // must therefore be dropped whatever the save does, and not in answer to a change from 1 to 0.
  expect(await act('deactivate', { student_id: newcomer.id })).toBe(200);
  expect((await site.request('GET', invitation())).status).toBe(410);
});

test('an invitation leads to a password of their own, until they have chosen one', async () => {
  const { act, site, newcomer, invitation, logIn, as } = firm();
  await act('resend_registration_email', { member_id: newcomer.member });
  as('visitor');
  await site.request('POST', invitation()); // Confirmed on the bus, and closed before the password.
  // Confirming does not use the invitation up, so the link still works after an interruption.
  expect((await site.request('GET', invitation())).body).toContain('Welcome, Ida');
  // Confirming answers with a redirect to the page for the password. Its location is resolved
  // against the invitation's own link, and its query is sent back below along with the new
  // password.
  const reset = new URL((await site.request('POST', invitation())).headers.get('location')!, invitation());
  const password = 'a password of my own';
  const sent = { ...Object.fromEntries(reset.searchParams), password, confirm_password: password, confirm_reset: 1 };
  await site.request('PUT', '/feature/users/api/0', sent);
  // The password is what ends the invitation: the same POST that led on a moment ago now answers
  // 410.
  expect((await site.request('POST', invitation())).status).toBe(410);
  expect(await logIn('new@example.org', password)).toBe(200);
  site.as('new@example.org');
  // Once they are signed in, the used link takes them home instead of telling them that it is
  // gone.
  expect((await site.request('GET', invitation())).headers.get('location')).toBe('/home/redirect');
});

test.each(['deactivated', 'given another address'])('an invitation dies when its resident is %s', async what => {
  const {
    act,
    site,
    newcomer: { id, member },
    invitation,
    save,
  } = firm();
  // Activating somebody without a login sends them an invitation too, so no separate request is
  // needed.
  await act('activate', { student_id: id });
  // Kept now, because a corrected address sends a new letter, and `invitation()` would then read
  // the link that is meant to work.
  const former = invitation();
  if (what === 'deactivated') await act('deactivate', { student_id: id });
  else await save('Student', { id, _member_id: { id: member, email: 'right@example.org' } });
  expect((await site.request('POST', former)).status).toBe(410);
});

test('putting the address of an invited person right sends their invitation there, also before the lease', async () => {
  const { site, newcomer, act, save, invitation } = firm();
  const correct = (email: string) => save('Student', { id: newcomer.id, _member_id: { id: newcomer.member, email } });
  await correct('nearly@example.org'); // Nobody has invited them yet.
  expect(site.server.outbox.list()).toEqual([]);

  await act('resend_registration_email', { member_id: newcomer.member });
  // With the lease still ahead staff cannot send another invitation, so the correction itself has
  // to send it on.
  site.server.records('Corvanta.Student').save({ lease_start: day(5) }, newcomer.id);
  await correct('right@example.org');
  // Newest first: the letter to the wrong address, then the one that followed the correction. The
  // first correction sent nothing.
  expect(site.server.outbox.list().map(({ to }) => to)).toEqual(['right@example.org', 'nearly@example.org']);
  expect((await site.request('GET', invitation())).body).toContain('Welcome, Ida');

  // Staff have told them a password: they need no invitation any more.
  await save('Student', { id: newcomer.id, _member_id: { id: newcomer.member, password: seedPassword, confirm_password: seedPassword } });
  await correct('later@example.org');
  expect(site.server.outbox.list()).toHaveLength(2);
});

test('whoever was invited again, and came in with the password that they had, is not invited once more when they change their address', async () => {
  const { act, as, invitation, logIn, near, site, stored } = firm();
  const { member_id } = stored('Student', near.Student);
  // This resident keeps their old password throughout, so after the new invitation they have two
  // ways in.
  await act('deactivate', { student_id: near.Student });
  await act('resend_registration_email', { member_id });
  // Confirming is enough to switch the login on. No password is chosen here, and so the old one
  // works on the next line.
  await site.request('POST', invitation());
  expect(await logIn(logins.resident)).toBe(200);
  as('resident');
  await site.request('PUT', `/feature/core/coremember/api/${member_id}`, { email: 'moved@example.org' });
  // The one letter is the invitation that staff sent. A second would mean that the change of
  // address still took them for somebody who had not come in.
  expect(site.server.outbox.list()).toHaveLength(1);
});

test.each<[string, (firm: Firm) => unknown]>([
  ['deactivated', ({ act, newcomer }) => act('deactivate', { student_id: newcomer.id })],
  ['a resident no more', ({ site, newcomer }) => site.request('DELETE', addressOf('Student', newcomer.id))],
  ['past their lease', ({ site, newcomer }) => site.server.records('Corvanta.Student').save({ lease_end: day(-1) }, newcomer.id)],
])('who has lost their invitation gets it again where others get a link to a new password, but not once they are %s', async (_, end) => {
  const given = firm();
  const { act, site, newcomer, invitation } = given;
  // The public form for a forgotten password, which must tell an invited person from one who
  // already has a login.
  const forget = (email = 'new@example.org') => site.request('POST', '/custom/corvanta/corvanta/resetPassword', { email });
  const letters = () => site.server.outbox.list().length;
  await forget();
  expect(letters()).toBe(0); // Nobody has invited them yet.
  await act('resend_registration_email', { member_id: newcomer.member });
  await forget();
  // One letter from staff and one from the form.
  expect(letters()).toBe(2);
  expect((await site.request('GET', invitation())).body).toContain('Welcome, Ida');

  // It may have expired before the lease begins, and until then staff cannot send another.
  site.server.database.run('UPDATE codes SET until = 0');
  expect((await site.request('GET', invitation())).status).toBe(410);
  // Puts somebody else's letter on top, so the welcome below can only come from the letter that
  // the next request sends.
  await forget(logins.resident);
  await forget();
  expect((await site.request('GET', invitation())).body).toContain('Welcome, Ida');
  await end(given);
  await forget();
  // Staff's letter, the first request, the resident's own and the repeated one make four. The
  // request after `end` has added none.
  expect(letters()).toBe(4);
});

test('whoever was switched off and is invited again signs in with the password that they ask for instead, unless their lease has ended', async () => {
  const { act, as, logIn, near, site, stored, invitation } = firm();
  const { member_id } = stored('Student', near.Student);
  const password = 'a password of my own';
  // Asks for a link, takes the hash from the newest letter and sends it back with the password. It
  // goes through as a visitor and returns to staff, who do the next step.
  const choosePassword = async () => {
    as('visitor');
    const change = (sent: Row) => site.request('POST', '/custom/corvanta/corvanta/resetPassword', { email: logins.resident, ...sent });
    await change({});
    const hash = new URL(invitation()).searchParams.get('hash');
    await change({ hash, password, confirm_password: password, confirm_reset: true });
    as('staff');
    return logIn(logins.resident, password);
  };
  await act('deactivate', { student_id: near.Student });
  // The password was changed, but that alone does not switch a login on.
  expect(await choosePassword()).toBe(403);
  await act('resend_registration_email', { member_id });
  // With an invitation open, choosing a password does let them in, as the invitation itself would
  // have done.
  expect(await choosePassword()).toBe(200);

  as('staff');
  await act('deactivate', { student_id: near.Student });
  expect(await act('resend_registration_email', { member_id })).toBe(200);
  site.server.records('Corvanta.Student').save({ lease_end: day(-1) }, near.Student);
  // The login is off already, so the first loop of `closeEndedLeases` has nothing to close. Its
  // second loop drops the open invitation, and without that the new password would let them in.
  site.server.runScheduled();
  expect(await choosePassword()).toBe(403);
});

test('nobody is invited at an address that somebody else signs in with: the link could make no login', async () => {
  const { act, site, newcomer, save } = firm('corporate');
  // The newcomer's member now has the address of a login that belongs to somebody else.
  await save('Student', { id: newcomer.id, _member_id: { id: newcomer.member, email: logins.staff } });
  expect(await act('resend_registration_email', { member_id: newcomer.member })).toBe(422);
  expect(await act('activate', { student_id: newcomer.id })).toBe(422);
  // `activate` saves the member as active before it invites, and both happen in one transaction.
  // The 0 shows that the refusal took the first step back as well.
  expect([site.server.records('Core.Member').get(newcomer.member).active, site.server.outbox.list()]).toEqual([0, []]);
});

test.each([
  ['deleted', 'DELETE', undefined],
  ['taken from them', 'PUT', { member_id: null }],
])('a resident whose login was %s reads as inactive, and can be invited again', async (_, method, body) => {
  const { act, site, near, as, stored, invitation } = firm('administrator');
  const { member_id, _member_id: member } = stored('Student', near.Student, 'member_id');
  const isActive = () => site.server.records('Core.Member').get(member_id).active;
  await site.request(method, `/admin/users/api/${member.user_id}`, body);
  expect(isActive()).toBe(0);
  // A login that was only taken from its person still holds the address, and inviting them at it
  // would be refused. The deleted one has freed it already.
  if (body) await site.request('PUT', `/admin/users/api/${member.user_id}`, { email: 'former@example.org' });
  as('staff');
  expect(await act('resend_registration_email', { member_id })).toBe(200);
  as('visitor');
  await site.request('POST', invitation());
  // The member's own state follows the invitation, though the login that they had is gone.
  expect(isActive()).toBe(1);
});

test("staff invite neither active members nor another property's", async () => {
  const { act, stored, near, far } = firm();
  // An active resident of their own is a conflict, 409. One of another property is forbidden, 403,
  // even though that resident is active as well.
  expect(await act('resend_registration_email', { member_id: stored('Student', near.Student).member_id })).toBe(409);
  expect(await act('resend_registration_email', { member_id: stored('Student', far.Student).member_id })).toBe(403);
});

// The capitals check that an address is found however it is typed. A left-over login has no role
// here at all, so there is no property to compare and staff may clear it.
test.each([
  ['their own resident', 'MIA@example.org', 200],
  ['a login that is left over', logins.member, 200],
  ["another property's resident", 'noah@example.org', 404],
  ['a colleague', 'hal@example.org', 403],
  ['an administrator', logins.administrator, 403],
])('staff clearing the account of %s (%s) get %i', async (_, email, status) => {
  const { act, site } = firm();
  expect(await act('delete_existing_student', { email })).toBe(status);
  const left = (['Core.User', 'Core.Member'] as const).map(name => site.server.records(name).count({ email }));
  // Login and member go together or stay together; one left behind would still hold the address.
  expect(left).toEqual(status === 200 ? [0, 0] : [1, 1]);
});

test('of two records of one person, the one that stays gets the address of the one that staff have removed', async () => {
  const { as, logIn, near, newcomer, save, site, stored } = firm();
  const { member_id: id } = stored('Student', near.Student);
  const password = 'the password of the other';
  // A password set by staff gives the newcomer a login, which keeps the address after their
  // resident record is deleted.
  await save('Student', { id: newcomer.id, _member_id: { id: newcomer.member, password, confirm_password: password } });
  await site.request('DELETE', addressOf('Student', newcomer.id));

  const email = 'new@example.org';
  as('resident'); // Nobody takes an address for themselves that somebody else can sign in with.
  expect((await site.request('PUT', `/feature/core/coremember/api/${id}`, { email })).status).toBe(422);
  as('staff');
  expect((await save('Student', { id: near.Student, _member_id: { id, email } })).status).toBe(200);
  // The address now leads to the login that stayed, with its own password. The password of the
  // removed record no longer opens anything.
  expect([await logIn(email), await logIn(email, password)]).toEqual([200, 403]);
});

test('staff clear the accounts of former residents also after the site has another group for new ones', async () => {
  const { act, site } = firm();
  const groups = site.server.records('Core.Group');
  // Leaves no use for the flag as a sign of a former resident, so clearing must go by roles
  // instead.
  groups.save({ default: 0 }, groups.first({ default: 1 })!.id);
  expect(await act('delete_existing_student', { email: logins.member })).toBe(200);
});

test.each<[Role, string, number]>([
  ['staff', logins.resident, 200],
  ['staff', 'noah@example.org', 403],
  ['staff', 'hal@example.org', 403],
  ['staff', logins.member, 403],
  ['resident', 'noah@example.org', 403],
  ['visitor', logins.resident, 401],
])('the %s deleting the member of %s gets %i, and the login stays', async (role, email, status) => {
  const { site } = firm(role);
  const { id } = site.server.records('Core.Member').first({ email })!;
  expect((await site.request('DELETE', `/feature/core/coremember/api/${id}`)).status).toBe(status);
  const left = (['Core.User', 'Core.Member'] as const).map(name => site.server.records(name).count({ email }));
  // Deleting the member leaves the login in place in all cases, unlike `delete_existing_student`,
  // which erases both.
  expect(left).toEqual([1, status === 200 ? 0 : 1]);
});

test('each new alert goes once to every number of its kind', async () => {
  const { site, near, save, as } = firm();
  // The list has an empty entry, and one number twice in different spelling: `0400 2` and `04002`
  // must count as one.
  const numbers = { resident_late_phone: '0400 1', welfare_alert_phone: '0400 2, 0400 3,,04002' };
  site.server.records('Corvanta.AlertConfig').save(numbers, near.AlertConfig);
  // Spaces are taken out because either spelling may be the one that is used, and the order is
  // turned to oldest first.
  const texts = () =>
    site.server.outbox
      .list({ kind: 'text' })
      .map(({ to, body }) => `${to.replace(' ', '')} ${body}`)
      .reverse();
  // Four saves make one text: the second `Late` is no new alert, and the last two statuses reach
  // no number here.
  for (const status of ['Late', 'Late', 'Curfew Breach', 'Ok']) await save('Student', { id: near.Student, status });
  expect(texts()).toEqual(['04001 Late: Mia Reed (Near House) is late to sign in.']);

  site.server.outbox.empty();
  as('resident');
  await save('CyclicalWelfareResponse', { student_id: near.Student, response: 'Poor' });
  expect(texts()).toEqual([]);
  // The same answer was silent a moment ago, so this setting of the property decides whether
  // `Poor` is told.
  site.server.records('Corvanta.Property').save({ cyclical_welfare_notify_poor: 1 }, near.Property);
  for (const response of ['Good', 'Poor']) await save('CyclicalWelfareResponse', { student_id: near.Student, response });
  expect(texts()).toEqual(['04002', '04003'].map(to => `${to} Welfare check: Mia Reed (Near House) has answered "Poor".`));
});

test('an alert that is open while its resident moves is told to both properties, with the new room', async () => {
  const { site, near, far, save } = firm('corporate');
  site.server.records('Corvanta.AlertConfig').save({ welfare_alert_phone: '0400 1, 0400 2' }, near.AlertConfig);
  site.server.records('Corvanta.AlertConfig').save({ welfare_alert_phone: '0400 2, 0400 3' }, far.AlertConfig);
  // Raised before the outbox is emptied, so that what is counted below comes from the move alone.
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert' }, near.Student);
  site.server.outbox.empty();
  const move = (values: object) => save('Student', { id: near.Student, ...values });
  await move({ property_id: far.Property, room_number: 'N105' });
  const texts = site.server.outbox.list({ kind: 'text' });
  // Both lists together name four numbers, and `0400 2` is in both, so three texts go out. They
  // are sorted because their order does not matter.
  expect(texts.map(({ to }) => to).sort()).toEqual(['0400 1', '0400 2', '0400 3']);
  expect(texts[0]!.body).toContain('Mia Reed (Far House, room N105) may need help');
  await move({ room_number: 'N150' }); // Put right: somebody is on the way to N105.
  expect(site.server.outbox.list({ kind: 'text' })[0]!.body).toContain('room N150) may need help');

  site.server.outbox.empty();
  // Closes the alert. The next move has nothing open to tell, so neither property gets a text.
  await move({ property_id: near.Property, status: 'Ok', status_changed: 1 });
  await move({ property_id: far.Property });
  expect(site.server.outbox.list({ kind: 'text' })).toEqual([]);
});
