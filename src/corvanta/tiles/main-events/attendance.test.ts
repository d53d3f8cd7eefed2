/*
 * Checks that a slow answer to `loadAttendees` cannot bring back an older booking after a removal
 * or a check-in. The test holds each request open and answers them out of order, then looks at the
 * lists, the count and the identity of the resident records.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import '../../model';
import { attendeeLists, loadAttendees, removeResidentFromEvent, residentsOf, signInStudentToEvent } from './attendance';

const booking = { id: 3, event_id: 1, status: 'GOING' };
const removed = { ...booking, status: 'REMOVED' };
const signedIn = { ...booking, event_sign_in: '2030-01-01 19:00:00' };
const residentWith = (own: object) => ({ id: 2, _student_events: [{ ...own }] }); // A row becomes its record, and changes with it.

// The last of the answers is the state that must survive, and the final column names the list it
// belongs in.
test.each([
  ['removed', removeResidentFromEvent, [removed], 'REMOVED'],
  ['signed in', signInStudentToEvent, [booking, signedIn], 'GOING'],
] as const)('attendees who were asked for before one of them was %s do not undo it', async (_, change, answers, list) => {
  const line = openLine();
  const event = recordOf('Corvanta.Event', { id: 1, attendee_count: 1 });
  const residents = residentsOf(event).set([residentWith(booking)], { fromServer: true });
  const loading = loadAttendees(event);
  const changing = change(residents.at(0)!, event);
  // Call 0, the loading, is left waiting while the change is answered. A removal makes one call; a
  // check-in makes two, a read and a save.
  for (const [before, answer] of answers.entries()) (await line.call(before + 1)).answer(answer);
  await changing;

  // The outdated answer arrives now, and the attendees are asked for once more: as call 2 after a
  // removal, as call 3 after a check-in. The event's own count follows as the next call.
  (await line.call(0)).answer([residentWith(booking)]);
  (await line.call(answers.length + 1)).answer([residentWith(answers.at(-1)!)]);
  (await line.call(answers.length + 2)).answer({ id: 1, attendee_count: 7 }); // Others live where this person does not look.
  await loading;
  expect(event.get('attendee_count')).toBe(7);
  expect(attendeeLists(event)[list].map(({ booking }) => booking.toJSON())).toMatchObject([answers.at(-1)]);
  expect(event.related('students')!.at(0)).toBe(residents.at(0)); // Code outside finds them in the event.
});
