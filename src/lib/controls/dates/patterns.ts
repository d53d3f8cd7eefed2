import { letters, write } from '../../dates';

/** Screens give their patterns in two languages: "dd-mm-yyyy hh:ii" says the same as "DD-MM-YYYY HH:mm". */
const smallLetters = { yyyy: letters.YYYY, dd: letters.DD, mm: letters.MM, hh: letters.HH, ii: letters.mm, ss: letters.ss };

export const writeInPattern = (date: Date, pattern: string) => write(date, pattern, /yyyy|dd|ii/.test(pattern) ? smallLetters : letters);

export const hasDay = (pattern: string) => /yyyy|dd/i.test(pattern);

const dayFirst = /^(?<day>\d\d?)[-/. ](?<month>\d\d?)[-/. ](?<year>[1-9]\d{3})(?:,? +(?<time>.+))?$/;
const yearFirst = /^(?<year>[1-9]\d{3})[-/.](?<month>\d\d?)[-/.](?<day>\d\d?)(?:[T ]+(?<time>.+))?$/;
const monthFirst = /^(?<month>\d\d?)[-/. ](?<day>\d\d?)[-/. ](?<year>[1-9]\d{3})(?:,? +(?<time>.+))?$/;
const timeOfDay = /^(\d\d?)(?:[:.]([0-5]\d)(?::([0-5]\d))?)? ?(am|pm)?$/i;

/**
 * The moment that a stored or typed text means, whichever pattern wrote it; nothing when there is no such moment.
 * A time alone is read only for a pattern that asks for no day. A day alone begins at midnight, or has the time of `before`.
 */
export function readMoment(value: unknown, pattern = 'dd-mm-yyyy', before?: Date): Date | undefined {
  const text = String(value ?? '').trim();
  const yearLast = /^mm.dd/i.test(pattern) ? monthFirst : dayFirst;
  const found = (yearLast.exec(text) ?? yearFirst.exec(text))?.groups;
  // Any day serves for a time, except one on which the clocks change.
  if (!found) return hasDay(pattern) ? undefined : atTime(new Date(2001, 0, 15), text);
  const date = new Date(Number(found.year), Number(found.month) - 1, Number(found.day));
  const exists = date.getDate() === Number(found.day) && date.getMonth() + 1 === Number(found.month);
  return exists ? atTime(date, found.time ?? (before ? writeInPattern(before, 'HH:mm:ss') : '0')) : undefined;
}

function atTime(date: Date, time: string) {
  const [, given, minutes = 0, seconds = 0, half] = timeOfDay.exec(time) ?? [];
  const hours = Number(given);
  const exists = half ? hours >= 1 && hours <= 12 : hours <= 23;
  if (!exists) return undefined;
  const afternoon = half?.toLowerCase() === 'pm' ? 12 : 0;
  date.setHours(half ? (hours % 12) + afternoon : hours, Number(minutes), Number(seconds));
  return date;
}
