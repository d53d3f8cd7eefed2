/*
 * Checks the rules of the Corvanta records without a server: relations between entities, search
 * filters, validation, and what events, posts and residents derive from their values. Most cases
 * are rows of a table, built into a record and compared with a wanted result. The base rows at the
 * top are valid by themselves, so a case spreads one and changes just the values that it is about.
 * Days and moments are passed in where a rule depends on today, which keeps the results
 * independent of the clock.
 */
import { describe, expect, test } from 'vitest';
import { blank, type AnyRecord } from '../lib/data';
import '../entities';
import { allEntities, checkDefinitions, entityOf, farSideOf, filterEntityOf, momentOf, type EntityName, type Row } from '../lib/entity';
import { Model } from './model';
import { sortByCreated, sortByModified } from './records';
import { expandCoreMemberName } from './records/members';
import { ageOf, beforeLease, inLease, isIsolating, isSignedInToday, optsOut } from './values';

const member = { firstname: 'Mia', lastname: 'Reed', email: 'mia@example.org' };
/**
 * The password has 14 characters, above the minimum of 12, and both entries agree. Each failing
 * login case breaks one of these conditions.
 */
const newLogin = { _member_id: member, password: 'twelve letters', confirm_password: 'twelve letters' };
/**
 * The event lasts from 19:30 to 22:00 on one evening. The cases below lean on these two moments as
 * limits for deadlines and publish dates.
 */
const event = { name: 'Film night', start: '2027-03-19 19:30:00', end: '2027-03-19 22:00:00' };
/**
 * 102,400 bytes is 100 times 1024, the largest picture that passes. One byte more is refused in
 * the last case of the table of rules.
 */
const post = { title: 'Hot water', _feature_image: { size: 102_400, name: 'tap.png' } };

test('every relation knows its other side, or that it has none', () => {
  // An inconsistent definition should stop the test here, before the relations are walked one by
  // one.
  checkDefinitions();
  for (const entity of allEntities().filter(({ featureName }) => featureName === 'Corvanta')) {
    for (const { key, field } of entity.relations) {
      const far = farSideOf(entity, key);
      // Going to the far side and back must end at the key where it began. A relation without a
      // far side is passed over, and the second argument names the entity and key when a case
      // fails.
      if (far) expect(farSideOf(entityOf(field.to), far.key)?.key, `${entity.name}.${key}`).toBe(key);
    }
  }
});

// The filters are written without the prefix of their entity, in one string separated by spaces.
// The names are what the server expects, so a renamed relation that changes one of them fails
// here.
test.each<[EntityName, string]>([
  ['Corvanta.Property', 'residence_id has_property_id university_contact_details_id alert_settings_id staff_id portfolio_id'],
  ['Corvanta.PropertyManager', 'manages_portfolio_id general_manager_id has_posts_id has_event_id'],
  ['Corvanta.Event', 'has_image_id property_id portfolio_id student_id is_library'],
  ['Corvanta.Guardian', 'student_id'],
])('%s is searched under the names that the server knows', (name, filters) => {
  const entity = entityOf(name);
  // Each name gets the prefix of its entity and an underscore in front. The comparison allows
  // further filters, so a new one needs no change here, while a missing one fails.
  const wanted = filters.split(' ').map(filter => `${entity.prefix}_${filter}`);
  expect(Object.keys(filterEntityOf(entity).fields)).toEqual(expect.arrayContaining(wanted));
});

// Each row holds an entity, its values and the errors wanted, with undefined for a valid record.
// Many pairs sit on both sides of a limit: an RSVP deadline at the event's end of 22:00 passes,
// and one at midnight, two hours later, fails. Some rules wait for another value: a publish date
// after the deadline is refused only with `schedule_publish` on, and a database needs its token
// only while it has no id. Lease days are read day first, so 10-01-2027 is 10 January and lies
// before 6 February.
test.each<[EntityName, Row, Row | undefined]>([
  ['Corvanta.Region', {}, undefined],
  ['Corvanta.Region', { name: 'x'.repeat(65) }, { name: 'Name must be between 1 and 64 characters' }],
  ['Corvanta.Portfolio', { region_id: 1 }, undefined],
  [
    'Corvanta.Role',
    { name: ' ' },
    { name: 'Name is required', has_roles: 'Has role is required', property_id: 'Please select a Property' },
  ],
  ['Corvanta.StarrezDatabase', { subdomain: 'north' }, { token: 'Token is required' }],
  ['Corvanta.StarrezDatabase', { id: 1, subdomain: 'north' }, undefined],
  ['Corvanta.Administator', newLogin, undefined],
  ['Corvanta.Administator', { member_id: 4 }, undefined],
  ['Corvanta.Administator', {}, { member_id: 'Please add a member' }],
  ['Corvanta.Administator', { ...newLogin, password: '', confirm_password: '' }, { password: 'Password is required' }],
  [
    'Corvanta.Administator',
    { ...newLogin, password: 'short', confirm_password: 'short' },
    { password: 'Password must be at least 12 characters' },
  ],
  ['Corvanta.Administator', { ...newLogin, confirm_password: '' }, { confirm_password: 'Confirm Password must be the same as Password' }],
  ['Corvanta.TeamMember', { member_id: 4 }, undefined],
  ['Corvanta.TeamMember', { member_id: 4, propertys: [1] }, { portfolio_id: 'Please select a Portfolio' }],
  ['Corvanta.Student', { id: 1, member_id: 4, property_id: 1, lease_start: '06-02-2027', lease_end: '10-12-2027' }, undefined],
  [
    'Corvanta.Student',
    { id: 1, lease_start: '06-02-2027', lease_end: '10-01-2027' },
    { lease_end: 'Lease end must not be before lease start' },
  ],
  ['Corvanta.University', { name: 'Harbour College', email_preference: 'none' }, undefined],
  ['Corvanta.University', { name: 'Harbour College', email_preference: 'daily' }, { email: 'Email is required' }],
  ['Corvanta.Guardian', { guardian_name: 'Ana Silva', email_preference: 'breaches' }, { guardian_email: 'Guardian email is required' }],
  ['Corvanta.CheckInForm', { check_in_form_name: 'Evening', auto_response_email: '1' }, { email_question: 'Email question is required' }],
  ['Corvanta.Polygon', { name: 'Garden', color: '#a1B2c3', _coordinates: [{ longitude: 0, latitude: '-0.5' }] }, undefined],
  ['Corvanta.Polygon', { name: 'Garden', color: '#FFFF' }, { color: 'Please enter a valid hex colour value' }],
  ['Corvanta.Polygon', { name: 'Garden', _coordinates: [{ longitude: 151.2 }] }, { coordinates: 'Please check your model' }],
  ['Corvanta.Event', { ...event, start: '19-03-2027 19:30:00', rsvp_deadline: event.end }, undefined],
  [
    'Corvanta.Event',
    { ...event, end: event.start },
    { start: 'Start date must be before end date', end: 'End date must be after start date' },
  ],
  ['Corvanta.Event', { ...event, rsvp_deadline: '2027-03-20 00:00' }, { rsvp_deadline: 'Deadline must be before end date' }],
  ['Corvanta.Event', { ...event, rsvp_deadline: event.start, publish_date: event.end }, undefined],
  [
    'Corvanta.Event',
    { ...event, rsvp_deadline: event.start, publish_date: event.end, schedule_publish: 1 },
    { publish_date: 'Publish date must be before RSVP deadline' },
  ],
  ['Corvanta.Event', { ...event, schedule_publish: 1 }, { publish_date: 'Publish date is required' }],
  ['Corvanta.Event', { ...event, custom_question_required: 1 }, { custom_question: 'Custom question must not be empty' }],
  ['Corvanta.StudentEvent', { quantity: 11 }, { quantity: 'Quantity must be between 1 and 10' }],
  ['Corvanta.Post', post, undefined],
  ['Corvanta.Post', { title: 'Hot water', feature_image: 3 }, undefined],
  ['Corvanta.Post', { title: 'Hot water' }, { feature_image: 'Feature Image is required.' }],
  [
    'Corvanta.Post',
    { ...post, _feature_image: { size: 102_401, name: 'tap.png' } },
    { feature_image: 'Upload failed. Image must be no more than 100kB in size.' },
  ],
])('rules of %s: %j', (name, values, errors) => {
  // The whole set of errors is compared, so a rule that wrongly adds a message for another field
  // fails the case too.
  expect(blank.record(entityOf(name), values).validate()).toEqual(errors);
});

describe('an event', () => {
  const staff = new Model.PelbrookStaff({ id: 7 });

  // The id alone does not decide: a resident with id 7 is refused although the staff member with
  // id 7 made the event. Ids match as text or number, '7' or 7, and a `corporate_manager_id` of 0
  // counts as none, while 1 takes the right away from the staff member.
  test.each<[string, AnyRecord | undefined, Row, boolean]>([
    ['a corporate manager, whoever made it', new Model.CorporateManager({ id: 1 }), { pelbrook_staff_id: 7 }, true],
    ['the staff member who made it', staff, { pelbrook_staff_id: '7', corporate_manager_id: 0 }, true],
    ['the same, once head office is named', staff, { pelbrook_staff_id: 7, corporate_manager_id: 1 }, false],
    ['a colleague', staff, { pelbrook_staff_id: 8 }, false],
    ['a resident of the same id', new Model.Student({ id: 7 }), { pelbrook_staff_id: 7 }, false],
    ['nobody', undefined, {}, false],
  ])('edited by %s', (_, user, values, isAllowed) => {
    expect(new Model.Event(values).canBeEdited(user)).toBe(isAllowed);
  });

  // A property that is not in the collection, here 9, falls back to the word Event, and a
  // `property_id` of 0 lets the portfolio speak. Of the portfolios 4, 3 and 2, the nameless 4 is
  // left out, and the names do not follow the order of the ids given.
  test.each<[Row, string]>([
    [{ property_id: 1 }, 'Property Wattle House'],
    [{ property_id: 9 }, 'Property Event'],
    [{ property_id: 0, portfolio_id: 2 }, 'Portfolio Harbour'],
    [{ portfolios: [4, 3, 2] }, 'Portfolio Harbour, Riverside'],
    [{}, 'Portfolio Event'],
  ])('in the calendar, %j is "%s"', (values, realTitle) => {
    // The case's values are spread last, so they win over the base event. The id is given as text
    // and the start with the day first and no seconds, to show that both are converted.
    const item = new Model.Event({ id: '5', ...event, start: '19-03-2027 19:30', ...values }).toFullCalendar({
      currentProperties: new Model.PropertyCollection([{ id: 1, name: 'Wattle House' }]),
      currentPortfolios: new Model.PortfolioCollection([{ id: 2, name: 'Harbour' }, { id: 3, name: 'Riverside' }, { id: 4 }]),
    });
    // The id comes out as the number 5. Months count from 0 in a Date, so 2 is March.
    expect(item).toMatchObject({ id: 5, realTitle, start: new Date(2027, 2, 19, 19, 30), editable: false });
  });

  test('can be booked until its deadline, or without one until it starts', () => {
    // Nine in the morning of the day of the event lies before its start at 19:30, so booking is
    // open. With a deadline on the evening before, the same moment is too late.
    const morning = new Date(2027, 2, 19, 9);
    expect(new Model.Event(event).beforeDeadline(morning)).toBe(true);
    expect(new Model.Event({ ...event, rsvp_deadline: '2027-03-18 19:30:00' }).beforeDeadline(morning)).toBe(false);
  });
});

test("a post names who wrote it, not the member of the firm's staff who was linked with it", () => {
  // The second case holds both people, and the team member's name wins. The staff member is named
  // only where there is no team member, and with neither the author is an empty text.
  const staff = { pelbrook_staff_id: 1, _pelbrook_staff_id: { id: 1, member_name: 'Priya Nair' } };
  const author = { team_member_id: 2, _team_member_id: { id: 2, member_name: 'Tom Walker' } };
  expect([staff, { ...staff, ...author }, {}].map(values => new Model.Post(values).author)).toEqual(['Priya Nair', 'Tom Walker', '']);
});

test('a resident travels with the day first, a post with the year first', () => {
  // The birthday is given with the year first and must be turned round, while the check-in already
  // has the day first and must stay as it is.
  expect(new Model.Student({ dob: '2007-03-05', last_checkin: '05-03-2027 21:10:00' }).toJSON()).toMatchObject({
    dob: '05-03-2007',
    last_checkin: '05-03-2027 21:10:00',
  });
  // The missing seconds are filled with 00, and an end date that was never set is sent as null.
  expect(new Model.Post({ schedule_date: '05-03-2027 14:30' }).toJSON()).toMatchObject({
    schedule_date: '2027-03-05 14:30:00',
    end_date: null,
  });
});

test('posts are ordered newest first, photos oldest first', () => {
  // Each row carries one time as both created and modified, so the same rows serve both orders. By
  // time they run 3, 1, 2, which is neither the order given nor that of the ids.
  const rows = [
    { id: 1, time: '2027-01-02 10:00:00' },
    { id: 2, time: '2027-01-03 10:00:00' },
    { id: 3, time: '2027-01-01 10:00:00' },
  ].map(({ id, time }) => ({ id, created: time, modified: time }));
  expect(sortByModified(new Model.PostCollection(rows)).models.map(({ id }) => id)).toEqual([2, 1, 3]);
  expect(sortByCreated(new Model.EventSharePostImageCollection(rows)).models.map(({ id }) => id)).toEqual([3, 1, 2]);
});

describe('a resident on the calendar', () => {
  // The dates are chosen so that limits fall on different days: the lease starts on 6 February and
  // ends on 10 December, and the 18th birthday is 5 March 2027, which is also the day of the last
  // check-in and the end of the isolation.
  const mia = new Model.Student({
    dob: '05-03-2009',
    lease_start: '06-02-2027',
    lease_end: '10-12-2027',
    last_checkin: '05-03-2027 21:10:00',
    self_isolating: 1,
    self_isolation_start: '01-03-2027',
    self_isolation_end: '05-03-2027',
  });

  // The days stand just before or on a limit, or just after it. The lease includes its last day,
  // 10 December, and is over on the 11th. Isolation no longer counts on its end day, 5 March, yet
  // it does on 5 February, before its start. Under 'opt-in' the resident opts out from the 18th
  // birthday on, and a sign-in counts on its own day alone.
  test.each([
    ['2027-02-05', { age: 17, before: true, inLease: false, signedIn: false, isolating: true, optsOut: false }],
    ['2027-03-04', { age: 17, before: false, inLease: true, signedIn: false, isolating: true, optsOut: false }],
    ['2027-03-05', { age: 18, before: false, inLease: true, signedIn: true, isolating: false, optsOut: true }],
    ['2027-12-10', { age: 18, before: false, inLease: true, signedIn: false, isolating: false, optsOut: true }],
    ['2027-12-11', { age: 18, before: false, inLease: false, signedIn: false, isolating: false, optsOut: true }],
  ])('%s', (day, wanted) => {
    expect({
      age: ageOf(mia, day),
      before: beforeLease(mia, day),
      inLease: inLease(mia, day),
      signedIn: isSignedInToday(mia, undefined, momentOf(day)),
      isolating: isIsolating(mia, day),
      optsOut: optsOut(mia, 'opt-in', day),
    }).toEqual(wanted);
  });
});

test('an empty picture leaves a logo as it is, until it is filled', () => {
  // The logo is set as a stored value from the server, so the test begins with a property that
  // already has picture 7.
  const property = new Model.Property().set({ id: 1, logo: 7 }, { fromServer: true });
  const picture = blank.record(entityOf('Core.Image'));
  // The blank picture must not appear in what is sent, or it could replace the stored logo.
  expect(property.set({ _logo: picture }).toJSON()).toEqual({ id: 1, logo: 7 });
  // The same picture object is filled after it was handed over. Once it holds data it travels
  // under `_logo`, beside a `logo` of 0.
  picture.set({ data: 'data:image/png;base64,' });
  expect(property.set({ logo: 0, _logo: picture }).toJSON()).toMatchObject({ logo: 0, _logo: { data: 'data:image/png;base64,' } });
});

test('staff with one name are listed by it alone', () => {
  // The last name is null, as opposed to an empty text. Neither the word null nor a trailing space
  // may end up in the joined name.
  const staff = new Model.PelbrookStaff({ _member_id: { firstname: 'Sukarno', lastname: null } });
  expandCoreMemberName(staff);
  expect(staff.get('member_name')).toBe('Sukarno');
});
