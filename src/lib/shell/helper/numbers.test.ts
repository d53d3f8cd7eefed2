/*
 * Holds the number helpers to worked examples, with the input that yields no number: text that
 * cannot be read, an empty list, flows without a rate.
 */
import { expect, test } from 'vitest';
import { average, toCurrency, XIRR } from './numbers';

test.each([
  [1234.5, '1,234.50'],
  [0, '0.00'],
  ['-7', '-7.00'],
  [null, '$0.00'],
  ['a lot', '$0.00'],
])('%s as currency is %s', (value, text) => {
  expect(toCurrency(value)).toBe(text);
});

test('the average is taken of plain values or of an attribute, and not of nothing', () => {
  expect(average([1, '2', 6])).toBe(3);
  expect(average([new Map([['score', '2.5']]), new Map([['score', '3.5']])], 'score')).toBe(3);
  // An object that cannot be iterated and a bare number both become an empty list, as null does,
  // so there are no values to divide by.
  for (const nothing of [[], {}, 5, null]) expect(average(nothing as [])).toBe(false);
});

test('the rate of return is found where there is one', () => {
  // The dates lie 365 days apart, exactly one year, and 1100 / 1.1 = 1000.
  expect(XIRR([-1000, 1100], ['2021-01-01', '2022-01-01'], 0.3)).toBeCloseTo(0.1, 10);
  const dates = ['2008-01-01', '2008-03-01', '2008-10-30', '2009-02-15', '2009-04-01'];
  expect(XIRR([-10_000, 2750, 4250, 3250, 2750], dates)).toBeCloseTo(0.373362535, 7);
  expect(XIRR([1000, 1100], ['2021-01-01', '2022-01-01'])).toBe('#NUM!');
  expect(XIRR([-1000, 1100], ['2021-01-01', '2021-01-01'])).toBe('#NUM!');
});
