import type { Field } from './fields';

const two = (number: number) => String(number).padStart(2, '0');

/** "2021-03-05", by the clock on the wall. */
export const dayOf = (moment = new Date()) => `${moment.getFullYear()}-${two(moment.getMonth() + 1)}-${two(moment.getDate())}`;

/** "2021-03-05 18:30:00", by the clock on the wall. */
export const timestampOf = (moment = new Date()) =>
  `${dayOf(moment)} ${two(moment.getHours())}:${two(moment.getMinutes())}:${two(moment.getSeconds())}`;

/** "05-03-2021 18:30" is "2021-03-05 18:30:00". What is in that form already, or is no date, stays as it is. */
export const yearFirst = (text: string) =>
  text
    .replace(/^(\d\d)-(\d\d)-(\d{4})/, '$3-$2-$1')
    .replace(/^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d)(:\d\d)?$/, (_, day, time, seconds = ':00') => `${day} ${time}${seconds}`);

/** "10:00 pm" is "22:00". A time of 24 hours, or what is no time, stays as it is. */
export const onDayClock = (text: string) =>
  text.replace(
    /^\s*(0?\d|1[0-2])(?:[:.](\d\d(?::\d\d)?))?\s*([ap])\.?m\.?\s*$/i,
    (_, hours, rest = '00', half: string) => `${two((hours % 12) + (half.toLowerCase() === 'p' ? 12 : 0))}:${rest}`,
  );

export const dayFirst = (text: string) => text.replace(/^(\d{4})-(\d\d)-(\d\d)/, '$3-$2-$1');

/** The moment that a date in either form stands for; nothing for a day that the calendar lacks. */
export function momentOf(value: unknown): Date | undefined {
  const [, day, time = '00:00:00'] = /^(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d:\d\d))?$/.exec(yearFirst(String(value))) ?? [];
  const moment = new Date(`${day}T${time}`);
  return dayOf(moment) === day ? moment : undefined;
}

/** A stored date in the form in which its field travels. `isAlone`: the answer about one record, asked for by its id. */
export function travelling(field: Field, value: unknown, isAlone = false) {
  if (typeof value !== 'string' || !field.dayFirst) return value;
  return field.dayFirst === 'alone' && !isAlone ? value : dayFirst(value);
}
