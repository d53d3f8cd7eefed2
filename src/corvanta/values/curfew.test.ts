/*
 * Checks which curfew counts at a given moment, and whether a sign-in still holds for today. The
 * rows stand on both sides of midnight and exactly on the start and the end, which shows that the
 * start belongs to the curfew and the end does not. Others fall in nights when the clocks change.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { curfewOf, isSignedInToday } from './curfew';

afterEach(() => vi.unstubAllEnvs());

/**
 * Answers for just the two keys that curfewOf reads, so no real record is needed.
 */
const property = (curfew_start: string | null, curfew_end: string | null) => ({
  get: (key: 'curfew_start' | 'curfew_end') => ({ curfew_start, curfew_end })[key],
});

test.each([
  ['before it starts', '22:00', '06:00', '2027-03-01T21:59+11:00', false, 8],
  ['at its start', '22:00', '06:00', '2027-03-01T22:00+11:00', true, 8],
  ['after midnight', '22:00:00', '06:00:00', '2027-03-01T00:30+11:00', true, 8],
  ['at its end', '22:00', '06:00', '2027-03-01T06:00+11:00', false, 8],
  ['that starts after midnight, the evening before', '01:00', '05:00', '2027-02-28T23:00+11:00', false, 4],
  ['without an end', '22:00', null, '2027-03-01T23:59+11:00', true, 2],
  ['when the clocks go back', '22:00', '06:00', '2027-04-04T05:30+10:00', true, 9],
  ['when the clocks go forward', '22:00', '06:00', '2027-10-03T05:59+11:00', true, 7],
  ['that has ended in the hour that comes twice', '22:00', '02:30', '2027-04-04T02:15+10:00', false, 4.5],
  ['that starts in the hour that is left out', '02:30', '06:00', '2027-10-03T03:30+11:00', true, 2.5],
])('a curfew %s', (_, start, end, now, isInForce, hours) => {
  // Curfews are built from local calendar dates, so the zone must be set before curfewOf runs, and
  // must match the offsets in the rows.
  vi.stubEnv('TZ', 'Australia/Sydney');
  const curfew = curfewOf(property(start, end), new Date(now))!;
  // Subtracting instants gives the hours that really pass: 22:00 to 06:00 is 9 when the clocks go
  // back and 7 when they go forward.
  expect([curfew.isInForce, (+curfew.end - +curfew.start) / 3_600_000]).toEqual([isInForce, hours]);
});

test('an end alone is no curfew', () => expect(curfewOf(property(null, '06:00'))).toBeUndefined());

test.each([
  ['in the evening', '22:00', '06:00', '05-03-2027 21:30:00', '2027-03-05 23:10', true],
  ['after midnight, and is home', '22:00', '06:00', '06-03-2027 00:30:00', '2027-03-06 00:40', true],
  ['after midnight, and is expected again', '22:00', '06:00', '06-03-2027 00:30:00', '2027-03-06 21:50', false],
  ['after the curfew', '22:00', '06:00', '06-03-2027 07:15:00', '2027-03-06 21:50', true],
  ['during a curfew that ends before midnight', '18:00', '23:00', '05-03-2027 18:30:00', '2027-03-05 23:10', true],
  ['after midnight where there is no curfew', null, null, '06-03-2027 00:30:00', '2027-03-06 21:50', true],
])('whoever signs in %s', (_, start, end, last_checkin, now, isIn) => {
  expect(isSignedInToday({ get: () => last_checkin }, property(start, end), new Date(now))).toBe(isIn);
});
