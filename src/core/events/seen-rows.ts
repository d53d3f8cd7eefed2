import { many } from '../../lib/entity';

const cellSettings = {
  reminder_schedule_id: { fieldId: 'CoreSeenReminderSchedule' },
  reminder_recipient_id: { fieldId: 'CoreSeenReminderRecipientId' },
  seen: { fieldId: 'CoreSeenSeen' },
  dismissed: { fieldId: 'CoreSeenDismissed' },
};

/** The ties of a schedule to its recipients, or of a recipient to its schedules, as rows in which the other side is picked. */
export const seenRows = (pick: 'reminder_schedule_id' | 'reminder_recipient_id') =>
  many('Core.ReminderScheduleReminderRecipient', { owned: true, control: false, label: 'Seen', controlOptions: { pick, cellSettings } });
