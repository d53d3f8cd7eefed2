/*
 * Checks that a date's own cell is among the cells of its page, and that moving to another cell
 * keeps the rest of the date. The rows cover clock changes and months too short for the day.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { calendarViews, cellsOf, type ViewName } from './calendar-views';
import { writeInPattern } from './patterns';

afterEach(() => vi.unstubAllEnvs());

test.each<[string, string, ViewName, number, string]>([
  ['Australia/Sydney', '2026-10-04 10:20', 'month', 5, '2026-10-05 10:20'],
  ['Australia/Sydney', '2026-10-05 10:20', 'month', 4, '2026-10-04 10:20'],
  ['Australia/Sydney', '2026-10-12 10:20', 'year', 11, '2026-11-12 10:20'],
  ['Australia/Sydney', '2027-04-04 10:20', 'day', 10, '2027-04-04 08:20'],
  ['Australia/Lord_Howe', '2026-10-04 10:20', 'day', 18, '2026-10-04 17:20'],
  ['America/Santiago', '2026-09-08 10:20', 'month', 9, '2026-09-09 10:20'],
  ['UTC', '2027-01-31 10:20', 'year', 2, '2027-02-28 10:20'],
  ['UTC', '2028-02-29 10:20', 'decade', 10, '2029-02-28 10:20'],
])('in %s on %s, the view by %s leads from cell to cell without changing more than that', (zone, from, name, number, wanted) => {
  // The zone is set before `new Date(from)`, which reads the text as local time.
  vi.stubEnv('TZ', zone);
  const [view, date] = [calendarViews[name], new Date(from)];
  const cells = cellsOf(view, date);
  expect(cells.map(Number)).toContain(+view.cellOf(date));
  // `number` counts from one. When Sydney's clocks go back, two o'clock comes twice, so the tenth
  // hour starts at 08:00.
  expect(writeInPattern(view.carriedTo(cells[number - 1]!, date), 'YYYY-MM-DD HH:mm')).toBe(wanted);
});
