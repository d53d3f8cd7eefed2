import dayjs, { type ManipulateType } from 'dayjs';
import { formatDate } from '../dates';

const [minute, hour, day] = [60_000, 3_600_000, 86_400_000];
const [closest, widest] = [15 * minute, 365 * day];
/** Room for one mark of the axis, in pixels. */
const markWidth = 84;

/** The stretch of time that is in view, in milliseconds. */
export interface Span {
  from: number;
  length: number;
}

interface Step {
  count: number;
  unit: ManipulateType;
  /** The marks count from the start of this. */
  within: ManipulateType;
  pattern: string;
  /** What a moved item snaps to, and how far an arrow key moves it. */
  nudge: number;
}

const steps: readonly Step[] = [
  { count: 5, unit: 'minute', within: 'hour', pattern: 'HH:mm', nudge: minute },
  { count: 15, unit: 'minute', within: 'hour', pattern: 'HH:mm', nudge: minute },
  { count: 1, unit: 'hour', within: 'day', pattern: 'HH:mm', nudge: 5 * minute },
  { count: 6, unit: 'hour', within: 'day', pattern: 'ddd HH:mm', nudge: 15 * minute },
  { count: 1, unit: 'day', within: 'day', pattern: 'ddd D MMM', nudge: hour },
  { count: 1, unit: 'week', within: 'week', pattern: 'D MMM', nudge: hour },
  { count: 1, unit: 'month', within: 'year', pattern: 'MMM YYYY', nudge: day },
  { count: 3, unit: 'month', within: 'year', pattern: 'MMM YYYY', nudge: day },
];

/** A span that shows all these times, and leaves the share `room` free behind them. Where that is more than a year, the year around now. */
export function spanAround(times: readonly number[], room: number, now = Date.now()): Span {
  const [first, last] = [Math.min(now, ...times), Math.max(now, ...times)];
  const length = Math.max(last - first, day) / (1 - room * 1.5);
  return length > widest ? { from: now - widest / 2, length: widest } : { from: first - (length * room) / 2, length };
}

/** `around` is the share of the width that stays where it is. */
export function zoomed({ from, length }: Span, factor: number, around = 0.5): Span {
  const next = Math.min(Math.max(length * factor, closest), widest);
  return { from: from + (length - next) * around, length: next };
}

export const stepOf = ({ length }: Span, width: number) =>
  steps.find(({ count, unit }) => (dayjs(0).add(count, unit).valueOf() / length) * width >= markWidth) ?? steps.at(-1)!;

export function marksOf(span: Span, width: number) {
  const { count, unit, within, pattern } = stepOf(span, width);
  const marks = [];
  const first = dayjs(span.from).startOf(within);
  for (let mark = unit === 'week' ? first.day(1) : first; +mark < span.from + span.length; mark = mark.add(count, unit)) {
    if (+mark >= span.from) marks.push({ time: +mark, text: formatDate(mark.toDate(), pattern) });
  }
  return marks;
}

/** For boxes of one width, by their left edges: the first lane in which each finds room. */
export function lanesOf(lefts: readonly number[], width: number) {
  const ends: number[] = [];
  return lefts.map(left => {
    const free = ends.findIndex(end => end <= left);
    const lane = free < 0 ? ends.length : free;
    ends[lane] = left + width;
    return lane;
  });
}
