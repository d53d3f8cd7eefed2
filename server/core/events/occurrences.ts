import dayjs from 'dayjs';
import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { erase, insertRow, storedRow, type Caller, type Change, type EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

const units = { daily: 'day', weekly: 'week', monthly: 'month', yearly: 'year' } as const;
const mostOccurrences = 366;
/** A pattern that names neither a count nor a last day ends after these. */
const usualCount = 52;

const timingOfEvent = ['start_date', 'end_date', 'start_time', 'end_time', 'is_recurring', 'recurring_pattern_id'];
const timingOfPattern = ['recurring_type', 'interval', 'count', 'until', 'event_id'];

export const replanEvent: EntityRules['afterSave'] = (change, caller) => {
  const hasPattern = change.values.recurring_pattern_id || change.before?.recurring_pattern_id;
  if (hasPattern && alters(change, timingOfEvent)) plan(caller, change.id);
};

export const patternRules: EntityRules = {
  afterSave(change, caller) {
    if (!alters(change, timingOfPattern)) return;
    for (const event of new Set([change.before?.event_id, change.values.event_id])) if (event) plan(caller, event);
  },
  afterDelete({ event_id }, caller) {
    if (event_id) plan(caller, event_id);
  },
};

/** The days on which an event that starts on `first` takes place, that day among them. */
export function daysOf(first: string, { recurring_type, interval, count, until }: Row) {
  const unit = units[recurring_type as keyof typeof units];
  const length = Math.min(count ?? (until ? mostOccurrences : usualCount), mostOccurrences);
  // Each is counted from the first: month by month, the 31st would stay the 28th after February.
  const days = Array.from({ length }, (_, turn) => dayjs(first).add(turn * (interval ?? 1), unit));
  return days.filter(day => day.isValid() && !(until && day.isAfter(until, 'day'))).map(day => day.format('YYYY-MM-DD'));
}

/** Makes an event's occurrences anew. Those that were completed or cancelled stay, and keep their day. */
function plan(caller: Caller, id: number) {
  const { database } = caller;
  const [Occurrence, event] = [entityOf('Core.EventOccurrence'), storedRow(database, entityOf('Core.Event'), id)];
  if (!event) return;
  const present = database.all(sql`SELECT id, start_date, status FROM ${tableOf(Occurrence)} WHERE event_id = ${id}`);
  for (const occurrence of present) if (occurrence.status === 'created') erase(caller, Occurrence, occurrence.id);

  const { start_date, end_date, start_time, end_time, is_recurring, recurring_pattern_id } = event;
  const pattern = recurring_pattern_id && storedRow(database, entityOf('Core.RecurringPattern'), recurring_pattern_id);
  if (!is_recurring || !pattern || !start_date) return;
  const settled = present.filter(({ status }) => status !== 'created').map(occurrence => occurrence.start_date);
  const length = dayjs(end_date ?? start_date).diff(start_date, 'day');
  const days = daysOf(start_date, pattern).filter(day => !settled.includes(day));
  for (const day of days) {
    const last = dayjs(day).add(length, 'day').format('YYYY-MM-DD');
    insertRow(database, Occurrence, { event_id: id, start_date: day, end_date: last, start_time, end_time });
  }
}

const alters = ({ values, before }: Change, keys: readonly string[]) => keys.some(key => key in values && values[key] !== before?.[key]);
