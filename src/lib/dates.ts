import { momentOf } from './entity';
import { padLeft } from './text';

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const months = 'January February March April May June July August September October November December'.split(' ');

const two = (number: number) => padLeft(number, 2);
const weekday = (date: Date) => weekdays[date.getDay()]!;
const month = (date: Date) => months[date.getMonth()]!;
const half = (date: Date) => (date.getHours() < 12 ? 'am' : 'pm');

type Letters = { readonly [letters: string]: (date: Date) => string | number };

/** What the letters of a pattern stand for. Of those that begin alike the longest comes first. */
export const letters = {
  YYYY: date => date.getFullYear(),
  YY: date => two(date.getFullYear() % 100),
  MMMM: month,
  MMM: date => month(date).slice(0, 3),
  MM: date => two(date.getMonth() + 1),
  M: date => date.getMonth() + 1,
  dddd: weekday,
  ddd: date => weekday(date).slice(0, 3),
  DD: date => two(date.getDate()),
  Do: date => date.getDate() + fGetSuffix(date.getDate()),
  D: date => date.getDate(),
  HH: date => two(date.getHours()),
  hh: date => two(date.getHours() % 12 || 12),
  h: date => date.getHours() % 12 || 12,
  mm: date => two(date.getMinutes()),
  ss: date => two(date.getSeconds()),
  a: half,
  A: date => half(date).toUpperCase(),
} satisfies Letters;

export const write = (date: Date, pattern: string, known: Letters = letters) =>
  pattern.replace(new RegExp(Object.keys(known).join('|'), 'g'), found => String(known[found]!(date)));

/** A date as people read it, from a `Date` or either stored form. What is no date gives an empty text. */
export function formatDate(value: unknown, pattern = 'DD-MM-YYYY') {
  const moment = value instanceof Date ? value : momentOf(value);
  return moment ? write(moment, pattern) : '';
}

/** The ending of an ordinal number: 1st, 12th, 23rd. */
export function fGetSuffix(number: number) {
  const isTeen = Math.floor((number % 100) / 10) === 1;
  return isTeen ? 'th' : (['th', 'st', 'nd', 'rd'][number % 10] ?? 'th');
}
