import { entity, many, number, text, whileOffered } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** A short message that the server sends to people at set times. For administrators, and whom a feature's rules let in. */
export const Reminder = entity({
  display: 'message',
  fields: {
    message: text({ length: [0, 255] }),
    /** With `foreign_entity`: the record that the reminder is about. */
    foreign_id: number({ pattern: 'digits', control: 'HiddenField', label: 'Foreign Id' }),
    foreign_entity: text({ control: 'HiddenField', label: 'Foreign Entity' }),
    /** The timeline item from whose date its relative schedules count. */
    timeline_id: number({ pattern: 'digits', control: 'HiddenField', label: 'Timeline Id' }),
    // Typed in, not chosen: each belongs to one reminder, and choosing would take it away from another.
    reminder_schedules: many('Core.ReminderSchedule', { owned: true, required: whileOffered('Core'), label: 'Reminder Schedule' }),
    reminder_recipients: many('Core.ReminderRecipient', { owned: true, label: 'Reminder Recipient' }),
    reminder_schedule_reminder_recipients: many('Core.ReminderScheduleReminderRecipient', { computed: true, far: false }),
    _version: recordVersion,
  },
  local: {},
  admin: {
    columns: ['message', 'foreign_entity', 'foreign_id'],
    filters: ['foreign_id', 'foreign_entity', 'timeline_id', 'reminder_schedules', 'reminder_recipients'],
    editCancel: false,
    extension: () => import('../../events/reminder-administration'),
  },
});
