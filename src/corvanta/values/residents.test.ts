/*
 * Pins down that age rises on the birthday itself, and for leap-day births on 28 February of
 * common years.
 */
import { expect, test } from 'vitest';
import { ageOf } from './residents';

test.each([
  ['10-06-2005', '2025-06-09', 19],
  ['10-06-2005', '2025-06-10', 20],
  ['29-02-2004', '2025-02-28', 21],
  ['29-02-2004', '2024-02-28', 19],
  [null, '2024-02-28', undefined],
])('born on %s, on %s: %s years old', (dob, today, age) => expect(ageOf({ get: () => dob }, today)).toBe(age));
