import { recordOf, type EntityList } from '../../../lib/data';

/** One guest for each ticket beyond the resident's own. Names that were typed before a step back stay. */
export function processDetails(attendeeCount: number, collection: EntityList<'Corvanta.Attendee'>) {
  collection.set(Array.from({ length: attendeeCount - 1 }, (_, position) => collection.at(position) ?? recordOf('Corvanta.Attendee')));
}
