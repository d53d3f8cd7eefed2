import dayjs from 'dayjs';
import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { erase, insertRow, storedRow, updateRow, type Caller, type Change, type EntityRules } from '../../records';
import { sql } from '../../sql';

const units = { daily: 'day', weekly: 'week', monthly: 'month', yearly: 'year' } as const;
const mostOccurrences = 366;
/** A pattern that names neither a count nor a last day ends after these. */
const usualCount = 52;

const timingOfEvent = ['start_date', 'end_date', 'start_time', 'end_time', 'is_recurring', 'recurring_pattern_id'];
const timingOfPattern = ['recurring_type', 'interval', 'count', 'until', 'event_id'];

/** The days for which an event has had an occurrence made, with its id. A day without one is settled: a person has moved, changed or deleted it. */
export const plannedTable = `
  CREATE TABLE IF NOT EXISTS planned (event INTEGER, day TEXT, occurrence INTEGER, PRIMARY KEY (event, day));
  CREATE INDEX IF NOT EXISTS planned_occurrence ON planned (occurrence);`;

export const eventRules: EntityRules = {
  afterSave(change, caller) {
    const [former, present] = [change.before?.recurring_pattern_id, change.values.recurring_pattern_id];
    if (present !== undefined && !former !== !present) repeat(caller, change.id, !!present);
    if ((former || present) && alters(change, timingOfEvent)) plan(caller, change.id);
  },
  afterDelete: ({ id }, { database }) => database.run(sql`DELETE FROM planned WHERE event = ${id}`),
};

export const patternRules: EntityRules = {
  afterSave(change, caller) {
    if (!alters(change, timingOfPattern)) return;
    const [former, present] = [change.before?.event_id, change.values.event_id];
    if (present !== undefined && present !== former) {
      if (former) repeat(caller, former, false);
      if (present) repeat(caller, present, true);
    }
    for (const event of new Set([former, present])) if (event) plan(caller, event);
  },
  afterDelete({ event_id }, caller) {
    if (!event_id) return;
    repeat(caller, event_id, false);
    plan(caller, event_id);
  },
};

export const occurrenceRules: EntityRules = {
  goesWith: ['event_id'],
  afterSave(change, { database }) {
    if (change.before && alters(change, Object.keys(change.values))) settle(database, change.id);
  },
  afterDelete: ({ id }, { database }) => settle(database, id),
};

const settle = (database: Caller['database'], occurrence: number) =>
  database.run(sql`UPDATE planned SET occurrence = NULL WHERE occurrence = ${occurrence}`);

/** Without the flag a new pattern would be stored and never used, and lists would go on to say that the event repeats when it has none. */
const repeat = ({ database }: Caller, event: number, isRecurring: boolean) =>
  updateRow(database, 'Core.Event', event, { is_recurring: Number(isRecurring) });

/** The days on which an event that starts on `first` takes place, that day among them. */
export function daysOf(first: string, { recurring_type, interval, count, until }: Row) {
  const unit = units[recurring_type as keyof typeof units];
  const length = Math.min(count ?? (until ? mostOccurrences : usualCount), mostOccurrences);
  // Each is counted from the first: month by month, the 31st would stay the 28th after February.
  const days = Array.from({ length }, (_, turn) => dayjs(first).add(turn * (interval ?? 1), unit));
  return days.filter(day => day.isValid() && !(until && day.isAfter(until, 'day'))).map(day => day.format('YYYY-MM-DD'));
}

/** Makes an event's occurrences anew, but for those that a person has made, changed or deleted. */
function plan(caller: Caller, id: number) {
  const { database } = caller;
  const [Occurrence, event] = [entityOf('Core.EventOccurrence'), storedRow(database, 'Core.Event', id)];
  if (!event) return;
  const former = database.column<number>(sql`SELECT occurrence FROM planned WHERE event = ${id} AND occurrence IS NOT NULL`);
  database.run(sql`DELETE FROM planned WHERE event = ${id} AND occurrence IS NOT NULL`);
  for (const occurrence of former) erase(caller, Occurrence, occurrence);

  const { start_date, end_date, start_time, end_time, is_recurring, recurring_pattern_id } = event;
  const pattern = recurring_pattern_id && storedRow(database, 'Core.RecurringPattern', recurring_pattern_id);
  if (!is_recurring || !pattern || !start_date) return;
  const settled = database.column<string>(sql`SELECT day FROM planned WHERE event = ${id}`);
  const length = dayjs(end_date ?? start_date).diff(start_date, 'day');
  for (const day of daysOf(start_date, pattern).filter(one => !settled.includes(one))) {
    const last = dayjs(day).add(length, 'day').format('YYYY-MM-DD');
    const occurrence = insertRow(database, Occurrence, { event_id: id, start_date: day, end_date: last, start_time, end_time });
    database.run(sql`INSERT INTO planned VALUES (${id}, ${day}, ${occurrence})`);
  }
}

const alters = ({ values, before }: Change, keys: readonly string[]) => keys.some(key => key in values && values[key] !== before?.[key]);
