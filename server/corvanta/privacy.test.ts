/*
 * Checks that lists, expands, filters and saves tell each role no more than it may know. Each test
 * builds a small firm signed in as one role, where `near` holds records around that person's own
 * house and `far` those of another. `add` puts further records in place whatever the role may do,
 * requests then read them as that role, and `stored` shows what was really kept. Filters matter as
 * much as answers, because a match alone would confirm a guess about a hidden value.
 */
import { expect, test } from 'vitest';
import { entityOf, type Entity } from '../../src/lib/entity';
import { storedEntities } from '../records';
import { at } from './seed/clock';
import { addressOf, firmForTest, type Role } from './testing/small-firm';

/** Every relation, and every relation of those. */
function everythingAbout(entity: Entity) {
  // A relation whose target has no relations of its own adds no path; the others appear as the
  // first half of a `key.deeper` path. The bar is what separates entries in `expand`.
  return entity.relations.flatMap(({ key, field }) => entityOf(field.to).relations.map(deeper => `${key}.${deeper.key}`)).join('|');
}

// Each row pairs a role with pieces of text that must be absent from all its answers. Quotes
// narrow a piece: one at the end matches only where a JSON string ends, and one on both sides only
// the whole string.
test.each<[Role, string[]]>([
  ['visitor', ['Reed', 'Staff"', '@example.org', 'notice', '"site"', '22:00"']],
  ['resident', ['Noah', 'Priya', 'Far film', 'Far notice', 'Jo Reed', 'rooms@', '"site"', '"Late"']],
  ['staff', ['Noah', 'noah@', 'omar@', 'tom@', 'Far House', 'Far film', 'Far notice']],
  ['corporate', ['admin@']],
])('no list and no expand tells %s what is not theirs, or any token', async (role, secrets) => {
  const { site, near, as } = firmForTest(role);
  // Their own push token came from their own phone.
  const own = as(role)?.member;
  // Cleared first, so a push token or endpoint found below must be somebody else's.
  if (own) site.server.records('Core.Member').save({ token: null, endpoint_arn: null }, own);
  let told = '';
  // The `$` belongs to the Core half alone: Core.Member and Core.User are taken by their full
  // names, the Corvanta entities by their prefix.
  for (const entity of storedEntities().filter(({ name }) => /^(Corvanta\.|Core\.(Member|User)$)/.test(name))) {
    const { status, body } = await site.request('GET', `${entity.urls.front}?expand=polygon|property_stats|${everythingAbout(entity)}`);
    // Being refused a list is fine. Another status must fail here, since an error body would hold
    // no secrets and pass the checks below unnoticed.
    expect([200, 401, 403], entity.name).toContain(status);
    told += JSON.stringify(body);
  }
  // Proves that something was really read. If each list had been refused, the search for secrets
  // would succeed on nothing.
  expect(told).toContain(site.server.records('Corvanta.Event').get(near.Event).name);
  for (const secret of [...secrets, 'starrez token', 'push token', 'push endpoint', 'scrypt']) {
    // Comparing a boolean keeps the collected answers out of the failure message, which names just
    // the secret.
    expect(told.includes(secret), secret).toBe(false);
  }
});

test('the token of an outside site is kept when its record is saved, and not even an administrator reads it', async () => {
  const { near, save, list, site } = firmForTest('administrator');
  // The save sends a token field, yet the answer leaves it out and the last check finds the stored
  // token as it was.
  expect((await save('StarrezDatabase', { id: near.StarrezDatabase, subdomain: 'north', token: '' })).body).not.toHaveProperty('token');
  // Matching on the token would let someone test guesses, so the filter is refused as unknown,
  // even with the right value.
  await expect(list('StarrezDatabase', 'token=starrez token')).rejects.toThrow('Unknown filter');
  // Read from the table itself, as the answers do not carry the token. DISTINCT gives a single
  // entry only while all rows still agree.
  expect(site.server.database.column('SELECT DISTINCT token FROM plugin_corvanta_starrez_databases')).toEqual(['starrez token']);
});

test('filters that name foreign records or hidden fields find nothing', async () => {
  const { far, near, idsOf, site, stored } = firmForTest('staff');
  const asked = {
    Student: [
      `property_id=${far.Property}`,
      `event_id=${far.Event}`,
      `guardian_id=${far.Guardian}`,
      'general_search=Noah',
      'Member_email=noah',
      'Member_token=push',
      'Member_endpoint_arn=push',
    ],
    Event: [`property_id=${far.Property}`, `portfolio_id=${far.Portfolio}`, `student_id=${far.Student}`],
    Post: [`property_id=${far.Property}`],
    AuditLog: [`student_id=${far.Student}`],
    University: [`student_id=${far.Student}`],
    PelbrookStaff: [`manage_property_id=${far.Property}`, 'Member_email=omar'],
  };
  // Finding nothing is the expected answer: a hit would reveal that a foreign record is tied to a
  // student, event or post, or what a hidden field contains.
  for (const [name, queries] of Object.entries(asked)) for (const query of queries) expect(await idsOf(name, query), query).toEqual([]);
  // Of two properties asked for together, the foreign one drops out without spoiling the match on
  // the other.
  expect(await idsOf('Student', `CorvantaStudent_property_id=${near.Property}|${far.Property}`)).toEqual([near.Student]);

  // Here the student is sought by member instead of by id. The foreign one exists, but the answer
  // is an empty object.
  const lookup = `${addressOf('Student', 0)}?CorvantaStudent_member_id=${stored('Student', far.Student).member_id}`;
  expect((await site.request('GET', lookup)).body).toEqual({});
  expect((await site.request('GET', `/custom/corvanta/corvantastudent/universitiesByProperty/${far.Property}`)).status).toBe(404);
});

test('fellow attendees are first names, and those who wait are not even that', async () => {
  const { near, add, member, list, idsOf } = firmForTest('resident');
  // What must stay unseen is the surname Hidden or the room A1, so one pattern can search the
  // whole answer for both.
  const neighbour = (name: string) => add('Student', { property_id: near.Property, member_id: member(name, 'Hidden'), room_number: 'A1' });
  const [ava, leo] = [neighbour('Ava'), neighbour('Leo')];
  const guests = JSON.stringify([{ first_name: 'Sam', last_name: 'Hidden' }]);
  add('StudentEvent', {
    student_id: ava,
    event_id: near.Event,
    status: 'paid',
    quantity: 2,
    additional_attendees: guests,
    custom_answer: 'Hidden',
  });
  add('StudentEvent', { student_id: leo, event_id: near.Event, status: 'WAITLISTED' });
  // Swim names `leo` among its students directly, while his tie to near.Event is only a place on
  // the waiting list.
  const swim = add('Event', { name: 'Swim', start: at(3), end: at(4), is_published: 1, propertys: [near.Property], students: [leo] });

  const expand = 'member_id|property|student_events|student_events_event_id';
  const attendees = await list('Student', `CorvantaStudent_event_id=${near.Event}&expand=${expand}`);
  expect(attendees.map(({ id }) => id).sort()).toEqual([near.Student, ava]);
  // The guest's surname is cut out of the stored JSON, not just out of the member. The count of 3
  // is Ava's quantity of 2 and the resident's own place; the waiting booking adds none.
  expect(attendees.find(({ id }) => id === ava)).toMatchObject({
    _member_id: { firstname: 'Ava' },
    _property_id: { name: 'Near House' },
    _student_events: [{ additional_attendees: '[{"first_name":"Sam"}]', _event_id: { attendee_count: 3 } }],
  });
  expect(JSON.stringify(attendees)).not.toMatch(/Hidden|A1|ava@/);

  // These values exist, so an empty result shows that the hidden fields cannot be searched, not
  // that nothing would match.
  for (const query of ['Member_lastname=Hidden', 'member_name=Ava Hidden', 'general_search=Hidden', 'room_number=A1']) {
    expect(await idsOf('Student', query), query).toEqual([]);
  }
  // Swim is found through the student it names, but the next check keeps the waiting list of
  // near.Event from being found the same way.
  expect(await idsOf('Event', `student_id=${leo}`)).toEqual([swim]);
  expect(await idsOf('Event', `students=${leo}`)).not.toContain(near.Event);
  // The resident learns their own status for the event, while the list of students stays empty.
  expect(await list('Event', `id=${near.Event}&expand=students|attendance_status`)).toMatchObject([
    { students: [], attendance_status: 'PAID' },
  ]);
});

test('whoever looks after a house reads the names and houses of all guests of its events, checks them in, and learns nothing else', async () => {
  const { near, far, add, member, list, idsOf, save, site, stored } = firmForTest('staff');
  // Both private fields of the booking say Hidden, which makes a leak easy to search for later.
  const ticket = { event_id: near.Event, transaction_id: 'Hidden', custom_answer: 'Hidden', quantity: 2 };
  const booking = add('StudentEvent', { ...ticket, student_id: far.Student, status: 'PAID' });
  const waiting = add('Student', { property_id: far.Property, member_id: member('Ava', 'Cohen') });
  add('StudentEvent', { ...ticket, student_id: waiting, status: 'WAITLISTED' });

  const ofEvent = `CorvantaStudent_event_id=${near.Event}`;
  // Asks for as much as a request can, so that what is missing from the answer was withheld and
  // not merely left unrequested.
  const guests = await list('Student', `${ofEvent}&expand=all|${everythingAbout(entityOf('Corvanta.Student'))}`);
  expect(guests.map(({ id }) => id)).toEqual([near.Student, far.Student]);
  const seen = {
    id: booking,
    student_id: far.Student,
    event_id: near.Event,
    member_name: 'Noah Reed',
    status: 'PAID',
    quantity: 2,
    ticket_price: null,
    additional_attendees: null,
    event_sign_in: null,
  };
  // The creation time varies, so it is taken out; the rest is compared with toEqual, which fails
  // on an extra field where toMatchObject would let it through.
  const { created: _, ...guest } = guests[1]!;
  expect(guest).toEqual({
    id: far.Student,
    member_name: 'Noah Reed',
    property_id: far.Property,
    _property_id: { id: far.Property, name: 'Far House', created: expect.anything(), modified: expect.anything() },
    student_events: [booking],
    _student_events: [expect.objectContaining(seen)],
  });
  // Needed besides the comparison above, because objectContaining tolerates further fields inside
  // the booking.
  expect(JSON.stringify(guest)).not.toContain('Hidden');

  // Even within the event's guest list, fields that are not shown for the far student must not
  // find them.
  for (const query of ['status=Ok', 'dob=2001-03-05', 'Member_email=noah', 'general_search=Noah'])
    expect(await idsOf('Student', `${ofEvent}&${query}`), query).not.toContain(far.Student);
  // Being able to read guests of an event does not widen the plain lists of students and
  // properties.
  expect([await idsOf('Student'), await idsOf('Property')]).toEqual([[near.Student], [near.Property]]);

  const helper = { id: near.TeamMember, propertys: [near.Property, far.Property] };
  const others = [
    ['GET', addressOf('Student', far.Student)],
    ['GET', `/custom/corvanta/corvantastudent/universitiesByProperty/${far.Property}`],
    ['PUT', addressOf('TeamMember', near.TeamMember), helper],
  ] as const;
  // Adding the event filter to an address must not open the record behind it, nor let staff give
  // themselves a further property.
  for (const [method, address, sent] of others)
    expect((await site.request(method, `${address}?${ofEvent}`, sent)).body.message, address).toContain('is not there');

  // All the visible fields are sent back with a sign-in time and another status. Only the time is
  // stored: the status stays PAID and the unseen transaction id survives.
  expect((await save('StudentEvent', { ...seen, event_sign_in: at(0), status: 'GOING' })).status).toBe(200);
  expect(stored('StudentEvent', booking)).toMatchObject({ event_sign_in: at(0), status: 'PAID', transaction_id: 'Hidden' });
  const removal = { student_id: far.Student, event_id: near.Event };
  expect((await site.request('POST', '/custom/corvanta/corvantaevent/removeResidentFromEvent', removal)).status).toBe(404);
});

test('what a resident has booked elsewhere stands among the events of their house', async () => {
  const { near, far, add, idsOf } = firmForTest('resident');
  // The events are aimed at the far house, so nothing but the booking can bring them in. Status is
  // matched whatever its case, and a waiting place counts, but REMOVED does not; hence the slice
  // of three.
  const booked = ['GOING', 'paid', 'WAITLISTED', 'REMOVED'].map(status => {
    const event = add('Event', { name: status, start: at(3), end: at(4), is_published: 1, propertys: [far.Property] });
    add('StudentEvent', { student_id: near.Student, event_id: event, status });
    return event;
  });
  expect(await idsOf('Event', `CorvantaEvent_property_id=${near.Property}&sort=id`)).toEqual([near.Event, ...booked.slice(0, 3)]);
});

test('a notice to several residents does not tell them of one another', async () => {
  const { near, add, member, list, idsOf } = firmForTest('resident');
  const ava = add('Student', { property_id: near.Property, member_id: member('Ava', 'Cohen') });
  add('StudentEvent', { student_id: ava, event_id: near.Event, status: 'GOING' });
  const id = add('Post', { title: 'Your rent is overdue', is_published: 1, students: [near.Student, ava] });
  expect(await list('Post', `id=${id}&expand=students`)).toMatchObject([{ students: [near.Student] }]);
  // The post does name this neighbour and the resident may read it, yet asking for it by her id
  // must find nothing.
  expect(await idsOf('Post', `student_id=${ava}`)).toEqual([]);
});

test('residents and visitors are shown only what has been published, once its time has come', async () => {
  const { near, far, add, member, idsOf, as } = firmForTest('resident');
  const here = { propertys: [near.Property], is_published: 1 };
  const event = (values: object) => add('Event', { name: 'Event', start: at(5), end: at(6), ...here, ...values });
  const post = (values: object) => add('Post', { title: 'Post', ...here, ...values });
  // Three reasons to stay hidden: unpublished, a template, or due only tomorrow. The last sets the
  // scheduling fields of events and of posts together, so one object serves both.
  for (const hidden of [
    { is_published: 0 },
    { is_library: 1 },
    { schedule_publish: 1, publish_date: at(1), is_scheduled: 1, schedule_date: at(1) },
  ]) {
    event(hidden);
    post(hidden);
  }
  const due = event({ schedule_publish: 1, publish_date: at(-1) });
  // Already over and aimed at the far house, with only the portfolio in common. The same values
  // are added twice, and just the copy shared on the app may appear.
  const over = { start: at(-9), end: at(-8), propertys: [far.Property], portfolios: [near.Portfolio] };
  const shared = event({ ...over, shared_on_mobile_app: 1 });
  event(over);
  const personal = post({ propertys: [], students: [near.Student] });
  const ava = add('Student', { property_id: near.Property, member_id: member('Ava', 'Cohen') });
  // Names the resident's portfolio but another student, so the portfolio alone must not bring it
  // to them.
  post({ propertys: [], portfolios: [near.Portfolio], students: [ava] });
  event({ propertys: [add('Property', { name: 'Closed', archived: 1 })] });

  expect(await idsOf('Event', 'sort=id')).toEqual([near.Event, due, shared]);
  expect(await idsOf('Post', 'student_session_posts=1&ended_last_30=1&sort=id')).toEqual([near.Post, personal]);
  as('visitor');
  // A visitor is not tied to one house and so sees the far event too, but neither the shared past
  // one nor the one at the archived property.
  expect(await idsOf('Event', 'sort=id')).toEqual([near.Event, far.Event, due]);
});
