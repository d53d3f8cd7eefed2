/*
 * Turns the statistics of properties into figures for a bar chart. Two tables describe the
 * displays, and their keys are also the options a user picks from. The chosen entry supplies the
 * titles and the calculation, which runs once for each series and house. Labels and values are
 * both mapped from the same list of houses, so their positions match. Missing statistics and
 * shares of nothing come out as 0, never as a gap.
 */
import type { Figures } from '../../../../lib/chart';
import type { PropertyStats, StatsRange } from '../../../values';
import { dollars } from '../../../events/card/wording';

/** What the charts need to know of a property. One that was added after the statistics were fetched has none. */
export interface House {
  name: string;
  /**
   * The whole for the percentages over beds; at 0 those bars are 0.
   */
  beds: number;
  stats: PropertyStats | null;
}

interface Display {
  title: string;
  axis: string;
  /**
   * Writes a value with its unit, such as 40 as "40%". Displays of plain counts leave it out.
   */
  unit?(value: number): string;
}

interface EventSeries {
  label: string;
  /**
   * The opacity of the one red that all event series share, from 0 to 1; it is what tells the bars
   * of a display apart.
   */
  strength: number;
  value(stats: PropertyStats, range: StatsRange, beds: number): number;
}

const percent = (value: number) => `${value}%`;
/** A share in percent. Without a whole to compare with it is 0: one huge bar would flatten the others. */
const percentOf = (part: number, whole: number) => (whole > 0 ? (part * 100) / whole : 0);

/**
 * Applies one measure to the free and to the paid events, so the two series of a display cannot
 * drift apart in how they count.
 */
const freeAndPaid = (value: (events: PropertyStats['free'], range: StatsRange, beds: number) => number): EventSeries[] => [
  { label: 'Free Events', strength: 0.3, value: ({ free }, range, beds) => value(free, range, beds) },
  { label: 'Paid Events', strength: 1, value: ({ paid }, range, beds) => value(paid, range, beds) },
];

/**
 * `satisfies` checks the entries but keeps their exact keys, from which the type of the choice is
 * derived. Renaming a key therefore also changes the option on the page.
 */
export const eventDisplays = {
  event: {
    title: 'Assigned Events',
    axis: 'Total Assigned Events',
    series: freeAndPaid((events, range) => events.event_count[range]),
  },
  attendance: {
    title: 'Total Count of Residents Attending Events',
    axis: 'Total Event Attendees',
    series: freeAndPaid((events, range) => events.attendance_count[range]),
  },
  'event engagement': {
    title: 'Event Engagement',
    axis: 'Percentage of residents attending events',
    unit: percent,
    series: freeAndPaid((events, range, beds) => percentOf(events.attendance_count[range], beds)),
  },
  revenue: {
    title: 'Income from residents attending events',
    axis: 'Total Income',
    unit: dollars,
    series: [{ label: 'Event Income', strength: 1, value: ({ revenue }, range) => revenue[range] }],
  },
  post: {
    title: 'Top Posting',
    axis: 'Post count',
    series: [
      { label: 'Ad', strength: 0.3, value: ({ posts }, range) => posts.ad[range] },
      { label: 'Notice', strength: 0.7, value: ({ posts }, range) => posts.notice[range] },
      { label: 'Alert', strength: 1, value: ({ posts }, range) => posts.alert[range] },
    ],
  },
} satisfies { [name: string]: Display & { series: EventSeries[] } };

type Counts = PropertyStats['resident_counts'];

/**
 * Each `value` is called once for every count of a house, and gets all its counts and its beds for
 * comparison.
 */
export const residentDisplays = {
  count: { title: 'Resident Counts', axis: 'Residents', value: count => count },
  'percentage over bed counts': {
    title: 'Resident Percentage To Beds',
    axis: 'Residents / Beds %',
    unit: percent,
    // 20 residents in 50 beds give 40.
    value: (count, _, beds) => percentOf(count, beds),
  },
  'percentage over total residents': {
    title: 'Resident Percentage To Total Residents',
    axis: 'Residents / Total Residents %',
    unit: percent,
    // The Total series is compared with itself here, so it is 100 wherever there are residents.
    value: (count, { total }) => percentOf(count, total),
  },
  'percentage over incontract residents': {
    title: 'Resident Percentage To Total Incontract Residents',
    axis: 'Residents / InContracts %',
    unit: percent,
    // Can pass 100: with 20 residents in total and 16 in contract, Total is 125.
    value: (count, { contract_active }) => percentOf(count, contract_active),
  },
} satisfies { [name: string]: Display & { value(count: number, all: Counts, beds: number): number } };

/**
 * Total has to stay first, since `totalInScope` reads the first series and not a label. `count`
 * names the number to read; the other fields go to the chart as they are.
 */
const residentSeries: { label: string; count: keyof Counts; colour: string; outline?: string }[] = [
  { label: 'Total', count: 'total', colour: '#f3a2af' },
  { label: 'In Contract', count: 'contract_active', colour: '#ea5d72' },
  { label: 'Active', count: 'active', colour: '#e11736' },
  { label: 'Under 18', count: 'under_18', colour: '#870e20' },
  { label: 'Inactive', count: 'contract_active_but_inactive', colour: '#430710' },
  { label: 'Out of Contract', count: 'contract_ended', colour: '#ffffff', outline: '#e11736' },
];

/**
 * Each series gets one value for each house, in the order of the houses. A house without
 * statistics, or with a value that is not a number, counts as 0 and keeps its place.
 */
export function getPropertyStats(houses: readonly House[], name: keyof typeof eventDisplays, range: StatsRange): Figures {
  const display = eventDisplays[name];
  const series = display.series.map(({ label, strength, value }: EventSeries) => ({
    label,
    colour: `rgba(227, 24, 55, ${strength})`,
    values: valuesOf(houses, (stats, beds) => value(stats, range, beds)),
  }));
  return { ...barsOf(houses, display), series };
}

export function getResidentStats(houses: readonly House[], name: keyof typeof residentDisplays): Figures {
  const display = residentDisplays[name];
  // Takes `count` out, so that only the label and the colours are passed on beside the values.
  const series = residentSeries.map(({ count, ...look }) => ({
    ...look,
    values: valuesOf(houses, ({ resident_counts: all }, beds) => display.value(all[count], all, beds)),
  }));
  return { ...barsOf(houses, display), series };
}

/** The sum of the first bars of the residents' chart. Several values are added without their fractions. */
export function totalInScope({ series: [totals] }: Figures) {
  const values = totals!.values.map(Number);
  // A single value keeps two decimals, so 33.333 becomes 33.33. With several, 40.5 and 10.7 give
  // 40 + 10 = 50. No houses give 0.
  return values.length === 1 ? Math.round(values[0]! * 100) / 100 : values.reduce((sum, value) => sum + Math.trunc(value), 0);
}

/** One number for each property. A server may send them as texts. */
const valuesOf = (houses: readonly House[], value: (stats: PropertyStats, beds: number) => number) =>
  houses.map(({ stats, beds }) => (stats && Number(value(stats, beds))) || 0);

/**
 * The part that both charts have in common. `as const` keeps `kind` as the literal 'bar' instead
 * of any string.
 */
function barsOf(houses: readonly House[], { title, axis, unit }: Display) {
  return {
    kind: 'bar',
    labels: houses.map(({ name }) => name),
    title,
    axisTitles: { x: 'Property', y: axis },
    unit,
    hasGrid: false,
  } as const;
}
