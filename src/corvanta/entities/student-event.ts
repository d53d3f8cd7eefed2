import { datetime, entity, number, one, text } from '../../lib/entity';
import { mostTicketsInOneBooking } from '../values';

/** A booking. Only the server's own actions make one, so that nobody gets a paid ticket by writing a record. */
export const StudentEvent = entity({
  label: 'Ticket',
  display: 'member_name',
  fields: {
    student_id: one('Corvanta.Student'),
    event_id: one('Corvanta.Event'),
    member_name: text({ label: 'Name', computed: true }),
    event_sign_in: datetime(),
    transaction_id: text({ label: 'Transaction id', length: [1, 32] }),
    /** The resident's own ticket is one of them. */
    quantity: number({ initial: 1, pattern: 'digits', between: [1, mostTicketsInOneBooking] }),
    /** What each cost when it was booked. Not every server notes it. */
    ticket_price: number({ computed: true }),
    custom_answer: text(),
    /** JSON text: the `first_name` and `last_name` of each guest. */
    additional_attendees: text(),
    status: text({ initial: 'GOING' }),
    waitlist_join: datetime(),
  },
  access: {
    read: [
      'propertyStaff',
      'ofResident',
      {
        fellowAttendee: ['student_id', 'event_id', 'status', 'quantity'],
        host: ['student_id', 'event_id', 'member_name', 'status', 'quantity', 'ticket_price', 'additional_attendees', 'event_sign_in'],
      },
    ],
    write: { propertyStaff: ['event_sign_in'], host: ['event_sign_in'] },
  },
  admin: false,
});
