import { entity, flag, one, text, time } from '../../../lib/entity';

const weekday = flag({ initial: 0 });

/** One line of a weekly timetable, of a task or of another record that owns it. For administrators only. */
export const Schedule = entity({
  display: 'label',
  fields: {
    label: text({ required: true }),
    mon: weekday,
    tue: weekday,
    wed: weekday,
    thu: weekday,
    fri: weekday,
    sat: weekday,
    sun: weekday,
    time: time({ required: true }),
    emails: text({ required: true, tip: 'A comma seperated list of emails' }),
    task_id: one('Core.Task'),
  },
  admin: { columns: ['label', 'time', 'emails', 'task_id'], filters: ['task_id'], requires: ['task_id'], editCancel: false },
});
