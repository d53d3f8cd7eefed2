/*
 * Checks the rules for booking without drawing a card: a record and a moment go through
 * situationOf, whose result picks the button and the leave link. The first rule that matches wins,
 * so many rows meet the conditions of several rules at once. The wording of times and prices is
 * checked here too.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import '../../model';
import { bookButton, leaveLink, situationOf } from './booking';
import { dayOfMonth, fullTime, priceText, shortMonth, weekdayAndTime } from './wording';

/**
 * Months count from 0, so these are in March. Against the times below, "late" is two hours past
 * the deadline and "begun" an hour past the start.
 */
const moments = { early: new Date(2030, 2, 1), late: new Date(2030, 2, 9, 20), begun: new Date(2030, 2, 10, 19) };
const presses = { 'trigger:startEventTransaction': 'book', 'trigger:joinWaitlist': 'wait' };
const remove = 'Remove me from this event';

test.each([
  // status, places left, waiting list, when: button, what a press does, leave link
  [null, 5, 0, 'early', 'Get Tickets', 'book', undefined],
  ['NOT_GOING', 5, 1, 'late', 'Closed', undefined, undefined],
  ['GOING', 0, 1, 'early', 'Going', undefined, remove],
  ['paid', 5, 0, 'early', 'Going', undefined, remove],
  ['PAID', 5, 0, 'late', 'Going', undefined, undefined],
  ['REMOVED', 5, 1, 'early', 'Removed', undefined, undefined],
  ['removed', 5, 1, 'early', 'Get Tickets', 'book', undefined],
  ['NOT_GOING', 0, 0, 'early', 'Event Full', undefined, undefined],
  ['NOT_GOING', -2, 1, 'early', 'Join Waitlist', 'wait', undefined],
  ['NOT_GOING', 0, 1, 'begun', 'Join Waitlist', 'wait', undefined],
  ['WAITLISTED', 0, 1, 'early', 'In Waitlist', undefined, 'Leave Waitlist'],
  ['WAITLISTED', 0, 0, 'early', 'Event Full', undefined, 'Leave Waitlist'],
  ['WAITLISTED', 1, 1, 'early', 'Get Tickets', 'book', 'Leave Waitlist'],
  ['WAITLISTED', 1, 1, 'late', 'Get Tickets', 'book', 'Leave Waitlist'],
  ['WAITLISTED', 1, 1, 'begun', 'Closed', undefined, 'Leave Waitlist'],
  ['WAITLISTED', 1, 0, 'late', 'Closed', undefined, 'Leave Waitlist'],
] as const)('%s, %i places left, waiting list %i, %s: "%s"', (status, left, has_waitlist, when, label, press, leave) => {
  const times = { start: '2030-03-10 18:00:00', rsvp_deadline: '2030-03-09 18:00:00' };
  // With -2 places left there are 22 attendees for 20 tickets, which must still count as full.
  const event = recordOf('Corvanta.Event', {
    ...times,
    attendance_status: status,
    ticket_count: 20,
    attendee_count: 20 - left,
    has_waitlist,
  });
  const situation = situationOf(event, moments[when]);
  // Whoever waits, with 1 place left at "late", fails the rules for a full event and for the time
  // before the deadline, and gets tickets by the later rule for those who waited.
  const button = bookButton(situation);
  expect([button.label, button.press && presses[button.press], leaveLink(situation)?.label]).toEqual([label, press, leave]);
});

test.each([
  ['NOT_GOING', 0, 'Waitlist Open'],
  ['WAITLISTED', 1, 'Place Free'],
  ['NOT_GOING', 1, undefined],
])('the closed card of an event tells a resident who is %s, with %i places left: %s', (attendance_status, left, state) => {
  const times = { start: '2030-03-10 18:00:00', rsvp_deadline: '2030-03-09 18:00:00' };
  const event = recordOf('Corvanta.Event', { ...times, attendance_status, ticket_count: left, has_waitlist: 1 });
  // For NOT_GOING with 1 place left the button has a press but no state, so a closed card says
  // nothing.
  expect(bookButton(situationOf(event, moments.early)).state).toBe(state);
});

test('times are told as residents say them, and a missing one is left out', () => {
  const told = (time: string | null) => [fullTime, weekdayAndTime, shortMonth, dayOfMonth].map(format => format(time));
  expect(told('2024-03-01 18:00:00')).toEqual(['Friday 1st Mar 6:00 PM', 'Friday 6:00 PM', 'MAR', '01']);
  expect(told(null)).toEqual(['', '', '', '']);
});

test.each([
  [0, 'free'],
  [null, 'free'],
  [15, '$15'],
  [22.5, '$22.50'],
])('a price of %s reads "%s"', (price, text) => {
  // Whole amounts go without cents, others get two digits. Neither 0 nor null is a price above
  // zero.
  expect(priceText(price)).toBe(text);
});
