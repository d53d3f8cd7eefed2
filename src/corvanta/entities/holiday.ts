import { date, entity, one, text } from '../../lib/entity';

/** A resident's leave. */
export const Holiday = entity({
  display: 'holiday_event_message',
  fields: {
    holiday_event_message: text({ length: [0, 255], tip: 'A holiday has an event message to describe it' }),
    holiday_start_date: date({ dayFirst: true, tip: 'The start date of the holiday' }),
    holiday_end_date: date({ dayFirst: true, tip: 'the end date of the holiday' }),
    student_id: one('Corvanta.Student'),
  },
  access: { read: ['propertyStaff', 'ofResident'], write: { propertyStaff: 'all' } },
  admin: { columns: ['holiday_event_message', 'student_id', 'holiday_start_date'], toldApartBy: ['student_id', 'holiday_start_date'] },
});
