/*
 * Loads one event with five residents, of whom two hold a place, and compares the whole list that
 * attendeesOf returns.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import '../../model';
import { attendeesOf } from './attendees';

test('only who holds a place at this event attends, by first name and with their guests', () => {
  const bookings = [
    ['Ana', { status: 'GOING', additional_attendees: '[{"first_name":"Bo"},{"first_name":"Cy","last_name":"Ng"}]' }],
    ['Dev', { status: 'paid', additional_attendees: '{"not":"a list"}' }],
    ['Eli', { status: 'WAITLISTED' }],
    ['Fay', { status: 'REMOVED' }],
    ['Gus', { status: 'GOING', event_id: 8 }],
  ] as const;
  // The booking is spread last, so that an event_id of its own, 8 in the last one, replaces the 7.
  const _students = bookings.map(([firstname, booking], position) => ({
    id: position + 1,
    _member_id: { id: position + 1, firstname, lastname: 'Private' },
    _property_id: { id: 1, name: 'Wattle House' },
    _student_events: [{ id: position + 1, event_id: 7, ...booking }],
  }));
  // The surname must not come through. Dev's guests parse as an object, which has no map, so the
  // error is caught and the list is empty.
  expect(attendeesOf(recordOf('Corvanta.Event', { id: 7, _students }))).toEqual([
    { firstName: 'Ana', property: 'Wattle House', guests: ['Bo', 'Cy Ng'] },
    { firstName: 'Dev', property: 'Wattle House', guests: [] },
  ]);
});
