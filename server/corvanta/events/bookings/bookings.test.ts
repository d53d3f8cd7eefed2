/*
 * Drives a test firm's booking routes and record saves to check that a booking which carries a
 * payment outlives the changes around it. The first test follows one resident through paying,
 * leaving, waiting and paying again; the second has an administrator save lists that omit a
 * resident who has paid.
 */
import { expect, test } from 'vitest';
import { at } from '../../seed/clock';
import { firmForTest } from '../../testing/small-firm';

test('a payment stays on record when its places are given back and others are booked, also by way of the waiting list', async () => {
  const { near, add, list, site } = firmForTest('resident');
  const open = { start: at(3), end: at(4), is_published: 1, propertys: [near.Property] };
  const event = add('Event', { ...open, name: 'Barbecue', ticket_price: 12, ticket_count: 2, max_tickets: 2, has_waitlist: 1 });
  const change = (action: string, sent?: object) => site.request('POST', `/custom/corvanta/corvantaevent/${action}`, sent);
  const buy = async (tickets: number) => {
    // The nonce varies with the ticket count because a nonce pays only once: a second purchase of
    // the same count would be refused and bring back no transaction.
    const order = { 'order[ticket_count]': tickets, 'order[total]': 12 * tickets, 'payload[nonce]': `stand-in-accepted-${tickets}` };
    return (await change('submitPayment', { event_id: event, ...order })).body.transaction.id;
  };
  const former = await buy(2);
  await change(`leaveEvent/${event}`);
  // Takes both places, since joinWaitlist refuses while any are left.
  const neighbour = add('StudentEvent', { event_id: event, status: 'GOING', quantity: 2 });
  await change(`joinWaitlist/${event}`);
  site.server.records('Corvanta.StudentEvent').remove([neighbour]);
  // Turns the waiting-list row into the paid one, so two rows remain and not three.
  const present = await buy(1);
  expect(await list('StudentEvent', `event_id=${event}&sort=id`)).toMatchObject([
    { transaction_id: former, quantity: 2, ticket_price: 12, status: 'NOT_GOING' },
    { transaction_id: present, quantity: 1, ticket_price: 12, status: 'PAID' },
  ]);
  // The count is 1, not 3: the two places given back no longer weigh in.
  expect(await list('Event', `id=${event}&expand=attendance_status`)).toMatchObject([{ attendee_count: 1, attendance_status: 'PAID' }]);
});

test('a payment is not dropped because a list leaves out who paid, unless their booking is left out as well', async () => {
  const { near, far, save, stored } = firmForTest('administrator');
  const refusal = { status: 409, body: { message: expect.stringContaining('Mia Reed has paid for Near film') } };
  expect(await save('Event', { id: near.Event, students: [far.Student] })).toMatchObject(refusal);
  expect(await save('Student', { id: near.Student, events: [] })).toMatchObject(refusal);
  expect(stored('StudentEvent', near.StudentEvent)).toMatchObject({ transaction_id: 'paid', event_id: near.Event });
  // With the booking's own list emptied too, the save goes through and the booking is gone.
  expect((await save('Event', { id: near.Event, students: [], student_events: [] })).status).toBe(200);
  expect(() => stored('StudentEvent', near.StudentEvent)).toThrow('is not there');
});
