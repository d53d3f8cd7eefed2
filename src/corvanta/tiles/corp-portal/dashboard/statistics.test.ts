/*
 * Checks the numbers behind the dashboard's charts with made-up houses, each table row naming a
 * display and the bars expected from it. The cases include houses without beds or statistics,
 * where the bars must be 0.
 */
import { expect, test } from 'vitest';
import type { Figures } from '../../../../lib/chart';
import { getPropertyStats, getResidentStats, totalInScope, type House } from './statistics';

/**
 * Only the month carries the number under test, so a display that read another range would show 0
 * or 999.
 */
const ranges = (month: number) => ({ week: 0, month, year: 999, all: 999 });

function house(beds: number, total = 20): House {
  const stats = {
    free: { event_count: ranges(3), attendance_count: ranges(10) },
    paid: { event_count: ranges(1), attendance_count: ranges(5) },
    revenue: ranges(62.5),
    posts: { ad: ranges(2), notice: ranges(4), alert: ranges(1) },
    resident_counts: { total, contract_active: 16, active: 12, under_18: 2, contract_active_but_inactive: 4, contract_ended: 1 },
  };
  return { name: 'Wattle House', beds, stats };
}

/**
 * Reduces the figures to one value for each label, that of the first house.
 */
const firstBars = ({ series }: Figures) => Object.fromEntries(series.map(({ label, values }) => [label, values[0]]));

// Engagement is attendance over beds: 10 of 50 gives 20, and 5 of 50 gives 10.
test.each([
  ['event', 50, { 'Free Events': 3, 'Paid Events': 1 }],
  ['attendance', 50, { 'Free Events': 10, 'Paid Events': 5 }],
  ['event engagement', 50, { 'Free Events': 20, 'Paid Events': 10 }],
  ['event engagement', 0, { 'Free Events': 0, 'Paid Events': 0 }],
  ['revenue', 50, { 'Event Income': 62.5 }],
  ['post', 50, { Ad: 2, Notice: 4, Alert: 1 }],
] as const)('"%s" of the last month, with %d beds', (display, beds, bars) => {
  expect(firstBars(getPropertyStats([house(beds)], display, 'month'))).toEqual(bars);
});

// The bars are compared by position, so they follow the order of the resident series, from Total
// to Out of Contract.
test.each([
  ['count', house(50), [20, 16, 12, 2, 4, 1]],
  ['percentage over bed counts', house(50), [40, 32, 24, 4, 8, 2]],
  ['percentage over bed counts', house(0), [0, 0, 0, 0, 0, 0]],
  ['percentage over total residents', house(50), [100, 80, 60, 10, 20, 5]],
  ['percentage over incontract residents', house(50), [125, 100, 75, 12.5, 25, 6.25]],
  ['count', { name: 'Just added', beds: 50, stats: null }, [0, 0, 0, 0, 0, 0]],
] as const)('residents as "%s"', (display, one, bars) => {
  expect(Object.values(firstBars(getResidentStats([one], display)))).toEqual(bars);
});

// 405 and 107 in a thousand beds are 40.5 and 10.7 percent; without their fractions they add up to
// 50.
test.each([
  [[], 0],
  [[405], 40.5],
  [[405, 107], 50],
])('the total in scope of %j residents in a thousand beds is %d', (totals, sum) => {
  const houses = totals.map(total => house(1000, total));
  expect(totalInScope(getResidentStats(houses, 'percentage over bed counts'))).toBe(sum);
});
