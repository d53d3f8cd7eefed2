/*
 * Checks the age a minute before a birthday, on it, and on 28 February for somebody born on the
 * 29th.
 */
import { expect, test } from 'vitest';
import { momentOf } from '../../../lib/entity';
import { ageOn } from './age';

test.each([
  ['10-06-2005', '09-06-2025 23:59', 19],
  ['10-06-2005', '10-06-2025', 20],
  ['29-02-2004', '28-02-2025', 21],
  ['29-02-2004', '28-02-2024', 19],
])('born on %s, on %s: %i years old', (born, today, age) => expect(ageOn(momentOf(today)!, momentOf(born)!)).toBe(age));
