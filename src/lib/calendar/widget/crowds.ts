import { dayOf } from '../../entity';
import type { Entry } from './settings';

/** In an ordinary month the package folds each day by itself. It draws and measures every entry to do so, which for 500 takes seconds. */
const mostToDraw = 100;

/** In milliseconds: when the clocks go back, a day has 25 hours. */
const longestDay = 25 * 3_600_000;

/**
 * Of each crowded day, all but the first. An entry of several days stays, since it would be missed on the others; one that ends after midnight
 * belongs to its evening.
 */
export function crowdsIn(entries: readonly Entry[]): Entry[][] {
  if (entries.length <= mostToDraw) return [];
  const days = new Map<string, Entry[]>();
  for (const entry of entries.filter(isWithinOneDay).sort((one, other) => Number(one.start) - Number(other.start))) {
    const day = dayOf(entry.start);
    if (!days.has(day)) days.set(day, []);
    days.get(day)!.push(entry);
  }
  return [...days.values()].filter(day => day.length > 2).map(day => day.slice(1));
}

/** Whether two entries begin on one day, where they leave each other less room. */
export const haveDaysInCommon = (entries: readonly Entry[]) =>
  new Set(entries.map(({ start }) => start && dayOf(start))).size < entries.length;

const isWithinOneDay = ({ start, end }: Entry) => !!start && Number(end ?? start) - Number(start) <= longestDay;
