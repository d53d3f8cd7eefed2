import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { read, type Caller, type EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

const parts = { reminder_schedules: 'Core.ReminderSchedule', reminder_recipients: 'Core.ReminderRecipient' } as const;

export const reminderRules: EntityRules = {
  beforeSave({ values, before }, { database }) {
    for (const [key, name] of Object.entries(parts)) {
      const ofOthers = sql`SELECT 1 FROM ${tableOf(name)} WHERE id IN ${values[key] ?? []} AND reminder_id != ${before?.id ?? 0}`;
      const errors = { [key]: `This ${entityOf(name).label} belongs to another reminder` };
      if (database.get(ofOthers)) throw new Problem(422, 'Please check your form.', { errors });
    }
  },
};

/** The tie of a recipient to a sending, which has to be one of the same reminder. */
export const seenRules: EntityRules = {
  beforeSave({ values, before }, { database }) {
    const { reminder_schedule_id: schedule = null, reminder_recipient_id: recipient = null } = { ...before, ...values };
    const ofOthers = sql`SELECT 1 FROM ${tableOf(parts.reminder_schedules)} AS schedule JOIN ${tableOf(parts.reminder_recipients)} AS recipient
      ON schedule.reminder_id != recipient.reminder_id WHERE schedule.id = ${schedule} AND recipient.id = ${recipient}`;
    if (database.get(ofOthers)) throw new Problem(422, 'A recipient gets only what their own reminder sends.');
  },
};

/** Removes the reminders about a record that is being deleted. Nothing else would: they name it by its id alone. */
export function removeReminders(about: Row, { server }: Caller) {
  const reminders = server.records('Core.Reminder');
  reminders.remove(reminders.list(about).map(({ id }) => id));
}

/** A reminder names its event by kind and id, so no relation leads there. */
export function remindersOfEvents(events: Row[], caller: Caller) {
  const ids = caller.database.column(
    sql`SELECT id FROM ${tableOf('Core.Reminder')} WHERE foreign_entity = 'Event' AND foreign_id IN ${events.map(({ id }) => id)}`,
  );
  const reminders = read(caller, entityOf('Core.Reminder'), ids);
  const byEvent = new Map<number, Row[]>(events.map(({ id }) => [id, []]));
  for (const reminder of reminders) byEvent.get(reminder.foreign_id)!.push(reminder);
  for (const event of events) event._reminders = byEvent.get(event.id);
}
