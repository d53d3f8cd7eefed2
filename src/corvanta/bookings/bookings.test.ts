/*
 * Tests booking, leaving, waiting and paying for events by running the client's functions against
 * a small seeded firm. Most cases start from `offered`, which stores an event and gives back its
 * client record, a host whose bus writes what it hears into `heard`, and readers for the server's
 * booking rows and payment messages. A test acts through `pay` or one of the attendance functions
 * and then compares the client's record, the bus and the stored rows, so that a refusal is also
 * shown to have left nothing behind. The test of a late board answer replies to the requests by
 * hand instead, because the order of the answers is what matters there.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { Emitter, listOf, recordOf } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { reportFailure } from '../../lib/views';
import { attendeesOf } from '../events/card/attendees';
import '../model';
import type { Event } from '../records';
import { getAttendeesFromEvent, joinWaitlist, leaveEvent, leaveWaitlist, orderFor, submitNonce, type BookingHost } from '.';
import { refreshAttendance } from './attendance';
import { chooseTickets } from './order';

vi.mock('../../lib/views', () => ({ reportFailure: vi.fn(), showMessage: vi.fn() }));
// The mocks are shared by the whole module; without this, `toHaveBeenCalledOnce` would also count
// the failures of earlier tests.
beforeEach(() => vi.clearAllMocks());

let cards = 0;
/**
 * The counter makes every nonce unique, so a nonce is used twice only where a test passes the same
 * card again. The `lastFour` comes back as `last4` in the receipt.
 */
const card = (outcome = 'accepted') => ({ nonce: `stand-in-${outcome}-${++cards}`, details: { lastFour: '1111' } });

/** An event at Mia's property with three places, of which Noah has `taken`; `own` is her booking. */
function offered({ own = '', taken = 1, ...values }: { own?: string; taken?: number; [field: string]: unknown } = {}) {
  const firm = firmForTest('resident');
  const usual = { name: 'Quiz', start: at(2, '19:00'), end: at(2, '21:00'), ticket_count: 3, max_tickets: 4, is_published: 1 };
  const id = firm.add('Event', { ...usual, propertys: [firm.near.Property], ...values });
  firm.add('StudentEvent', { event_id: id, student_id: firm.far.Student, quantity: taken });
  // An empty `own` stores no row for Mia, which is a different start from a row with the status
  // NOT_GOING.
  if (own) firm.add('StudentEvent', { event_id: id, student_id: firm.near.Student, status: own });

  const event = recordOf('Corvanta.Event', firm.stored('Event', id));
  const host = { vent: new Emitter(), viewAttendees: vi.fn() };
  const heard: string[] = [];
  // Only names are kept, in the order of their arrival, so an extra or a missing trigger fails the
  // comparison.
  host.vent.on('all', name => heard.push(name));
  return {
    ...firm,
    event,
    host,
    heard,
    bookings: () => firm.site.server.records('Corvanta.StudentEvent').list({ event_id: id, student_id: firm.near.Student }),
    payments: () => firm.site.server.outbox.list({ kind: 'payment' }),
    // Each call makes a new order, so the `isSubmitting` guard in `submitNonce` does not join two
    // calls. The `order` values are set directly, past the limits of `chooseTickets`, to send what
    // the form would not.
    pay: (payload: ReturnType<typeof card> | null, order = {}) => submitNonce(host, payload, event, orderFor(event).set(order)),
  };
}

test('a free event is booked, left and booked again, and its attendees follow', async () => {
  const { event, host, heard, pay, bookings, payments } = offered();
  // The attendees are loaded before the booking, so the counts below show that a list already held
  // follows the change: Noah alone, then two, then one again.
  await getAttendeesFromEvent(event);
  await pay(null);
  await refreshAttendance(event);
  expect([event.isAttending, event.get('attendee_count'), event.related('students')?.length]).toEqual([true, 2, 2]);

  await leaveEvent(host, event);
  expect([event.isAttending, event.get('attendee_count'), event.related('students')?.length]).toEqual([false, 1, 1]);
  expect(heard).toEqual(['trigger:paymentReceived', 'trigger:removedFromWaitlist']);

  await pay(null);
  // An array in `toMatchObject` must match in length, so booking again has used Mia's one row and
  // not added a second.
  expect(bookings()).toMatchObject([{ status: 'GOING', quantity: 1 }]);
  expect(payments()).toEqual([]);
});

test('who is the first to book stands among the attendees, and no longer once staff have removed them', async () => {
  const { site, event, host, pay } = offered();
  const bookings = site.server.records('Corvanta.StudentEvent');
  const endWith = (status: string) => bookings.list({ event_id: event.id }).forEach(({ id }) => bookings.save({ status }, id));
  // This ends Noah's booking, so that Mia is the first to stand among the attendees.
  endWith('NOT_GOING');
  await getAttendeesFromEvent(event);
  await pay(null);
  await refreshAttendance(event);
  expect(attendeesOf(event)).toMatchObject([{ firstName: 'Mia' }]);
  endWith('REMOVED');
  await leaveEvent(host, event);
  expect([event.get('attendance_status'), attendeesOf(event)]).toEqual(['REMOVED', []]);
});

// Two of the three places are taken, which leaves exactly one to sell.
test('of two who buy the last place, one is charged', async () => {
  const { site, near, add, event, pay, payments } = offered({ ticket_price: 10, taken: 2 });
  const receipt = await pay(card());
  // The same buyer, who now stands for somebody without a booking.
  const [booking] = site.server.records('Corvanta.StudentEvent').list({ event_id: event.id, student_id: near.Student });
  site.server.records('Corvanta.StudentEvent').save({ student_id: add('Student', { property_id: near.Property }) }, booking!.id);
  // The elements are evaluated from left to right: the second purchase has been answered before
  // the payments are counted.
  expect([receipt?.success, await pay(card()), payments().length]).toEqual([true, { success: false, message: 'This event is full.' }, 1]);
});

// `parseInt` reads "2.7" as 2, which costs 2.2. "5" is above the limit, "0" and "-1" are below
// one, and the last two give NaN, so these keep the first ticket at 1.1. Rounding to cents turns 3
// * 1.1, which is slightly more than 3.3 in floating point, into 3.3.
test.each<[string, number, number]>([
  ['3', 3, 3.3],
  ['2.7', 2, 2.2],
  ...['5', '0', '-1', '', 'two'].map((text): [string, number, number] => [text, 1, 1.1]),
])('"%s" in the amount of at most 4 tickets orders %i', (text, count, total) => {
  const event = recordOf('Corvanta.Event', { ticket_price: 1.1, max_tickets: 4 });
  const order = orderFor(event);
  chooseTickets(order, event, text);
  expect([order.get('ticket_count'), order.get('total')]).toEqual([count, total]);
});

test.each([
  ['staff', 'near', 200],
  ['staff', 'far', 404],
  ['resident', 'near', 403],
  ['visitor', 'near', 401],
] as const)('a %s who removes a %s resident is answered %i', async (role, where, status) => {
  const firm = offered({ own: 'GOING' });
  firm.as(role);
  // `near` is Mia with the booking from `own`, `far` is Noah with the one that `offered` stores
  // anyway, so there is a row to remove in either case.
  const ids = { event_id: firm.event.id, student_id: firm[where].Student };
  expect((await firm.site.request('POST', '/custom/corvanta/corvantaevent/removeResidentFromEvent', ids)).status).toBe(status);
  // The status code alone would not show a removal that went through before the refusal, so the
  // row is read as well.
  expect(firm.site.server.records('Corvanta.StudentEvent').list(ids)).toMatchObject([{ status: status === 200 ? 'REMOVED' : 'GOING' }]);
});

// The total is rounded once, after multiplying: 3 * 33.333 is 99.999 and becomes $100.00, where
// rounding each ticket to 33.33 would give $99.99.
test.each([
  [1.1, '$3.30'],
  [33.333, '$100.00'],
])('three tickets at %d charge the card %s, and the names of the guests arrive', async (ticket_price, charged) => {
  const { event, host, heard, bookings, payments } = offered({ ticket_price, ticket_count: 9 });
  // The keys stand in the order in which `sentOf` writes them, since the stored guests are
  // compared as JSON text.
  const guests = [
    { first_name: 'Sam', last_name: 'Li' },
    { first_name: 'Jo', last_name: 'Ng' },
  ];
  const order = orderFor(event).set({ answer: 'Peanuts' });
  chooseTickets(order, event, '3');
  order.set({ collection: listOf('Corvanta.Attendee', guests) });
  await submitNonce(host, card(), event, order);

  const { id, creditCard } = order.get('receipt')!.transaction!;
  expect([heard, creditCard.last4]).toEqual([['trigger:paymentReceived'], '1111']);
  expect(payments()).toMatchObject([{ to: 'mia@example.org', subject: charged }]);
  expect(bookings()).toMatchObject([
    { status: 'PAID', quantity: 3, transaction_id: id, custom_answer: 'Peanuts', additional_attendees: JSON.stringify(guests) },
  ]);
});

// Each row breaks one rule and leaves the others intact, so that the message tells which one
// refused. Five tickets, for example, come with 50 places and the right total of 50, and only the
// limit of four is left to object. Three tickets are within that limit, but Noah's one of three
// leaves two places.
test.each([
  ['no card', {}, {}, /pay by card/, null],
  ['a declined card', {}, {}, /declined/, card('declined')],
  ['a total of its own', {}, { total: 0.01 }, /price has changed/],
  ['more tickets than one booking may hold', { ticket_count: 50 }, { ticket_count: 5, total: 50 }, /1 to 4/],
  ['a negative number of tickets', {}, { ticket_count: -1, total: -10 }, /1 to 4/],
  ['more tickets than are left', {}, { ticket_count: 3, total: 30 }, /Only 2 places/],
  ['a passed deadline', { rsvp_deadline: at(-1) }, {}, /closed/],
  ['a begun event, also for who has waited', { start: at(-1), own: 'WAITLISTED' }, {}, /closed/],
  ['a removed resident', { own: 'REMOVED' }, {}, /removed/],
  ['a missing answer', { custom_question_required: 1, custom_answer_required: 1 }, { answer: ' ' }, /answer the question/],
  ['a draft', { is_published: 0 }, {}, /no longer offered/],
  ['an event of another property', { propertys: [] }, {}, /no longer offered/],
])('nothing is booked or charged with %s', async (_, values, order, reason, payload = card() as ReturnType<typeof card> | null) => {
  const { pay, heard, bookings, payments } = offered({ ticket_price: 10, ...values });
  expect(await pay(payload, order)).toEqual({ success: false, message: expect.stringMatching(reason) });
  // A row stored through `own` may remain with its old status, so only PAID rows count as a
  // booking made here.
  expect([heard, payments(), bookings().filter(({ status }) => status === 'PAID')]).toEqual([['trigger:payment:error'], [], []]);
});

test('two presses book and charge once, and a nonce pays once', async () => {
  const { pay, host, event, bookings, payments } = offered({ ticket_price: 10 });
  const first = card();
  // These are two orders with two cards, so it is the server that has to let only one of them
  // through.
  const receipts = await Promise.all([pay(first), pay(card())]);
  expect(receipts.map(receipt => receipt?.success)).toEqual([true, false]);
  // Mia leaves first, so that the second use of the nonce is not refused merely because she still
  // has a place.
  await leaveEvent(host, event);
  expect((await pay(first))?.success).toBe(false);
  expect([payments().length, bookings().length]).toEqual([1, 1]);
});

// These are the counterparts of the refusals above: a passed deadline stops a resident without a
// booking but not one who has waited, and a past start closes the booking only where no later
// deadline is set.
test.each([
  ['who has waited gets a freed place also after the deadline', { rsvp_deadline: at(-1), own: 'WAITLISTED' }],
  ['an event that has begun can be booked until its deadline', { start: at(-1), rsvp_deadline: at(2) }],
])('%s', async (_, values) => {
  const { pay } = offered(values);
  expect(await pay(null)).toEqual({ success: true });
});

test('the waiting list is joined once and left again', async () => {
  const { event, host, heard, bookings } = offered({ taken: 3, has_waitlist: 1 });
  // Both calls start before either is answered; a single WAITLISTED row must come of them.
  await Promise.all([joinWaitlist(host, event), joinWaitlist(host, event)]);
  expect([event.get('attendance_status'), bookings()]).toMatchObject(['WAITLISTED', [{ status: 'WAITLISTED' }]]);
  await leaveWaitlist(host, event);
  expect([event.get('attendance_status'), bookings()[0]!.status, heard.at(-1)]).toEqual([
    'NOT_GOING',
    'NOT_GOING',
    'trigger:removedFromWaitlist',
  ]);
});

test.each([
  ['a place on the waiting list', joinWaitlist, 'WAITLISTED'],
  ['a ticket', (host, event) => submitNonce(host, null, event, orderFor(event)), 'GOING'],
] as const satisfies [string, (host: BookingHost, event: Event) => unknown, string][])(
  'a board that was asked for before somebody took %s does not take it back',
  async (_, take, attendance_status) => {
    // The requests are numbered as they are sent: 0 is the board's, 1 takes the place, 2 is a
    // further one for the list. Request 1 is answered first, so the answer to 0 arrives late with
    // a status from before the change, and the list has to be asked for again.
    const line = openLine();
    const board = listOf('Corvanta.Event', [{ id: 1, attendance_status: 'NOT_GOING' }]);
    const refreshing = board.fetch();
    const taking = take({ vent: new Emitter(), viewAttendees: vi.fn() }, board.at(0)!);
    (await line.call(1)).answer({ success: true });
    await taking;
    (await line.call(0)).answer([{ id: 1, attendance_status: 'NOT_GOING' }]);
    (await line.call(2)).answer([{ id: 1, attendance_status }]);
    await refreshing;
    expect(board.at(0)!.get('attendance_status')).toBe(attendance_status);
  },
);

// Joining needs a list and a full event: in the second row two places are free, and not even the
// passed deadline opens the list. The last row stores "paid" in small letters and expects PAID on
// the event.
test.each([
  ['joining without a list', joinWaitlist, { taken: 3 }, 'NOT_GOING'],
  ['joining while places are left', joinWaitlist, { has_waitlist: 1, rsvp_deadline: at(-1) }, 'NOT_GOING'],
  ['joining after a removal', joinWaitlist, { taken: 3, has_waitlist: 1, own: 'REMOVED' }, 'REMOVED'],
  ['undoing a removal by leaving', leaveEvent, { own: 'REMOVED' }, 'REMOVED'],
  ['leaving after the deadline', leaveEvent, { own: 'paid', rsvp_deadline: at(-1) }, 'PAID'],
])('%s is refused, and says so', async (_, change, values, status) => {
  const { event, host, heard } = offered(values);
  await change(host, event);
  expect([event.get('attendance_status'), heard]).toEqual([status, ['trigger:payment:error']]);
  expect(reportFailure).toHaveBeenCalledOnce();
});

// The requests carry no order at all, so the role has to be judged before the contents.
test.each([
  ['visitor', 401],
  ['staff', 403],
] as const)('a %s books nothing', async (role, status) => {
  const { site, as, event } = offered();
  as(role);
  const calls = [
    ['GET', 'braintreeGetToken'],
    ['POST', 'submitPayment'],
    ['POST', `joinWaitlist/${event.id}`],
  ] as const;
  for (const [method, name] of calls) expect((await site.request(method, `/custom/corvanta/corvantaevent/${name}`)).status).toBe(status);
});
