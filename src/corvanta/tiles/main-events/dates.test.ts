/*
 * Checks that dates derived from a start keep the same time of day across clock changes, and that
 * the length can be read back from them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { datesFrom, lengthOf } from './dates';

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['an ordinary day', '2027-03-05 18:00:00', 150, '2027-03-05 20:30:00', '2027-03-04 18:00:00', '2027-02-26 18:00:00'],
  ['the day when the clocks go back', '2027-04-04 18:00:00', 60, '2027-04-04 19:00:00', '2027-04-03 18:00:00', '2027-03-28 18:00:00'],
  ['the hour that comes twice', '2027-04-04 02:30:00', 60, '2027-04-04 03:30:00', '2027-04-03 02:30:00', '2027-03-28 02:30:00'],
  ['the day when they go forward', '2027-10-03 09:00:00', 60, '2027-10-03 10:00:00', '2027-10-02 09:00:00', '2027-09-26 09:00:00'],
])('the dates that follow from a start on %s keep to the clock on the wall', (_, start, minutes, end, rsvp_deadline, publish_date) => {
  // The cases use the days on which Sydney changes its clocks; in another zone they would be
  // ordinary days.
  vi.stubEnv('TZ', 'Australia/Sydney');
  expect(datesFrom(start, minutes)).toEqual({ start, end, rsvp_deadline, publish_date });
  expect(lengthOf(start, end)).toBe(minutes);
});
