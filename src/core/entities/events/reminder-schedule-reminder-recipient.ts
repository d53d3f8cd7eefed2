import { entity, flag, one } from '../../../lib/entity';

/** Ties a sending of a reminder to a recipient, and says what they did with it. It travels inside either of the two. */
export const ReminderScheduleReminderRecipient = entity({
  label: 'Seen',
  titled: true,
  fields: {
    reminder_schedule_id: one('Core.ReminderSchedule'),
    reminder_recipient_id: one('Core.ReminderRecipient'),
    seen: flag({ initial: 0 }),
    dismissed: flag({ initial: 0 }),
  },
  admin: false,
});
