import dayjs, { type Dayjs } from 'dayjs';
import { momentOf } from '../../../src/lib/entity';
import { Problem } from '../../problem';
import { raw, sql } from '../../sql';

export type Unit = 'day' | 'week' | 'month' | 'year';

/** The days from `from` up to, but without, `until`, both as they are stored. */
export interface Period {
  start: Dayjs;
  from: string;
  until: string;
}

const mostPeriods = 1000;

/** One tile says "weeks", the other "7", and its drill-down "week". */
const names = { day: ['days', '1'], week: ['weeks', '7'], month: ['months', '30'], year: ['years', '365'] };

export function unitNamed(name: unknown) {
  const [unit] = Object.entries(names).find(entry => entry.flat().includes(String(name))) ?? [];
  if (!unit) throw new Problem(400, `Unknown time unit "${name}".`);
  return unit as Unit; // The keys of `names`.
}

/** The last so many, the present one included, the oldest first. */
export function lastPeriods(unit: Unit, count: number, now = dayjs()) {
  const length = Math.min(Math.max(count, 0), mostPeriods);
  return Array.from({ length }, (_, index) => periodOf(now.subtract(length - 1 - index, unit), unit));
}

/** The period in which the day of a chart's label lies. */
export function periodAt(label: string, unit: Unit) {
  const day = momentOf(label);
  if (!day) throw new Problem(400, `"${label}" is no date.`);
  return periodOf(dayjs(day), unit);
}

export const labelOf = ({ start }: Period) => start.format('DD-MM-YYYY');

/** SQL condition on a table's `created`. */
export const createdIn = ({ from, until }: Pick<Period, 'from' | 'until'>, table = '') =>
  sql`${raw(table)}created >= ${from} AND ${raw(table)}created < ${until}`;

/** Weeks begin on Monday. */
function periodOf(day: Dayjs, unit: Unit): Period {
  const start = unit === 'week' ? day.startOf('day').subtract((day.day() + 6) % 7, 'day') : day.startOf(unit);
  return { start, from: start.format('YYYY-MM-DD'), until: start.add(1, unit).format('YYYY-MM-DD') };
}
