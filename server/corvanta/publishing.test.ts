/*
 * Checks who may create, aim, change and delete events and posts, and what a save makes of the
 * values sent. A test usually saves as one role, may switch to another with `as`, and then
 * compares `stored`, which also shows ties that the signed-in role is not shown, with what lists
 * return. `add` and `store` put records in place without the rules of a save, which is how posts
 * without a creator or picture come about. Expected dates are relative to the test clock, in days.
 */
import { expect, test } from 'vitest';
import { Model } from '../../src/corvanta/model';
import { at, day } from './seed/clock';
import { addressOf, drawing, firmForTest } from './testing/small-firm';

const party = { name: 'Party', start: at(5, '20:00'), end: at(5, '23:00'), is_published: 1 };
/**
 * The claimed size is 1 whatever the content, so a check that believed it would let a large
 * picture through.
 */
const picture = (content = drawing) => ({ name: 'party.svg', size: 1, data: `data:image/svg+xml;base64,${btoa(content)}` });

test('the creator is who is signed in, and staff aim at nothing but their own properties', async () => {
  const { near, far, corporateManager, save, stored, add, as } = firmForTest('staff');
  // A second house in the same portfolio that this person does not look after. Aiming at the
  // portfolio must therefore end at one property, not two.
  add('Property', { name: 'Next door', portfolio_id: near.Portfolio });
  // Both creators are false claims: one is cleared and the other replaced by the signed-in staff
  // member.
  const claimed = { corporate_manager_id: corporateManager, pelbrook_staff_id: far.PelbrookStaff };
  const { id } = (await save('Event', { ...party, ...claimed, portfolios: [near.Portfolio] })).body;
  expect(stored('Event', id, 'propertys')).toMatchObject({
    pelbrook_staff_id: near.PelbrookStaff,
    corporate_manager_id: null,
    propertys: [near.Property],
  });

  // The three ways of naming a foreign place are tried one by one, so that each must be refused
  // for itself.
  for (const foreign of [{ propertys: [far.Property] }, { property_id: far.Property }, { portfolios: [far.Portfolio] }]) {
    expect((await save('Event', { id, ...foreign })).status, JSON.stringify(foreign)).toBe(403);
  }
  for (const foreign of [{ students: [far.Student] }, { event_id: far.Event }]) {
    expect((await save('Post', { id: near.Post, ...foreign })).status).toBe(403);
  }

  as('corporate');
  // The event is at the staff member's own house, but head office created it, and the creator
  // decides who may change it.
  const ofHeadOffice = (await save('Event', { ...party, property_id: near.Property })).body.id;
  as('staff');
  expect((await save('Event', { id: ofHeadOffice, name: 'Mine' })).status).toBe(403);
});

test("an event that head office has offered elsewhere too is still its author's to change and to delete, with its reminder", async () => {
  const { near, far, save, stored, feature_image, as, site } = firmForTest('corporate');
  const houses = [near.Property, far.Property];
  // Offers the event at both houses and clears its single property, which the author's later save
  // must not bring back.
  await save('Event', { id: near.Event, propertys: houses, property_id: null });
  const reminder = { title: 'Upcoming Event', feature_image, event_id: near.Event, is_scheduled: 1, schedule_date: at(1) };
  const former = (await save('Post', reminder)).body.id;

  as('staff');
  const event = (await site.request('GET', `${addressOf('Event', near.Event)}?expand=propertys`)).body;
  // The author is shown one of two houses. Sending this answer back must not be taken as a wish to
  // drop the other.
  expect(event.propertys).toEqual([near.Property]);
  // To its author, it seems to belong to their one house.
  expect((await save('Event', { ...event, property_id: near.Property, start: at(3), end: at(4) })).status).toBe(200);
  // Head office saved this reminder, but it names only the event and so belonged to the event's
  // author from the start.
  expect((await site.request('DELETE', addressOf('Post', former))).status).toBe(200);
  const { id } = (await save('Post', reminder)).body;
  // The property sent by the author was ignored: both houses remain and the single property is
  // still empty.
  expect(stored('Event', near.Event, 'propertys')).toMatchObject({ propertys: houses, property_id: null });
  // A reminder goes to all houses of its event, including the one that its author does not look
  // after.
  expect(stored('Post', id, 'propertys').propertys).toEqual(houses);

  // Emptying the list is refused, although the author may delete the event as a whole.
  expect((await save('Event', { id: near.Event, propertys: [] })).status).toBe(403);
  expect((await site.request('DELETE', addressOf('Event', near.Event))).status).toBe(200);
});

test("a message to residents stays its author's once one of them has moved to a house of somebody else", async () => {
  const { near, far, save, add, member, feature_image, site } = firmForTest('staff');
  const ava = add('Student', { property_id: near.Property, member_id: member('Ava', 'Cohen') });
  const { id } = (await save('Post', { title: 'Your parcel is here', feature_image, students: [near.Student, ava] })).body;
  // Moves the student behind the post's back, leaving a message that names somebody in a foreign
  // house.
  site.server.records('Corvanta.Student').store({ property_id: far.Property }, ava);
  // The recipients are not sent again, so only the title is at stake and the save goes through.
  expect((await save('Post', { id, title: 'Your parcels are here' })).status).toBe(200);
});

test('staff who live with the firm do not aim at their own house unless they look after it', async () => {
  const { near, far, save, add, site } = firmForTest('staff');
  // Gives the staff member a second role as resident of the far house, by way of the same member.
  add('Student', { property_id: far.Property, member_id: site.server.records('Corvanta.PelbrookStaff').get(near.PelbrookStaff).member_id });
  for (const [name, id] of [
    ['Event', near.Event],
    ['Post', near.Post],
  ] as const)
    expect((await save(name, { id, propertys: [near.Property, far.Property] })).status).toBe(403);
});

test('staff change a post that names no creator, as once its author has left, unless it is aimed only at other properties', async () => {
  const { near, far, save, add, feature_image } = firmForTest('staff');
  // Sets none of the creator fields, so the right to change such a post can come only from its
  // properties. One own property among them is enough.
  const postAt = (...propertys: number[]) => add('Post', { title: 'Lift', feature_image, propertys });
  expect((await save('Post', { id: postAt(near.Property), title: 'Lifts' })).status).toBe(200);
  expect((await save('Post', { id: postAt(near.Property, far.Property), title: 'Lifts' })).status).toBe(200);
  expect((await save('Post', { id: postAt(far.Property), title: 'Lifts' })).status).toBe(403);
});

test('staff move and delete the reminder of their event that head office has published, and a template made from it stays', async () => {
  const { near, save, feature_image, as, idsOf, site } = firmForTest('corporate');
  const reminder = { title: 'Upcoming Event', feature_image, event_id: near.Event, is_scheduled: 1, schedule_date: at(1) };
  const { id } = (await save('Post', reminder)).body;
  // Differs from the reminder only in being a template, and that is what spares it when the event
  // is deleted.
  const template = (await save('Post', { ...reminder, is_library: 1 })).body.id;
  as('staff');
  expect((await save('Post', { id, schedule_date: at(2) })).status).toBe(200);
  expect((await site.request('DELETE', addressOf('Event', near.Event))).status).toBe(200);
  expect(await idsOf('Post', 'sort=id')).toEqual([near.Post, template]);
});

test('a notice for one resident reaches nobody else when that resident is deleted', async () => {
  const { near, save, add, member, feature_image, site, as, idsOf } = firmForTest('staff');
  const ava = add('Student', { property_id: near.Property, member_id: member('Ava', 'Cohen') });
  const post = { title: 'You have been removed', is_published: 1, feature_image, event_id: near.Event };
  // The student counts as a target, so the portfolio is not turned into properties when the post
  // is saved.
  const personal = (await save('Post', { ...post, students: [ava], portfolios: [near.Portfolio] })).body.id;
  // The same post without targets of its own does take the properties of its event, and so reaches
  // the resident.
  const announcement = (await save('Post', post)).body.id;
  await site.request('DELETE', addressOf('Student', ava));
  // With its only student gone the post has no target left. This save changes neither its
  // portfolios nor its event, so it must not be aimed anew at the whole house.
  await save('Post', { id: personal, title: 'Changed' });
  as('resident');
  expect(await idsOf('Post', 'sort=id')).toEqual([near.Post, announcement]);
});

test('a post that residents no longer get stays away when its author is deleted', async () => {
  const { near, add, site, as, list } = firmForTest('corporate');
  const aimed = { is_published: 1, propertys: [near.Property], pelbrook_staff_id: near.PelbrookStaff };
  // The posts are unscheduled, so their last change decides: 40 days is outside the 30-day filter,
  // 20 days inside. If deleting the author touched that date, the older one would return.
  for (const age of [-40, -20]) add('Post', { ...aimed, title: `Lift ${age}`, modified: at(age) });
  const { status } = await site.request('DELETE', addressOf('PelbrookStaff', near.PelbrookStaff));
  as('resident');
  const posts = await list('Post', 'student_session_posts=1&ended_last_30=1&sort=modified&direction=DESC');
  expect([status, posts.map(({ title }) => title)]).toEqual([200, ['Near notice', 'Lift -20']]);
});

test('a post needs its picture, judged by its real size', async () => {
  const { near, save, site } = firmForTest('staff');
  const post = { title: 'Party', propertys: [near.Property] };
  expect((await save('Post', post)).body.errors).toEqual({ feature_image: ['Feature Image is required.'] });
  // 102,400 spaces are 100 times 1,024 bytes, and the drawing comes on top, so the real content is
  // over the limit.
  expect((await save('Post', { ...post, _feature_image: picture(drawing + ' '.repeat(102_400)) })).body.message).toMatch(
    'no more than 100kB',
  );

  // Saves through the client's own model, which takes the date with the day first: 05-03-2027 is
  // stored as 2027-03-05.
  const saved = await new Model.Post({ ...post, _feature_image: picture(), schedule_date: '05-03-2027 14:30' }).save();
  expect(saved.get('schedule_date')).toBe('2027-03-05 14:30:00');
  expect(saved.related('feature_image')?.get('file')).toMatch(/\.svg$/);
  // An image in use cannot be removed, and the error names a post that shows it.
  expect(() => site.server.records('Core.Image').remove([saved.get('feature_image')])).toThrow('while posts show it, such as Party.');
});

test('photos are added with one save, stay with the original of a copy, and go when they are taken out', async () => {
  const { near, save, stored, site } = firmForTest('staff');
  const photos = await new Model.EventSharePostImageCollection([{ event_id: near.Event, _image: picture() }]).save();
  const added = Number(photos.at(0)!.id);
  const both = [near.EventSharePostImage, added];
  // No id is sent, so this makes a new event that lists the photos of the first. They must stay
  // with the first.
  expect((await save('Event', { ...party, property_id: near.Property, has_images: both, posts: [near.Post] })).status).toBe(200);
  expect(stored('Event', near.Event, 'has_images').has_images).toEqual(both);

  // The list sent is the complete new one: the photo left out is deleted as a record, not just
  // untied.
  expect((await site.request('PUT', `${addressOf('Event', near.Event)}?is_posting=true`, { has_images: [added] })).status).toBe(200);
  expect(stored('Event', near.Event, 'has_images').has_images).toEqual([added]);
  expect(() => stored('EventSharePostImage', near.EventSharePostImage)).toThrow('not there');
});

test('the filters of boards and calendars', async () => {
  const { near, add, idsOf, site } = firmForTest('staff');
  const event = (days: number, values = {}) =>
    add('Event', { name: 'Event', start: at(days, '20:00'), end: at(days + 1, '01:00'), propertys: [near.Property], ...values });
  // One event ended long ago, one some days ago, and one is still to come and not to be published
  // for two days.
  const [old, past, later] = [event(-70), event(-5), event(9, { schedule_publish: 1, publish_date: at(2) })];
  const template = event(-5, { is_library: 1, propertys: [] });
  // The calendar row tests overlap: `past` begins five days ago at 20:00 and ends at 01:00 on day
  // -4, so it touches the first day asked for. `recent` alone includes the unpublished event, and
  // past_publish_date removes it.
  const cases: [string, number[]][] = [
    ['recent=1', [near.Event, later]],
    ['recent=1&past_publish_date=1', [near.Event]],
    ['ended_last_60=1&CorvantaEvent_is_library=0', [past]],
    [`calendarStart=${day(-4)}&calendarEnd=${day(2)}`, [near.Event, past]],
    [`CorvantaEvent_property_id=${near.Property}`, [near.Event, old, past, later]],
    ['CorvantaEvent_is_library=1', [template]],
  ];
  for (const [query, ids] of cases) expect(await idsOf('Event', `${query}&sort=id`), query).toEqual(ids);
  expect((await site.request('GET', addressOf('Event', near.Event))).body.start).toMatch(/^\d\d-\d\d-\d{4} 19:30:00$/);
});
