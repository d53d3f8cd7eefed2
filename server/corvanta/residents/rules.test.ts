/*
 * Tests the rules for residents and the records around them, from request to stored row. Each test
 * builds its own firm with firmForTest, sends changes as a resident, staff or an administrator
 * through save or site.request, and reads the result back with stored, list or idsOf. Records
 * under near belong to the property of the login in use, those under far to another one. Starting
 * states are often written through site.server.records, which runs the same save hooks but does
 * not count as an answer from the resident's phone, so a status can be set directly.
 */
import { expect, test } from 'vitest';
import { Model } from '../../../src/corvanta/model';
import { dayOf, timestampOf } from '../../../src/lib/entity';
import { at, day } from '../seed/clock';
import { addressOf, firmForTest, logins } from '../testing/small-firm';

test('a resident who sends their whole record changes their member and nothing else', async () => {
  const { near, far, save, stored } = firmForTest('resident');
  // The relations named after the id are expanded, so the comparison below also covers guardians
  // and events.
  const before = stored('Student', near.Student, 'guardians|events');
  const { status } = await save('Student', {
    ...before,
    property_id: far.Property,
    member_id: stored('Student', far.Student).member_id,
    status: 'Curfew Off',
    dob: '01-01-1990',
    opt_out: 1,
    last_checkin: timestampOf(),
    guardians: [],
    events: [far.Event],
    _student_events: [{ event_id: near.Event, status: 'PAID' }],
    _member_id: { id: before.member_id, phone: '0491570006', active: 0 },
  });
  // Fields that a resident may not set are dropped without an error. The phone sends its whole
  // record, so refusing them would also lose the new phone number.
  expect(status).toBe(200);
  expect(stored('Student', near.Student, 'guardians|events')).toEqual({ ...before, modified: expect.any(String) });
  // Of the nested member the phone number is taken, while active stays 1 although 0 was sent.
  expect(stored('Student', near.Student, 'member_id')._member_id).toMatchObject({ phone: '0491570006', active: 1 });
});

test('staff cannot give a resident to another property, a foreign guardian or a ticket, nor take a guardian away from others', async () => {
  const { near, far, save, stored, add, site } = firmForTest('staff');
  const id = near.Student;
  // This guardian belongs to a resident of each property, so deleting them here would take them
  // from a resident whom these staff do not look after.
  const shared = add('Guardian', { guardian_name: 'Jo', students: [id, far.Student] });
  expect((await site.request('DELETE', addressOf('Guardian', shared))).status).toBe(409);
  expect((await save('Student', { id, property_id: far.Property })).status).toBe(403);
  expect((await save('Student', { id, guardians: [far.Guardian] })).status).toBe(403);
  expect((await save('Guardian', { guardian_name: 'Jo', students: [far.Student] })).status).toBe(403);
  expect((await save('Link', { id: near.Link, property_id: far.Property })).status).toBe(403);

  // An event with a ticket price of 30, at the staff's own property, so that what is refused below
  // is the unpaid booking and not the event.
  const paid = add('Event', {
    name: 'Dinner',
    start: at(3),
    end: at(4),
    ticket_price: 30,
    propertys: [near.Property],
    pelbrook_staff_id: near.PelbrookStaff,
  });
  // Tries the booking from the resident's side, and with it clears the audit log and sets the
  // StarRez mark. The next save tries the same booking from the event's side.
  await save('Student', { id, events: [paid], _student_events: [{ event_id: paid }], audit_logs: [], synced_with_starrez: 'SR-1' });
  await save('Event', { id: paid, students: [id], _student_events: [{ student_id: id }] });
  // Of these three changes the sign-in alone may pass: the booking keeps its event and its
  // quantity of 1.
  await save('StudentEvent', { id: near.StudentEvent, event_id: paid, quantity: 9, event_sign_in: at(0) });
  expect(stored('Student', id, 'student_events|audit_logs')).toMatchObject({
    synced_with_starrez: null,
    audit_logs: [near.AuditLog],
    _student_events: [{ event_id: near.Event, quantity: 1, event_sign_in: at(0) }],
  });
});

type Firm = ReturnType<typeof firmForTest>;
// Each case ends with a guardian who has no resident, and so no link through which a property
// could be found.
test.each<[string, (firm: Firm) => Promise<unknown>]>([
  ['who was just written down', ({ save }) => save('Guardian', { guardian_name: 'Al' })],
  ['whose resident was deleted', ({ site, near }) => site.request('DELETE', addressOf('Student', near.Student))],
  ['whose resident let go of them', ({ save, near }) => save('Student', { id: near.Student, guardians: [] })],
  ['who let go of their resident', ({ save, near }) => save('Guardian', { id: near.Guardian, students: [] })],
])('a guardian %s stays with the staff of that property', async (_, change) => {
  const firm = firmForTest('staff');
  await change(firm);
  // ISNULL asks for guardians without residents. The staff who caused the change must still find
  // exactly one.
  expect(await firm.idsOf('Guardian', 'students=ISNULL')).toHaveLength(1);
  firm.site.as('omar@example.org');
  // The login of the other property sees its own guardian alone, so a guardian without residents
  // is not simply shown to all staff.
  expect(await firm.idsOf('Guardian')).toEqual([firm.far.Guardian]);
});

const fine = {
  status: 'Ok',
  virtual_shoulder_tap_response: true,
  virtual_shoulder_tap_time: null,
  virtual_shoulder_tap_ack_time: '05-03-2027 21:10:00',
};
/**
 * A call for help needs no ack time. The ack flag makes it a call even where a welfare alert
 * already stands.
 */
const help = { status: 'Welfare Alert', virtual_shoulder_tap_ack: true, virtual_shoulder_tap_response: true };
const tapped = { virtual_shoulder_tap_time: at(0) };
/**
 * A new check sets the response back to 0. Without that an earlier call for help would still
 * stand, and takeAnswer would return before reading the next answer.
 */
const tappedAgain = { ...tapped, virtual_shoulder_tap_response: 0 };
const breach = { status: 'Curfew Breach', recent_status_time: at(-1, '23:00') };

// Each row holds a title, the state stored before, what the phone sends and what must be stored
// after. In the third, the phone's clock says 2020: takeAnswer drops the time that was sent and
// the server sets its own. In the fourth, the alert comes back with ack 0, so it is an old status
// in a whole record and not a new call.
test.each([
  ['"I am fine" closes the check', { ...tapped, status: 'Unknown' }, fine, { status: 'Ok', virtual_shoulder_tap_time: null }],
  [
    'showing the check leaves it open',
    { ...tapped, status: 'Unknown' },
    { ...fine, virtual_shoulder_tap_ack_time: null },
    { ...tapped, status: 'Unknown' },
  ],
  [
    'a call for help needs no check, and no clock that is right',
    { status: 'Ok' },
    { ...help, recent_status_time: '01-01-2020 10:00:00' },
    { status: 'Welfare Alert', recent_status_time: expect.not.stringContaining('2020') },
  ],
  [
    'an alert that stands is not raised again by a save of something else',
    { status: 'Welfare Alert', virtual_shoulder_tap_response: 1 },
    { status: 'Welfare Alert', virtual_shoulder_tap_response: 1, virtual_shoulder_tap_ack: 0 },
    { status: 'Welfare Alert', virtual_shoulder_tap_ack: 0 },
  ],
  ['"I am fine" on a second phone takes back no call for help', { ...tapped, ...help }, fine, { ...tapped, status: 'Welfare Alert' }],
  ['a breach is not theirs to clear', breach, fine, breach],
])('from the phone: %s', async (_, before, sent, after) => {
  const { near, save, stored, site } = firmForTest('resident');
  // Passing the id as the second argument updates the seeded resident with the starting state.
  site.server.records('Corvanta.Student').save(before, near.Student);
  expect((await save('Student', { id: near.Student, ...sent })).status).toBe(200);
  expect(stored('Student', near.Student)).toMatchObject(after);
});

test('an alert is written into the audit log once, and resolved when staff close it', async () => {
  const { near, save, as, list } = firmForTest('resident');
  // As a plain parameter, status=Ok means entries with any status other than Ok. The firm starts
  // with one entry, "Late", which is why it comes first below.
  const entries = () => list('AuditLog', `CorvantaAuditLog_student_id=${near.Student}&status=Ok&sort=id`);
  // The second call finds that the first still stands, so takeAnswer returns early and no second
  // entry is written.
  for (const _ of [1, 2]) await save('Student', { id: near.Student, ...help });
  as('staff');
  expect(await entries()).toMatchObject([{ status: 'Late' }, { status: 'Welfare Alert', resolved: null }]);

  const resident = await new Model.Student({ id: near.Student }).fetch({ expand: ['member_id', 'guardians'] });
  // Either status_changed or the status Ok makes followStatus resolve the entries that are open.
  await resident.update({ status: 'Ok', status_changed: 1 });
  expect(await entries()).toMatchObject([{ status: 'Late' }, { resolved: expect.stringMatching(/^\d\d-\d\d-\d{4} \d\d:\d\d:\d\d$/) }]);
});

// Each row names who saves the outdated record, what they change in it and what of that must
// remain.
test.each([
  ['a form of staff', 'staff', { status: 'Ok', room_number: 'B2' }, { room_number: 'B2' }],
  ['a reset', 'staff', { status: 'Ok', status_changed: 1, recent_status_time: timestampOf() }, {}],
  ['word that a second phone asks', 'resident', { virtual_shoulder_tap_ack: 1 }, { virtual_shoulder_tap_ack: 1 }],
] as const)('%s that was read before a call for help leaves it standing, also for "I am fine" after that', async (_, who, sent, after) => {
  const { near, save, stored, as } = firmForTest('resident');
  // Read before the call for help, so this copy still says that there was no response.
  const read = stored('Student', near.Student);
  await save('Student', { id: near.Student, ...help });
  as(who);
  // The outdated copy carries response 0 while the stored row has a call. By that settleStatus
  // knows it is older, and removes the status fields but lets others through, such as room B2.
  await save('Student', { ...read, ...sent });
  as('resident');
  await save('Student', { id: near.Student, ...fine, virtual_shoulder_tap_ack: undefined });
  expect(stored('Student', near.Student)).toMatchObject({ status: 'Welfare Alert', recent_status_time: expect.any(String), ...after });
});

test('who sets a status by hand reads first of a call for help that has come meanwhile', async () => {
  const { near, save, stored, as } = firmForTest('administrator');
  const resident = await new Model.Student({ id: near.Student }).fetch({ expand: ['member_id'] });
  // The draft remembers the status it was read with. Saving it must fail and show the current one,
  // so that the administrator does not overwrite a call they have not seen.
  const draft = resident.copy().set({ status: 'Unknown' });
  as('resident');
  await save('Student', { id: near.Student, ...help });
  as('administrator');
  await expect(draft.save()).rejects.toMatchObject({ errors: { status: 'It says now:\nWelfare Alert' } });
  expect(stored('Student', near.Student).status).toBe('Welfare Alert');
});

test('the status follows curfew monitoring, also where a form has only the switch; an alert stays', async () => {
  const { near, save, stored } = firmForTest('administrator');
  // Sends back the whole stored record with the switch changed. Its status equals the stored one,
  // so settleStatus takes it as not set by hand and derives it from the switch.
  const switchTo = async (curfew_configuration: number, values = {}) => {
    await save('Student', { ...stored('Student', near.Student), curfew_configuration, ...values });
    return stored('Student', near.Student).status;
  };
  // The calls run from left to right, each on the result of the one before: off gives "Curfew
  // Off", on clears it to null, off brings it back.
  expect([await switchTo(0, { status: 'Curfew Off' }), await switchTo(1), await switchTo(0)]).toEqual(['Curfew Off', null, 'Curfew Off']);
  await switchTo(1, { status: 'Late' });
  // "Late" is an alert, so switching monitoring off must not hide it.
  expect(await switchTo(0)).toBe('Late');
});

test('the filters of the residents list', async () => {
  const { near, add, member, idsOf, list } = firmForTest('staff');
  // The date of birth of someone who turns 18 in that many days: parseInt reads the year, so
  // 2027-03-05 becomes 2009-03-05. born(0) is 18 today and born(1) is still 17.
  const born = (days: number) => `${parseInt(day(days)) - 18}${day(days).slice(4)}`;
  const resident = (name: string, values: object) =>
    add('Student', { property_id: near.Property, member_id: member(name, 'O’Brien'), ...values });
  // Sits just outside the limits: 18 tomorrow, and last signed in yesterday at 23:59, which must
  // not count as today.
  const minor = resident('Ava', {
    dob: born(1),
    status: 'Late',
    last_checkin: at(-1, '23:59'),
    lease_start: '2027-02-06',
    lease_end: '2027-12-10',
  });
  const adult = resident('Leo', {
    dob: born(0),
    room_number: 'B117',
    last_checkin: at(0),
    lease_start: '2027-01-01',
    lease_end: '2027-06-30',
  });
  // Searches ignore case, accents and the kind of apostrophe, and each word must match something.
  // "O’BrienLeo" is found because the family name is also joined to the first name. %25 arrives as
  // a percent sign, which must be searched for literally and not match everybody. under_18=false
  // switches the filter off instead of asking for adults.
  const cases: [string, number[]][] = [
    ['under_18=true', [minor]],
    ['over_18=1', [near.Student, adult]],
    ['under_18=false&general_search=', [near.Student, minor, adult]],
    ['signed_in_today=true', [adult]],
    ['curfew_status=Late', [minor]],
    ['lease_start=2027-02-06', [minor]],
    ['lease_end=2027-06-30', [adult]],
    [`general_search=o'brien av`, [minor]],
    ['general_search=ó´BRIEN léo', [adult]],
    ['general_search=O’BrienLeo', [adult]],
    ['general_search=obrien leo', [adult]],
    ['general_search=b11', [adult]],
    ['general_search=%25', []],
    [`CorvantaStudent_last_checkin=${dayOf()}`, [adult]],
  ];
  // Sorting by id fixes the order, and the query is passed as the message so that a failure names
  // its case.
  for (const [query, ids] of cases) expect(await idsOf('Student', `${query}&sort=id`), query).toEqual(ids);
  // A date that cannot be read is refused with a 400 and not taken as an empty filter.
  await expect(list('Student', 'lease_start=soon')).rejects.toThrow('400');
});

test('a name with an accent stands among those that begin with the plain letter, in the list and in its export', async () => {
  const { near, add, member, idsOf, site } = firmForTest('staff');
  const names = { Łukasz: 'Zhang', Zoë: 'Özil', Ian: 'Đặng' };
  // Object.entries keeps the order in which the names are written, on which this destructuring
  // relies.
  const [zhang, ozil, dang] = Object.entries(names).map(([firstname, lastname]) =>
    add('Student', { property_id: near.Property, member_id: member(firstname, lastname) }),
  );
  // Đ sorts as D and Ö as O, so the order is D, O, Reed, Z. Sorted by character code, both would
  // come after Z.
  expect(await idsOf('Student', 'sort=Member.lastname')).toEqual([dang, ozil, near.Student, zhang]);
  expect(await idsOf('Student', '')).toEqual([dang, zhang, near.Student, ozil]); // By their whole name, as at an event's door.
  const { body } = await site.request('GET', `/custom/corvanta/corvantastudent/export_students/${near.Property}`);
  // Takes the second column of each line. Lines whose first column contains a space are passed
  // over.
  expect(String(body).match(/(?<=^[^, ]+,)[^,]+/gm)).toEqual(['Đặng', 'Özil', 'Reed', 'Zhang']);
});

test('what belongs to a resident goes with them; their guardian stays', async () => {
  const { near, site, stored } = firmForTest('staff');
  await site.request('DELETE', addressOf('Student', near.Student));
  for (const name of ['AuditLog', 'Holiday', 'NotificationLog', 'CyclicalWelfareResponse', 'StudentEvent', 'StudentBookEvent'] as const) {
    // Reading the row must throw: the records are gone, not just detached from the resident.
    expect(() => stored(name, near[name]), name).toThrow('not there');
  }
  // The guardian remains, but the link to the deleted resident does not.
  expect(stored('Guardian', near.Guardian, 'students').students).toEqual([]);
});

test.each([
  ['Curfew Breach', [help, fine]],
  ['Isolation Breach', [help, help, fine]],
  ['Late', [fine]],
])('"I am fine" closes only the welfare alert: %s stays, with its entry, until staff close it', async (status, answers) => {
  const { near, save, stored, site, as } = firmForTest('resident');
  const id = near.Student;
  const open = () => site.server.records('Corvanta.AuditLog').list({ student_id: id, resolved: 'ISNULL' });
  // Saving the status also writes its audit entry, the one that must still be open at the end.
  site.server.records('Corvanta.Student').save({ ...tapped, status }, id);
  for (const answer of answers) {
    // Opens a new check before each answer, as a call that still stands would block the next one.
    site.server.records('Corvanta.Student').save(tappedAgain, id);
    expect((await save('Student', { id, ...answer })).status).toBe(200);
  }
  expect(stored('Student', id)).toMatchObject({ status, virtual_shoulder_tap_time: null });
  // The welfare entries are resolved and the first alert is left, which is also where uncover
  // finds the status to restore.
  expect(open()).toMatchObject([{ status }]);

  as('staff');
  // Staff closing the alert resolves all open entries, so there is nothing left for a later answer
  // to bring back.
  await save('Student', { id, status: 'Ok', status_changed: 1 });
  as('resident');
  await save('Student', { id, ...help });
  site.server.records('Corvanta.Student').save(tappedAgain, id);
  // The ack time differs from the one in fine, which is already stored from the first round. With
  // the same time this would not count as a new answer.
  await save('Student', { id, ...fine, virtual_shoulder_tap_ack_time: '06-03-2027 08:00:00' });
  expect([stored('Student', id).status, open()]).toEqual(['Ok', []]);
});

test('a breach that a welfare alert has covered is back with the time at which it began', async () => {
  const { near, add, save, stored, site } = firmForTest('resident');
  const id = near.Student;
  // Gives the breach a start of 23:00, earlier than the 23:40 of the welfare alert that covers it.
  add('AuditLog', { student_id: id, status: 'Curfew Breach', created: at(-1, '23:00') });
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert', recent_status_time: at(-1, '23:40') }, id);
  await save('Student', { id, ...fine });
  // uncover copies the time from the entry's created field, so the breach does not seem to have
  // begun at 23:40 or now.
  expect(stored('Student', id)).toMatchObject({ status: 'Curfew Breach', recent_status_time: at(-1, '23:00') });
});

test('a breach after which staff have signed the resident in does not come back with a later "I am fine"', async () => {
  const { near, save, stored, site, as } = firmForTest('staff');
  const id = near.Student;
  const residents = site.server.records('Corvanta.Student');
  residents.save({ status: 'Curfew Breach' }, id);
  // Ok from staff resolves the breach's entry. After the welfare alert is answered, uncover finds
  // no open entry and the status stays Ok.
  await save('Student', { id, status: 'Ok', last_checkin: at(0) });
  for (const values of [tappedAgain, { status: 'Welfare Alert' }]) residents.save(values, id);
  as('resident');
  await save('Student', { id, ...fine });
  expect(stored('Student', id).status).toBe('Ok');
});

test.each(['resident', 'staff'] as const)(
  'a %s who was silent so long that it raised an alert, and then asks for help, is heard once more, and their breach still waits',
  async role => {
    const { near, add, save, stored, site } = firmForTest(role);
    // For staff, the resident is a new record that shares the member of their login. That makes
    // isOwnAnswer treat their call as an answer from a phone.
    const id = role === 'staff' ? add('Student', { property_id: near.Property, member_id: site.as(logins.staff)!.member }) : near.Student;
    const residents = site.server.records('Corvanta.Student');
    // Without a phone number for welfare alerts the outbox would have nothing to count.
    site.server.records('Corvanta.AlertConfig').save({ welfare_alert_phone: '0491570006' }, near.AlertConfig);
    // A check over a breach, then a welfare alert without any call, as after a long silence. The
    // two saves together give one message.
    for (const values of [{ ...tapped, status: 'Curfew Breach' }, { status: 'Welfare Alert' }]) residents.save(values, id);
    expect(site.server.outbox.list()).toHaveLength(1);
    // The first call is a new alert although the status is the same, because its ack flag is set.
    // The second finds a call standing and sends nothing, so the count goes from 1 to 2.
    for (const _ of [1, 2]) await save('Student', { id, ...help });
    expect(site.server.outbox.list()).toHaveLength(2);
    residents.save(tappedAgain, id);
    await save('Student', { id, ...fine });
    expect(stored('Student', id).status).toBe('Curfew Breach');
  },
);

test('staff who live here sign themselves in at the desk, also after they have answered on their phone', async () => {
  const { near, add, save, stored, site } = firmForTest('staff');
  const id = add('Student', { property_id: near.Property, member_id: site.as(logins.staff)!.member });
  site.server.records('Corvanta.Student').save(tapped, id);
  await save('Student', { id, ...fine });
  site.server.records('Corvanta.Student').save({ status: 'Unknown' }, id);
  // The whole record brings back the answer just as it is stored. As no answer field differs,
  // isOwnAnswer is false and the sign-in counts as the work of staff.
  await save('Student', { ...stored('Student', id), last_checkin: at(0), status: 'Ok' });
  expect(stored('Student', id).status).toBe('Ok');
});

test('a welfare answer cannot be taken back, and staff are told of a "Poor" one', async () => {
  const { near, save, site } = firmForTest('resident');
  const id = near.CyclicalWelfareResponse;
  expect((await save('CyclicalWelfareResponse', { id, response: 'Good' })).status).toBe(403);
  expect((await site.request('DELETE', addressOf('CyclicalWelfareResponse', id))).status).toBe(403);

  // Both the property's switch and a phone number are set, so that a poor answer can reach staff.
  site.server.records('Corvanta.Property').save({ cyclical_welfare_notify_poor: 1 }, near.Property);
  site.server.records('Corvanta.AlertConfig').save({ welfare_alert_phone: '0491570006' }, near.AlertConfig);
  for (const response of ['Good', 'Poor']) await save('CyclicalWelfareResponse', { student_id: near.Student, response });
  // Two answers, one message: "Good" tells nobody.
  expect(site.server.outbox.list()).toHaveLength(1);

  // The shared cid marks the second request as a repeat of the first, as when a phone got no
  // response and sends again.
  const sentTwice = { student_id: near.Student, response: 'Poor', cid: crypto.randomUUID() };
  const answers = [await save('CyclicalWelfareResponse', sentTwice), await save('CyclicalWelfareResponse', sentTwice)];
  expect(answers[1]!.body.id).toBe(answers[0]!.body.id);
  // One more message and not two, since the repeat finds a stored answer and raises no alert.
  expect(site.server.outbox.list()).toHaveLength(2);
});

test('a resident does not learn when the record of a fellow attendee changed', async () => {
  const { near, add, member, list, idsOf } = firmForTest('resident');
  // Changed nine days ahead, so this record would be first if its time had any influence on the
  // lists below.
  const fellow = add('Student', { property_id: near.Property, member_id: member('Ava', 'Kim'), modified: at(9) });
  add('StudentEvent', { student_id: fellow, event_id: near.Event, status: 'GOING' });
  expect((await list('Student', `ids=${fellow}`)).map(row => row.modified)).toEqual([undefined]);
  // Hiding the field is not enough: a filter on it would reveal the time by whether the fellow is
  // found.
  for (const query of ['last_sync=1', `modified=${at(9)}`]) expect(await idsOf('Student', query), query).not.toContain(fellow);
  // The order must not tell either. Newest first would put the fellow in front if the hidden time
  // were used.
  expect(await idsOf('Student', 'sort=modified&direction=desc')).toEqual([near.Student, fellow]);
});

test('nobody takes the address of a resident who has no login yet', async () => {
  const { near, add, site, stored } = firmForTest('resident');
  const email = 'ava@example.org';
  // Inserted as a member with an address but without a login, so a check of logins alone would
  // miss it.
  add('Student', { property_id: near.Property, member_id: site.seed.insert('Core.Member', { firstname: 'Ava', lastname: 'Kim', email }) });
  const taking = await site.request('PUT', `/feature/core/coremember/api/${stored('Student', near.Student).member_id}`, { email });
  // Signs out, as registration is done by somebody without a session.
  site.as();
  site.server.records('Core.Setting').save({ register_enable: 1 }, site.server.settings().id);
  const newcomer = { email, password: 'twelve letters', tc_checked: 1, firstname: 'Eve', lastname: 'Low' };
  const registering = await site.request('POST', '/feature/users/api', newcomer);
  // A changed address and a new registration must meet the same refusal.
  for (const { body } of [taking, registering]) expect(body.message).toBe('This email address is already in use.');
});
