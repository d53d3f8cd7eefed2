import { action, listOf, quietly, unlessMissing, type EntityList, type RecordOf } from '../../../lib/data';
import { compareIds, timestampOf, type Id } from '../../../lib/entity';
import { showMessage } from '../../../lib/views';
import { fetchAttendees } from '../../bookings';
import { weekdayAndTime } from '../../events/card/wording';
import type { Event } from '../../records';
import { shared } from '../../state';
import { isGoing, superTicketStatusEnum } from '../../values';

export type Resident = RecordOf<'Corvanta.Student'>;
export type Booking = RecordOf<'Corvanta.StudentEvent'>;
export interface Attendee {
  resident: Resident;
  booking: Booking;
}
export type ListName = 'GOING' | 'WAITLISTED' | 'REMOVED';

const { WAITLISTED, REMOVED } = superTicketStatusEnum;

/** The residents of each event. An event itself would let go of the list with every answer that does not name it. */
const known = new WeakMap<Event, EntityList<'Corvanta.Student'>>();

/** The residents who have a booking of any kind, as far as they are loaded. */
export function residentsOf(event: Event) {
  if (!known.has(event)) known.set(event, listOf('Corvanta.Student'));
  return known.get(event)!;
}

/** For an event that is opened: a tab that shows them asks again, since places go on filling meanwhile. */
export function getAttendees(event: Event) {
  if (event.id && !event.isTemplate && !residentsOf(event).length) void loadAttendees(event);
}

/** A failure stays with the list, whose tab tells of it. */
export async function loadAttendees(event: Event) {
  const residents = residentsOf(event);
  await fetchAttendees(event, residents)
    .then(() => countPlaces(event))
    // Code outside finds them in the event. It gets a list of its own: each later answer would count as a person's change of it, and be saved.
    .then(() => event.set({ _students: listOf('Corvanta.Student', residents.models) }, { fromServer: true }))
    .catch(() => {});
}

export function attendeeLists(event: Event): { [Name in ListName]: Attendee[] } {
  const attendees = residentsOf(event).models.flatMap(resident => {
    const booking = bookingOf(resident, event);
    return booking ? [{ resident, booking }] : [];
  });
  const withStatus = (wanted: string) => attendees.filter(({ booking }) => booking.get('status') === wanted);
  const joined = ({ booking }: Attendee) => booking.get('waitlist_join') ?? '';
  return {
    GOING: attendees.filter(({ booking }) => isGoing(booking.get('status'))),
    WAITLISTED: withStatus(WAITLISTED).sort((one, other) => joined(one).localeCompare(joined(other))),
    REMOVED: withStatus(REMOVED),
  };
}

/** Somebody else's resident is let in here, but gets no message and is not removed where the server keeps their room to itself. */
export function isLookedAfter({ resident }: Attendee) {
  const house = resident.get('property_id');
  return !house || !!shared.currentProperties.get(house) || resident.attributes.room_number !== undefined;
}

export const ticketsOf = (attendees: readonly Attendee[]) =>
  attendees.reduce((sum, { booking }) => sum + (booking.get('quantity') ?? 1), 0);

/** The list may be some minutes old, and there may be another door: staff read why somebody is not checked in by their press. */
export async function signInStudentToEvent(resident: Resident, event: Event) {
  const booking = await bookingOf(resident, event)!.fetch({}, quietly).catch(unlessMissing); // It goes with a resident who is deleted.
  const signedIn = booking?.get('event_sign_in');
  if (!booking || !isGoing(booking.get('status'))) {
    showMessage('alert', `${resident.displayText} has left this event or was removed from it. They are not checked in.`);
    await loadAttendees(event);
  } else if (signedIn) {
    showMessage('alert', `${resident.displayText} was checked in already, on ${weekdayAndTime(signedIn)}.`);
  } else {
    await booking.update({ event_sign_in: timestampOf() }, { ...quietly, overLatest: false }); // Read a moment ago.
    resident.trigger('sync', resident);
  }
}

const removal = action<{ student_id?: Id; event_id?: Id }>({
  path: '/custom/corvanta/corvantaevent/removeResidentFromEvent',
  changes: ['Corvanta.Event', 'Corvanta.StudentEvent'],
});

export async function removeResidentFromEvent(resident: Resident, event: Event) {
  await removal({ student_id: resident.id, event_id: event.id });
  const booking = bookingOf(resident, event)!;
  const freed = isGoing(booking.get('status')) ? (booking.get('quantity') ?? 1) : 0;
  booking.set({ status: REMOVED }, { fromServer: true });
  event.set({ attendee_count: Math.max(0, (event.get('attendee_count') ?? 0) - freed) }, { fromServer: true });
}

const bookingOf = (resident: Resident, event: Event) =>
  resident.related('student_events')?.models.findLast(booking => compareIds(booking.get('event_id'), event.id));

/** The server is asked rather than the list: it also counts residents of properties that this person does not look after. */
const countPlaces = (event: Event) => event.fetch({}, quietly);
