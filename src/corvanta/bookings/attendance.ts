import { action, briefly, listOf, quietly, Refused, type EntityList } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { reportFailure } from '../../lib/views';
import type { Event } from '../records';
import { convertDates } from '../records/convert-dates';
import { superTicketStatusEnum } from '../values';
import type { BookingHost } from './host';

const { WAITLISTED, NOT_GOING } = superTicketStatusEnum;

const changes = {
  joinWaitlist: { status: WAITLISTED, told: 'trigger:waitlistJoined' },
  leaveWaitlist: { status: NOT_GOING, told: 'trigger:removedFromWaitlist' },
  leaveEvent: { status: NOT_GOING, told: 'trigger:removedFromWaitlist' },
};
type Change = keyof typeof changes;

export const joinWaitlist = (host: BookingHost, event: Event) => changeAttendance(host, event, 'joinWaitlist');
export const leaveWaitlist = (host: BookingHost, event: Event) => changeAttendance(host, event, 'leaveWaitlist');

export async function leaveEvent(host: BookingHost, event: Event) {
  if (await changeAttendance(host, event, 'leaveEvent')) await refreshAttendance(event);
}

/** Ends when the event holds its `students`. After a failure, which is shown, they are none. */
export async function getAttendeesFromEvent(event: Event, forceRefresh = false) {
  if (event.related('students')?.length && !forceRefresh) return;
  const attendees = listOf('Corvanta.Student');
  await fetchAttendees(event, attendees).catch(reportFailure);
  event.set({ _students: attendees }, { fromServer: true });
}

/** Fills a list with the residents who have a booking for the event, each with their bookings. */
export function fetchAttendees(event: Event, attendees: EntityList<'Corvanta.Student'>) {
  const params = { CorvantaStudent_event_id: event.id, expand: 'member_id|property|student_events|student_events_event_id' };
  return attendees.fetch({ params }, quietly);
}

/** Asks the server, which answers for whoever is signed in. The event takes the answer, and with it the places that are taken. */
export async function fetchAttendance(event: Event) {
  await event.fetch({ expand: ['attendance_status'] }, briefly()).finally(() => convertDates(event));
  return event.isAttending;
}

/** No answer counts as no. */
export async function isStudentAttendingEvent(event: Event) {
  try {
    return await fetchAttendance(event);
  } catch (problem) {
    getLogger('VESKA.Corvanta').debug('The attendance could not be checked', problem);
    return false;
  }
}

/** A booking was made or given up, so the attendees that the event holds are out of date too. */
export async function refreshAttendance(event: Event) {
  const [isAttending] = await Promise.all([isStudentAttendingEvent(event), refreshAttendees(event)]);
  return isAttending;
}

/** Asks again only for attendees that have been asked for before. */
export async function refreshAttendees(event: Event) {
  if (event.related('students')) await getAttendeesFromEvent(event, true);
}

const ask = action<{ change: Change; id?: Id }>({
  path: '/custom/corvanta/corvantaevent/:change/:id',
  changes: ['Corvanta.Event', 'Corvanta.StudentEvent'],
});

async function changeAttendance({ vent }: BookingHost, event: Event, change: Change) {
  try {
    await ask({ change, id: event.id });
  } catch (problem) {
    reportFailure(problem);
    vent.trigger('trigger:payment:error', problem);
    // The card offered what is no longer possible, and would go on offering it.
    if (problem instanceof Refused && problem.status === 409) await refreshAttendance(event);
    return false;
  }
  event.set({ attendance_status: changes[change].status }, { fromServer: true });
  vent.trigger(changes[change].told, false, event);
  return true;
}
