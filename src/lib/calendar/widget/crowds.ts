import { dayOf } from '../../entity';
import type { Entry } from './settings';

/** In an ordinary month the package folds each day by itself. It draws and measures every entry to do so, which for 500 takes seconds. */
const mostToDraw = 100;

interface Day {
  from: Date;
  until: Date;
  /** How many entries stand on it. */
  count: number;
  showsOne: boolean;
  /** Those that its link stands for. */
  folded: Entry[];
}

/**
 * The days around a month on which entries are folded. A day shows two, or one and the link to all others. What lasts for days comes first,
 * and is shown on each of them or on none.
 */
export function crowdsIn(entries: readonly Entry[], month: Date): readonly Day[] {
  if (entries.length <= mostToDraw) return [];
  const days = daysAround(month);
  const spans = entries
    .map(entry => ({ entry, own: days.filter(day => standsOn(entry, day)) }))
    .sort((one, other) => other.own.length - one.own.length || Number(one.entry.start) - Number(other.entry.start));
  for (const { own } of spans) for (const day of own) day.count++;
  for (const { entry, own } of spans) {
    const isFolded = own.some(({ count, showsOne }) => count > 2 && showsOne);
    for (const day of own) {
      if (isFolded) day.folded.push(entry);
      else day.showsOne = true;
    }
  }
  return days.filter(({ folded }) => folded.length);
}

/** A month is shown in whole weeks. */
const daysAround = (month: Date) =>
  Array.from({ length: 6 + 31 + 6 }, (_, at): Day => {
    const dayAt = (day: number) => new Date(month.getFullYear(), month.getMonth(), day - 5);
    return { from: dayAt(at), until: dayAt(at + 1), count: 0, showsOne: false, folded: [] };
  });

const standsOn = ({ start, end }: Entry, { from, until }: Day) => !!start && start < until && (start >= from || (!!end && end > from));

/** Whether two entries begin on one day, where they leave each other less room. */
export const haveDaysInCommon = (entries: readonly Entry[]) =>
  new Set(entries.map(({ start }) => start && dayOf(start))).size < entries.length;
