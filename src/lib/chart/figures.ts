export const chartKinds = ['bar', 'line', 'radar', 'pie', 'doughnut', 'polar'] as const;
export type ChartKind = (typeof chartKinds)[number];

interface Series {
  label?: string;
  /** One for each of the chart's labels; null leaves a gap. */
  values: readonly (number | null)[];
  /** A colour of CSS; unless given, the next of `--series-1` to `--series-7`. */
  colour?: string;
  outline?: string;
}

/** All that a chart shows. A round one has a segment for each label, from its first series. */
export interface Figures {
  kind: ChartKind;
  labels: readonly string[];
  series: readonly Series[];
  /** Of a round chart's segments. */
  colours?: readonly (string | undefined)[];
  /** Stands above the chart, with the legend beside it. Without one the legend stands below. */
  title?: string;
  axisTitles?: { x?: string; y?: string };
  /** Writes a number with its unit: `value => `${value}%``. */
  unit?(value: number): string;
  /** Both on unless said otherwise. */
  hasGrid?: boolean;
  beginsAtZero?: boolean;
}

export const isRound = (kind: ChartKind) => kind === 'pie' || kind === 'doughnut' || kind === 'polar';

export const drawnSeries = ({ kind, series }: Figures) => (isRound(kind) ? series.slice(0, 1) : series);

/** What each colour stands for: the series, or in a round chart the segments. */
export function legendOf({ kind, labels, series, colours }: Figures) {
  const entries: Omit<Series, 'values'>[] = isRound(kind) ? labels.map((label, at) => ({ label, colour: colours?.[at] })) : [...series];
  const fillOf = (at: number) => entries[at]!.colour || `var(--series-${(at % 7) + 1})`;
  return entries.map(({ label = '', outline }, at) => {
    // The last of eight segments stands beside the first, and its turn has brought it the same colour.
    const isLikeFirst = isRound(kind) && at > 1 && at === entries.length - 1 && fillOf(at) === fillOf(0);
    const fill = isLikeFirst ? 'var(--series-3)' : fillOf(at);
    return { label, fill, outline: outline || fill };
  });
}

/** A value as people read it, to two decimals. */
export function valueText(value: number | null | undefined, { unit = String }: Figures) {
  return value === null || value === undefined ? '' : unit(Math.round(value * 100) / 100);
}

/** Only whole numbers are written on an axis: there is no half a resident. */
export const tickText = (value: number, figures: Figures) => (Number.isInteger(value) ? valueText(value, figures) : '');
