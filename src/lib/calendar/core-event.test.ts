/*
 * Checks, without a page, how calendar spans and stored events become form values and back, and
 * what a chosen repeat type does to an event's pattern.
 */
import { expect, test } from 'vitest';
import '../../entities';
import { recordOf, type AnyRecord } from '../data';
import { momentOf, type Row } from '../entity';
import { formValuesOf, repeatAsChosen, storedValuesOf, timesOf } from './core-event';

// Timed spans keep their end, even at midnight. Whole days give it up by a second: the end
// 2024-03-01 becomes 2024-02-29 23:59:59, the leap day, and the trailing 1 is `is_full_day_event`.
test.each([
  ['2024-03-05 10:00', '2024-03-05 11:30', false, '2024-03-05 10:00:00 2024-03-05 11:30:00'],
  ['2024-03-05 23:00', '2024-03-06 00:00', false, '2024-03-05 23:00:00 2024-03-06 00:00:00'],
  ['2024-02-28', '2024-03-01', true, '2024-02-28 00:00:00 2024-02-29 23:59:59 1'],
])('the fields of a selection from %s to %s', (start, end, allDay, fields) => {
  expect(Object.values(timesOf({ start: momentOf(start)!, end: momentOf(end)!, allDay })).join(' ')).toBe(fields);
});

// Without a stored type or pattern the form opens on 1, Weekly.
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

test.each<[string, Row, unknown, Row | undefined]>([
  ['makes a pattern', {}, 1, { recurring_type: 'monthly' }],
  [
    'changes a pattern that came along',
    { _recurring_pattern_id: { id: 4, recurring_type: 'daily' } },
    '0',
    { recurring_type: 'monthly', id: 4 },
  ],
  ['leaves a pattern alone that the form could not show', { recurring_pattern_id: 4 }, 1, undefined],
])('the chosen repeat type %s', (_, stored, shown, pattern) => {
  const event = recordOf('Core.Event').set({ id: 1, is_recurring: 1, ...stored }, { fromServer: true });
  expect(formValuesOf(event.attributes).recurringType).toBe(shown);
  // '2' is Monthly. In the last case only the pattern's id is known, so the event must be left
  // without a related pattern, hence `undefined`.
  repeatAsChosen((event as AnyRecord).set({ recurringType: '2' }));
  expect(event.related('recurring_pattern_id')?.attributes).toEqual(pattern);
});
