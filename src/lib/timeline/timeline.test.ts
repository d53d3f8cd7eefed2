/*
 * Checks the arithmetic behind the timeline without drawing it: items and their order, moved
 * dates, zoom limits and lanes. The second test picks items by their index in the sorted list, so
 * it depends on the order that the first one expects.
 */
import { expect, it } from 'vitest';
import '../../entities';
import { listOf } from '../data';
import { itemsOf, movedDate } from './items';
import { lanesOf, zoomed } from './scale';

const at = (time: string) => +new Date(`2040-03-05T${time}`);
const hour = 3_600_000;

/**
 * Reminder 8 has no schedules and entry 3 no date, so neither yields an item.
 */
const entries = listOf('Core.Timeline', [
  {
    id: 1,
    name: 'Fire drill',
    date: '2040-03-05 10:00:00',
    foreign_entity: 'Core.CoreEvent',
    _reminders: [{ id: 7, message: 'Tell them', _reminder_schedules: [{ id: 70, type: 'Relative', date: '3600' }] }, { id: 8 }],
  },
  { id: 2, name: 'Lift serviced', date: '2040-03-05 07:00:00' },
  { id: 3, name: 'Some day' },
]);
/**
 * Schedule 91 has no entry to count from: its start is NaN, and it is dropped.
 */
const schedules = [
  { id: 90, type: 'Fixed', date: at('08:00') / 1000 },
  { id: 91, type: 'Relative', date: 60 },
];
const reminders = listOf('Core.Reminder').set([{ id: 9, _reminder_schedules: schedules }], { fromServer: true });
const items = itemsOf(entries, reminders, at('09:00'));

it('entries and sendings stand at their times, the latest first; only sendings to come can be changed', () => {
  expect(items.map(({ id, start, className, editable }) => [id, start, className, editable])).toEqual([
    ['1|7|70', at('11:00'), '', true],
    ['1', at('10:00'), 'Core_CoreEvent future', false],
    ['rem|9|90', at('08:00'), '', false],
    ['2', at('07:00'), '', false],
  ]);
});

it('a relative sending is moved by the difference, a fixed one to the time', () => {
  // From 11:00 to 12:00 adds 3600 seconds to the 3600 already there.
  expect([movedDate(items[0]!, at('12:00')), movedDate(items[2]!, at('12:00'))]).toEqual([7200, at('12:00') / 1000]);
});

it('zooming ends at a quarter of an hour and at a year', () => {
  expect([0.001, 1e6].map(factor => zoomed({ from: 0, length: hour }, factor).length)).toEqual([900_000, 31_536_000_000]);
});

it('items that would cover one another get lanes of their own', () => {
  // The box at 100 returns to lane 0, whose first box ends exactly there.
  expect(lanesOf([0, 50, 90, 100, 400], 100)).toEqual([0, 1, 2, 0, 0]);
});
