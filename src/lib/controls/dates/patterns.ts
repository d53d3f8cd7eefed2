type Letters = Record<string, (date: Date) => string>;

const two = (number: number) => String(number).padStart(2, '0');
const day = (date: Date) => two(date.getDate());
const month = (date: Date) => two(date.getMonth() + 1);
const year = (date: Date) => String(date.getFullYear());
const hour = (date: Date) => two(date.getHours());
const minute = (date: Date) => two(date.getMinutes());
const second = (date: Date) => two(date.getSeconds());

/** Screens give their patterns in two languages: "dd-mm-yyyy hh:ii" says the same as "DD-MM-YYYY HH:mm". */
const smallLetters: Letters = { yyyy: year, dd: day, mm: month, hh: hour, ii: minute, ss: second };
const mixedLetters: Letters = {
  YYYY: year,
  DD: day,
  MM: month,
  HH: hour,
  mm: minute,
  ss: second,
  hh: date => two(date.getHours() % 12 || 12),
  h: date => String(date.getHours() % 12 || 12),
  a: date => (date.getHours() < 12 ? 'am' : 'pm'),
  A: date => (date.getHours() < 12 ? 'AM' : 'PM'),
};

export function writeInPattern(date: Date, pattern: string) {
  const letters = /yyyy|dd|ii/.test(pattern) ? smallLetters : mixedLetters;
  return pattern.replace(new RegExp(Object.keys(letters).join('|'), 'g'), found => letters[found]!(date));
}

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
