import { choice, entity, many, number, one, type Row } from '../../../lib/entity';
import { seenRows } from '../../events/seen-rows';
import { recordVersion } from '../../record-version';

/** One sending of a reminder. Whoever may change the reminder may change it. */
export const ReminderSchedule = entity({
  display: 'date',
  order: 'date',
  fields: {
    type: choice(['Fixed', 'Relative'], { required: true }),
    date: number({
      required: true,
      pattern: 'digits',
      inSeconds: true,
      message: 'Please enter a date and time for Fixed, or whole seconds such as -3600 for Relative',
      tip: 'Fixed: a date and time, such as 05-03-2027 18:30. Relative: seconds from the timeline item, so -3600 is an hour before it',
    }),
    reminder_id: one('Core.Reminder'),
    reminder_recipients: many('Core.ReminderRecipient', {
      through: 'Core.ReminderScheduleReminderRecipient',
      label: 'Reminder Recipient',
      filter: 'reminder_recipient_reminder_schedule_id',
    }),
    reminder_schedule_reminder_recipients: seenRows('reminder_recipient_id'),
    _version: recordVersion,
  },
  checks: {
    // Only where the reminder is at hand: a form holds the one that was chosen.
    type: ({ type, _reminder_id: reminder }: Row) =>
      type === 'Relative' && reminder?.get?.('timeline_id') === null && 'Please choose Fixed: this reminder belongs to no timeline item',
    // Taken for the other, a date and time would come decades late, and an offset in 1970.
    date: ({ type, date }: Row) => type && (type === 'Relative') === Number(date) > 1e9 && 'Date must fit the type',
  },
  local: {},
  admin: {
    columns: ['reminder_id', 'type', 'date'],
    filters: ['reminder_recipients', 'reminder_id'],
    toldApartBy: ['reminder_id', 'type'],
    staysAfterEdit: true,
    extension: () => import('../../events/sending-administration'),
  },
});
