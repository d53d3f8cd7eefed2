import { dayOf, timestampOf } from '../../../src/lib/entity';

/** So many days from today, at a time on the wall clock: `at(-1, '19:30')` is yesterday evening. */
export function at(days: number, time = '00:00', laterMinutes = 0) {
  const [hours, minutes] = time.split(':').map(Number);
  const today = new Date();
  return timestampOf(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, hours, minutes! + laterMinutes));
}

export const day = (days: number) => at(days).slice(0, dayOf().length);

/** The Monday on which all houses were last asked how they feel, in days from today. On a Monday it is that of last week. */
export const lastMonday = () => -((new Date().getDay() + 6) % 7 || 7);

export const minutesAgo = (minutes: number) => timestampOf(new Date(Date.now() - minutes * 60_000));
