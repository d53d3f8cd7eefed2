import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { read, type Caller } from '../../records';
import { sql, tableOf } from '../../sql';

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
