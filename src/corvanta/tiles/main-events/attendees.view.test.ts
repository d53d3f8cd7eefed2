/*
 * Drives the attendees tab, the report panel and the check-in in a real browser page, with a fake
 * line in place of the server. Each test puts an event into the records, starts a view or a
 * check-in, and then answers the calls by their index in the order in which they were made. An
 * answer therefore has to be given before the text that depends on it can be expected. What staff
 * read is checked on the page, and what would reach the server is checked on the recorded calls.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { createPost } from '../../posts';
import { corporateScope } from '../../scope';
import { initialiseGlobals } from '../../state';
import { residentsOf, signInStudentToEvent } from './attendance';
import { CorvantaEventAttendeesWebView } from './attendees';
import { CorvantaMainEventsTileEventReportPanelView } from './report';

/**
 * One resident with one booking of 2 tickets; the sums in the tests below rest on that quantity.
 */
const booking = { id: 2, member_name: 'Ava Cohen', _student_events: [{ id: 3, event_id: 1, status: 'GOING', quantity: 2 }] };

// With 5 tickets taken and nobody listed, 5 are missing; with this booking listed, 5 - 2 = 3 are.
test.each([
  ['that not all who go are listed', 5, [], CorvantaEventAttendeesWebView],
  ['how many are missing from the list', 3, [booking], CorvantaEventAttendeesWebView],
  ['how many its report leaves out', 3, [booking], CorvantaMainEventsTileEventReportPanelView],
] as const)('an event of several houses says %s', async (_, missing, listed, Tab) => {
  initialiseGlobals();
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', attendee_count: 5 }, { fromServer: true });
  show(() => new Tab({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }));
  (await line.call(0)).answer(listed);
  await expect.element(page.getByText(`who live elsewhere or have left: ${missing}.`)).toBeVisible();
  // An empty list with tickets held elsewhere must not read as an event without guests.
  expect(page.getByText('No Attendees').elements()).toEqual([]);
});

// The guest's property 9 is not among the current properties, which hold only 1.
test('a guest who lives elsewhere is checked in at the door, but neither written to nor removed from here', async () => {
  initialiseGlobals().currentProperties.reset([{ id: 1, name: 'Wattle House' }]);
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', attendee_count: 2 }, { fromServer: true });
  const tab = { page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false };
  show(() => new CorvantaEventAttendeesWebView(tab));
  (await line.call(0)).answer([{ ...booking, property_id: 9, _property_id: { id: 9, name: 'Banksia Court' } }]);
  await page.getByText('Banksia Court').click();
  // Both tickets are counted as elsewhere although the guest is listed: 2 - 0 = 2, because only
  // guests whom these staff look after are subtracted.
  await expect
    .element(page.getByText('live elsewhere or have left: 2. Only their own staff and head office can write to them or remove them.'))
    .toBeVisible();
  // Reads the buttons of the whole page at once, so a Remove or Message button anywhere would
  // break the equality.
  const buttons = page.getByRole('button').elements();
  expect(buttons.map(({ textContent }) => textContent!.trim()).filter(text => /Check|Remove|Message/.test(text))).toEqual(['Check In']);
});

test('a guest who lives elsewhere, and whom the server shows whole, is written to and removed like any other', async () => {
  initialiseGlobals().currentProperties.reset([{ id: 1, name: 'Wattle House' }]);
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', attendee_count: 2 }, { fromServer: true });
  show(() => new CorvantaEventAttendeesWebView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }));
  // Again property 9, but this answer has a room number and no nested property, and the guest is
  // treated as one of the house. Then 2 - 2 = 0 tickets are elsewhere and the note stays away.
  (await line.call(0)).answer([{ ...booking, property_id: 9, room_number: '' }]);
  await page.getByText('Ava Cohen').click();
  await expect.element(page.getByRole('button', { name: 'Remove Ava Cohen' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Send Message To Attendees' })).toBeVisible();
  expect(page.getByText('live elsewhere').elements()).toEqual([]);
});

test('staff who write to all guests read whom that misses, and reach the others once, also where the first answer is lost', async () => {
  initialiseGlobals().currentProperties.reset([{ id: 1, name: 'Wattle House' }]);
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', feature_image: 3 }, { fromServer: true });
  // A new emitter has no listeners, so the handler that stores the post is attached here.
  const vent = new Emitter().on('trigger:createPost', createPost);
  show(() => new CorvantaEventAttendeesWebView({ page: { ...corporateScope(), vent }, model, hasEdits: () => false }));
  // A quantity is left out on purpose of no sum: this test is about who is written to.
  const guest = (id: number, member_name: string, more: object) => ({
    id,
    member_name,
    property_id: 1,
    _student_events: [{ id, event_id: 1, status: 'GOING' }],
    ...more,
  });
  // One guest for each outcome: an active member, an inactive one with an email address, and one
  // from a property outside the current ones.
  const guests = [
    guest(2, 'Ava Cohen', { _member_id: { id: 2, active: 1 } }),
    guest(4, 'Ben Gupta', { _member_id: { id: 4, active: 0, email: 'ben@example.com' } }),
    guest(5, 'Mia Reed', { property_id: 9, _property_id: { id: 9, name: 'Banksia Court' } }),
  ];
  (await line.call(0)).answer(guests);
  await page.getByRole('button', { name: 'Send Message To Attendees' }).click();
  // The press loads the guests again before the composer opens, so the same list is answered a
  // second time.
  (await line.call(2)).answer(guests);
  (await line.call(3)).answer({ id: 1 });
  await page.getByRole('textbox', { name: /^Title/ }).fill('The tea is off');
  await page.getByRole('button', { name: 'Create' }).click();
  const lost = await line.call(4);
  // The answer is lost after the request was made, so the page cannot know whether the post was
  // stored.
  lost.drop();
  await page.getByRole('button', { name: 'Create' }).click();
  const sent = await line.call(5);
  // Guest 5 is not addressed at all. Guest 4 is, although the message afterwards names him among
  // those it does not reach.
  expect(sent.json).toMatchObject({ students: [2, 4], cid: expect.any(String) });
  // The second attempt repeats the first one exactly, cid included; a new cid would make it look
  // like another post.
  expect(sent.json).toEqual(lost.json);
  sent.answer({ id: 7 });
  const missed = 'It does not reach Ben Gupta <ben@example.com> or guests from Banksia Court.';
  await expect.element(page.getByRole('dialog')).toHaveTextContent(missed);
  await page.getByRole('button', { name: 'OK' }).click();
});

// Both guests are called Ava Cohen, but differ in id, booking and room.
test('guests of one name are told apart by their rooms, and it is said who will have moved out by then', async () => {
  initialiseGlobals();
  const line = openLine();
  const model = recordOf('Corvanta.Event').set(
    { id: 1, name: 'Tea', attendee_count: 2, start: '2027-01-05 19:00:00' },
    { fromServer: true },
  );
  show(() => new CorvantaEventAttendeesWebView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }));
  const home = { property_id: 1, _property_id: { id: 1, name: 'Wattle House' } };
  // Leases are written day first. One ends on 5 January, the day of the event, and is not
  // mentioned; the other ends on the 4th, a day too early, and is.
  (await line.call(0)).answer([
    { ...booking, ...home, room_number: 'A1', lease_end: '05-01-2027' },
    {
      ...booking,
      ...home,
      id: 4,
      room_number: 'B2',
      lease_end: '04-01-2027',
      _student_events: [{ id: 5, event_id: 1, status: 'GOING', quantity: 2 }],
    },
  ]);
  await expect.element(page.getByRole('button', { name: 'Ava Cohen Wattle House, A1 Ticket' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Ava Cohen Wattle House, B2, until 04-01-2027 Ticket' })).toBeVisible();
});

// The dialog has to state the loss before anything is sent: the booking's quantity of 2 becomes
// "loses 2 tickets".
test('staff who remove a guest read first how many places go, and the guest reads from which day', async () => {
  initialiseGlobals().currentProperties.reset([{ id: 1, name: 'Wattle House' }]);
  const line = openLine();
  const model = recordOf('Corvanta.Event').set(
    { id: 1, name: 'Tea', attendee_count: 2, start: '2027-01-05 19:00:00', venue: 'Roof' },
    { fromServer: true },
  );
  show(() => new CorvantaEventAttendeesWebView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }));
  (await line.call(0)).answer([{ ...booking, property_id: 1 }]);
  await page.getByText('Ava Cohen').click();
  await page.getByRole('button', { name: 'Remove Ava Cohen' }).click();
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('Ava Cohen, Wattle House, loses 2 tickets and cannot book this event again.');
  // The details are filled in from the start and the venue of the event.
  await expect.element(page.getByLabelText('Details')).toHaveValue('Tuesday 5th Jan 7:00 PM, Roof');
});

// The last column is the number of notes expected in the report.
test.each([
  ['are missing', 'Can you swim?', 1],
  ['were not asked for', '', 0],
])('a report says whether answers of guests who live elsewhere %s', async (_, custom_question, notes) => {
  initialiseGlobals().currentProperties.reset([{ id: 1, name: 'Wattle House' }]);
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, attendee_count: 1, custom_question }, { fromServer: true });
  const tab = { page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false };
  const { el } = show(() => new CorvantaMainEventsTileEventReportPanelView(tab));
  (await line.call(0)).answer([{ ...booking, property_id: 9 }]);
  // Waits until the report is drawn. Counted earlier, there would be no notes yet, and the second
  // case would pass without proof.
  await expect.element(page.getByText('Residents going')).toBeVisible();
  expect(el.querySelectorAll('.notes')).toHaveLength(notes);
});

// The server may answer with a booking that has another status by now, or with a 404; both lead to
// the same words.
test.each([
  ['lost their place', { id: 3, event_id: 1, status: 'REMOVED', quantity: 2 }, 200],
  ['been deleted, and their booking too,', { message: 'This booking could not be found' }, 404],
])('whoever has %s since the list came is not checked in, and staff at the door read why', async (_, answer, status) => {
  const line = openLine();
  const event = recordOf('Corvanta.Event', { id: 1, name: 'Tea' });
  const ava = residentsOf(event).set([booking], { fromServer: true }).at(0)!;
  // Not awaited here, because it needs the answers given below.
  const checkingIn = signInStudentToEvent(ava, event);
  (await line.call(0)).answer(answer, { status });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Ava Cohen has left this event or was removed from it.');
  // After the alert the guests and the event are loaded again, so that the list at the door is up
  // to date.
  (await line.call(1)).answer([]);
  (await line.call(2)).answer({ id: 1, attendee_count: 0 });
  await checkingIn;
  // A request that changes something carries a body, so none of the calls may have one.
  expect(line.calls.filter(({ body }) => body)).toEqual([]);
});

test('whoever was checked in at another door keeps the time, and staff read it', async () => {
  const line = openLine();
  const event = recordOf('Corvanta.Event', { id: 1, name: 'Tea' });
  const ava = residentsOf(event).set([booking], { fromServer: true }).at(0)!;
  const checkingIn = signInStudentToEvent(ava, event);
  // The booking still stands but has a sign-in time already, which the alert repeats.
  (await line.call(0)).answer({ id: 3, event_id: 1, status: 'GOING', quantity: 2, event_sign_in: '2030-01-01 19:05:00' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Ava Cohen was checked in already, on Tuesday 7:05 PM.');
  await checkingIn;
  // One call means that the booking was read and no second time was sent over the first.
  expect(line.calls).toHaveLength(1);
});

test('the report of an event counts what was paid for its tickets, whatever they cost by now', async () => {
  const line = openLine();
  const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', ticket_price: 15 }, { fromServer: true });
  show(
    () =>
      new CorvantaMainEventsTileEventReportPanelView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }),
  );
  const paid = { event_id: 1, status: 'PAID' };
  // 2 tickets at the 12.5 paid make 25, and the one without a price counts at the event's 15,
  // which gives 40. Today's price for all three would give 45.
  const bookings = [
    { ...paid, id: 3, quantity: 2, ticket_price: 12.5 },
    { ...paid, id: 4, quantity: 1 },
  ]; // Of the other the server has no price.
  (await line.call(0)).answer(bookings.map(own => ({ id: own.id, _student_events: [own] })));
  await expect.element(page.getByText('Ticket value')).toBeVisible();
  await expect.element(page.getByText('$40', { exact: true })).toBeVisible();
});
