import type { RecordOf } from '../../../lib/data';
import { compareIds } from '../../../lib/entity';
import type { Event } from '../../records';
import { isGoing } from '../../values';

/** What residents may know of one another. */
export interface Attending {
  firstName: string;
  property: string;
  guests: string[];
}

/** Those of the event's loaded residents who hold a place, in the order in which they came. */
export function attendeesOf(event: Event): Attending[] {
  return (event.related('students')?.models ?? []).flatMap(resident => {
    const bookings = resident.related('student_events')?.models ?? [];
    const booking = bookings.find(booked => compareIds(booked.get('event_id'), event.id) && isGoing(booked.get('status')));
    if (!booking) return [];
    return { firstName: firstNameOf(resident), property: resident.related('property_id')?.get('name') ?? '', guests: guestsOf(booking) };
  });
}

const firstNameOf = (resident: RecordOf<'Corvanta.Student'>) =>
  resident.related('member_id')?.get('firstname') ?? resident.get('member_name')?.split(' ')[0] ?? '';

/** The names of those whom the resident brings. */
export function guestsOf(booking: RecordOf<'Corvanta.StudentEvent'>) {
  try {
    const guests: { first_name?: string; last_name?: string }[] = JSON.parse(booking.get('additional_attendees') || '[]');
    return guests.map(({ first_name, last_name }) => [first_name, last_name].filter(Boolean).join(' '));
  } catch {
    return []; // What is no list of guests names none.
  }
}
