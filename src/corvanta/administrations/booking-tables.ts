import { InlineTable, type References } from '../../lib/admin';
import type { FormField } from '../../lib/controls';

/** "source": a row's other end is the resident, as in an event's form. "target": it is the event. */
type Direction = 'source' | 'target';

/** Lets a form edit its record's bookings (`StudentEvent`) as a table. */
export const bookingTable = (direction: Direction, references: References) =>
  table(direction === 'source' ? 'student_id' : 'event_id', references);

/** Lets a form edit its record's tickets (`StudentBookEvent`) as a table. */
export const ticketTable = (direction: Direction, references: References) =>
  table(direction === 'source' ? 'student_id' : 'book_event_id', references);

const table = (pick: string, references: References): FormField => ({ control: InlineTable, width: '', pick, references });
