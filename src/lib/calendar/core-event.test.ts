import { expect, test } from 'vitest';
import { momentOf } from '../entity';
import { formValuesOf, storedValuesOf, timesOf } from './core-event';

test.each([
  ['2024-03-05 10:00', '2024-03-05 11:30', false, '2024-03-05 10:00:00 2024-03-05 11:30:00'],
  ['2024-03-05 23:00', '2024-03-06 00:00', false, '2024-03-05 23:00:00 2024-03-06 00:00:00'],
  ['2024-02-28', '2024-03-01', true, '2024-02-28 00:00:00 2024-02-29 23:59:59 1'],
])('the fields of a selection from %s to %s', (start, end, allDay, fields) => {
  expect(Object.values(timesOf({ start: momentOf(start)!, end: momentOf(end)!, allDay })).join(' ')).toBe(fields);
});

test.each([
  [undefined, 1],
  ['0', '0'],
  ['2', '2'],
])('the repeat type %s opens as %s', (recurringType, shown) => {
  expect(formValuesOf({ recurringType }).recurringType).toBe(shown);
});

test('a form without the all-day box and the description leaves both as they are stored', () => {
  expect(storedValuesOf({ name: 'Drill' })).toEqual({});
  expect(storedValuesOf({ AllDay: '0', EventDescription: '' })).toEqual({ is_full_day_event: 0, description: '' });
});
