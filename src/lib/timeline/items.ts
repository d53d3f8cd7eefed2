import { recordOf, type ListOf, type RecordOf } from '../data';
import { momentOf, type Id, type Row } from '../entity';

export type Entries = ListOf<RecordOf<'Core.Timeline'>>;
export type Reminders = ListOf<RecordOf<'Core.Reminder'>>;

/** An entry of a timeline, or one sending of a reminder. */
export interface Item {
  /** An entry's own; of a sending "entry|reminder|schedule", with "rem" for the entry where its reminder stands alone. */
  id: string;
  content: string;
  /** In milliseconds since 1970. */
  start: number;
  className: string;
  /** Whether it can be moved and deleted. */
  editable: boolean;
  description?: string;
  action?: string;
  sending?: { reminderId: Id; schedule: RecordOf<'Core.ReminderSchedule'> };
}

/** All items, the latest first. What has no time is left out: an entry without a date, a relative sending without an entry. */
export function itemsOf(entries: Entries, reminders: Reminders, now = Date.now()): Item[] {
  const ofEntries = entries.models.flatMap(entry => {
    const item = entryItem(entry, now);
    const attached: Row[] = entry.attributes._reminders ?? [];
    return [item, ...attached.flatMap(reminder => sendingsOf(reminder, now, item))];
  });
  const alone = reminders.models.flatMap(reminder => sendingsOf(reminder.toJSON(), now));
  return [...ofEntries, ...alone].filter(({ start }) => Number.isFinite(start)).sort((a, b) => b.start - a.start);
}

/** The `date` that puts a sending at another time. */
export function movedDate({ start, sending }: Item, to: number) {
  const { schedule } = sending!;
  return Math.round(schedule.get('type') === 'Relative' ? Number(schedule.get('date')) + (to - start) / 1000 : to / 1000);
}

function entryItem(entry: RecordOf<'Core.Timeline'>, now: number): Item {
  const start = Number(momentOf(entry.get('date')));
  return {
    id: String(entry.id),
    content: entry.text('name'),
    start,
    className: entry.text('foreign_entity').replace('.', '_') + (start > now ? ' future' : ''),
    editable: false,
    description: entry.text('description'),
    action: entry.text('action'),
  };
}

function sendingsOf(reminder: Row, now: number, entry?: Item): Item[] {
  const schedules: Row[] = reminder._reminder_schedules ?? [];
  return schedules.map(row => {
    const start = (row.type === 'Relative' ? Number(entry?.start) : 0) + row.date * 1000;
    return {
      id: [entry?.id ?? 'rem', reminder.id, row.id].join('|'),
      content: reminder.message ?? '',
      start,
      className: '',
      editable: start > now,
      sending: { reminderId: reminder.id, schedule: recordOf('Core.ReminderSchedule').set(row, { fromServer: true }) },
    };
  });
}
