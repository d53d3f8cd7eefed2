import { recordOf, type EntityList } from '../../lib/data';

/** One guest for each ticket beyond the resident's own. Names that were typed before a step back stay. */
export function provideGuests(tickets: number, guests: EntityList<'Corvanta.Attendee'>) {
  guests.set(Array.from({ length: tickets - 1 }, (_, position) => guests.at(position) ?? recordOf('Corvanta.Attendee')));
}
