import { momentOf, onDayClock, yearFirst } from './dates';
import type { Field, Kind } from './fields';
import { castId } from './ids';

/** Only "not set" is empty: 0, "0" and false are values. */
export const isEmpty = (value: unknown) =>
  value === null || value === undefined || (typeof value === 'string' && !value.trim()) || (Array.isArray(value) && !value.length);

/** A flag is on for 1, "1" and true. */
export const isOn = (value: unknown) => value === 1 || value === '1' || value === true;

export const isSame = (a: unknown, b: unknown) =>
  a === b || (!!a && !!b && typeof a === 'object' && typeof b === 'object' && JSON.stringify(a) === JSON.stringify(b));

export function choiceOf({ choices }: Field, value: unknown) {
  const text = String(value);
  return choices?.find(choice => String(choice.value) === text);
}

/** The object or list that a text of JSON stands for. Any other text is a value by itself, as is one that only begins like JSON. */
export function structureIn(value: unknown) {
  if (typeof value !== 'string' || !/^\s*[[{]/.test(value)) return value;
  try {
    return JSON.parse(value) as unknown;
  } catch {
    return value;
  }
}

/** What cannot be read stays as it is, for the rules to refuse it: turned into "not set" it would be lost unnoticed. */
const readers: { [K in Kind]?: (value: NonNullable<unknown>, field: Field) => unknown } = {
  one: castId,
  many: ids => (Array.isArray(ids) ? ids.map(castId) : ids),
  flag: value => (isOn(value) ? 1 : 0),
  number(value, { inSeconds }) {
    const moment = inSeconds && momentOf(value);
    if (moment) return Number(moment) / 1000;
    return typeof value === 'string' && value.trim() && Number.isFinite(Number(value)) ? Number(value) : value;
  },
  choice: (value, field) => choiceOf(field, value)?.value ?? value,
  date: value => yearFirst(String(value)).replace(/^(\d{4}-\d\d-\d\d) .*/, '$1'),
  datetime: value => yearFirst(String(value)),
  time: value => onDayClock(String(value)),
  json: (value, { control }) => (control === 'TextField' ? value : structureIn(value)), // "[1]" on a line that people type is their text.
};

/** How an operator's server may write that there is no date. */
const noDate = /^(0000-00-00|00-00-0000)/;
const isNoDate = ({ kind }: Field, value: unknown) => kind.startsWith('date') && noDate.test(String(value));

/** What a stored or sent value means. Reading twice does no harm. */
export function read(field: Field, value: unknown) {
  const reader = readers[field.kind];
  if (!reader || value === null || value === undefined) return value;
  return value === '' || value === field.unset || isNoDate(field, value) ? null : reader(value, field);
}
