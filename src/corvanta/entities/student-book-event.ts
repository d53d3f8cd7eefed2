import { entity, one, text } from '../../lib/entity';

/** A row of the administration's ticket table. The booking that residents and staff work with is `StudentEvent`. */
export const StudentBookEvent = entity({
  label: 'Ticket',
  display: 'member_name',
  fields: {
    student_id: one('Corvanta.Student'),
    book_event_id: one('Corvanta.Event'),
    member_name: text({ label: 'Name', computed: true }),
    expired: text({ tip: 'The expired for your ticket' }),
  },
  admin: false,
});
