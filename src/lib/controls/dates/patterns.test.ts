/*
 * Checks that `readMoment` understands texts in many notations and refuses those that name no
 * moment, and that `writeInPattern` gives the expected text back. Both are plain functions, so no
 * browser is needed.
 */
import { expect, test } from 'vitest';
import { readMoment, writeInPattern } from './patterns';

test.each([
  ['05-03-2021', 'dd-mm-yyyy', '05-03-2021'],
  ['5/3/2021', 'yyyy-mm-dd', '2021-03-05'],
  ['2021-03-05 14:30:09', 'dd-mm-yyyy hh:ii:ss', '05-03-2021 14:30:09'],
  ['05-03-2021 14:30:09', 'DD-MM-YYYY HH:mm', '05-03-2021 14:30'],
  ['2021-03-05T09:05', 'hh:ii', '09:05'],
  ['29.2.2024 2pm', 'DD-MM-YYYY HH:mm', '29-02-2024 14:00'],
  ['03/05/2021', 'mm/dd/yyyy', '03/05/2021'],
  ['9:05 pm', 'HH:mm', '21:05'],
  ['12:10 am', 'HH:mm', '00:10'],
  ['12:00:00', 'h:mm a', '12:00 pm'],
])('"%s" in the pattern %s is "%s"', (text, pattern, written) => {
  expect(writeInPattern(readMoment(text, pattern)!, pattern)).toBe(written);
});

test('a day that is typed without a time keeps the time that was there', () => {
  const before = new Date(2021, 2, 5, 18, 30);
  expect(readMoment('6/3/2021', 'dd-mm-yyyy hh:ii', before)).toEqual(new Date(2021, 2, 6, 18, 30));
  expect(readMoment('6/3/2021 9:00', 'dd-mm-yyyy hh:ii', before)).toEqual(new Date(2021, 2, 6, 9));
});

// Each text breaks one rule: a day must exist, a year has four digits, hours end at 23, or at 12
// with "pm". The last is a time alone, which the default pattern refuses.
test.each([
  '',
  null,
  'soon',
  '31-02-2021',
  '29-02-2023',
  '05-13-2021',
  '5-3-21',
  '0000-00-00',
  '05-03-2021 24:00',
  '05-03-2021 13:00 pm',
  '14:30',
])('"%s" is no date', text => {
  expect(readMoment(text)).toBeUndefined();
});
