import { formatDate } from '../../dates';

/** Finest first, so that a view's number is its place here. */
export const viewNames = ['hour', 'day', 'month', 'year', 'decade'] as const;
export type ViewName = (typeof viewNames)[number];

/** One page of the calendar: the days of a month, the months of a year, and so on. */
export interface CalendarView {
  columns: number;
  /** The start of the cell that holds a moment. */
  cellOf(date: Date): Date;
  /** The start of the page that holds it. */
  pageOf(date: Date): Date;
  addCells(date: Date, count: number): Date;
  addPages(date: Date, count: number): Date;
  /** The same moment in another cell: another day keeps the time on the clock, another month also the day. */
  carriedTo(cell: Date, date: Date): Date;
  title(date: Date): string;
  text(date: Date): string;
  /** What a cell is called where its page is not seen. */
  name(date: Date): string;
}

const minuteStep = 5;

const yearName = (date: Date) => String(date.getFullYear());
const monthName = (date: Date) => formatDate(date, 'MMMM YYYY');
const dayName = (date: Date) => formatDate(date, 'D MMMM YYYY');
const timeName = (date: Date) => formatDate(date, 'HH:mm');

const startOfDecade = (date: Date) => new Date(date.getFullYear() - (date.getFullYear() % 10), 0);
const startOfYear = (date: Date) => new Date(date.getFullYear(), 0);
const startOfMonth = (date: Date) => new Date(date.getFullYear(), date.getMonth());
const startOfDay = (date: Date) => new Date(new Date(date).setHours(0, 0, 0, 0));
const startOfHour = (date: Date) => addMinutes(date, -date.getMinutes() - date.getSeconds() / 60 - date.getMilliseconds() / 60_000);
const startOfStep = (date: Date) => addMinutes(startOfHour(date), date.getMinutes() - (date.getMinutes() % minuteStep));

const addMinutes = (date: Date, count: number) => new Date(Math.round(+date + count * 60_000));
const addHours = (date: Date, count: number) => addMinutes(date, count * 60);
const addDays = (date: Date, count: number) => new Date(new Date(date).setDate(date.getDate() + count));
const addYears = (date: Date, count: number) => addMonths(date, count * 12);

/** A month after the 31st of January is the end of February, not March. */
function addMonths(date: Date, count: number) {
  const lastDay = new Date(date.getFullYear(), date.getMonth() + count + 1, 0).getDate();
  return new Date(new Date(date).setMonth(date.getMonth() + count, Math.min(date.getDate(), lastDay)));
}

export const calendarViews: Record<ViewName, CalendarView> = {
  hour: {
    columns: 4,
    cellOf: startOfStep,
    pageOf: startOfHour,
    addCells: (date, count) => addMinutes(date, count * minuteStep),
    addPages: addHours,
    carriedTo: cell => cell,
    title: dayName,
    text: timeName,
    name: timeName,
  },
  day: {
    columns: 4,
    cellOf: startOfHour,
    pageOf: startOfDay,
    addCells: addHours,
    addPages: addDays,
    carriedTo: (cell, date) => addMinutes(cell, date.getMinutes()),
    title: dayName,
    text: timeName,
    name: timeName,
  },
  month: {
    columns: 7,
    cellOf: startOfDay,
    pageOf: startOfMonth,
    addCells: addDays,
    addPages: addMonths,
    carriedTo: (cell, date) => new Date(new Date(cell).setHours(date.getHours(), date.getMinutes())),
    title: monthName,
    text: date => String(date.getDate()),
    name: dayName,
  },
  year: {
    columns: 4,
    cellOf: startOfMonth,
    pageOf: startOfYear,
    addCells: addMonths,
    addPages: addYears,
    carriedTo: (cell, date) => addMonths(date, cell.getMonth() - date.getMonth()),
    title: yearName,
    text: date => formatDate(date, 'MMM'),
    name: monthName,
  },
  decade: {
    columns: 5,
    cellOf: startOfYear,
    pageOf: startOfDecade,
    addCells: addYears,
    addPages: (date, count) => addYears(date, count * 10),
    carriedTo: (cell, date) => addYears(date, cell.getFullYear() - date.getFullYear()),
    title: date => `${yearName(startOfDecade(date))} – ${startOfDecade(date).getFullYear() + 9}`,
    text: yearName,
    name: yearName,
  },
};

export function cellsOf(view: CalendarView, date: Date) {
  const first = view.pageOf(date);
  const end = view.pageOf(view.addPages(first, 1));
  const cells: Date[] = [];
  // Where the clocks change at midnight, the day before would have all days after it begin at one.
  for (let cell = first; cell < end; cell = view.cellOf(view.addCells(cell, 1))) cells.push(cell);
  return cells;
}

/** The first and the last day that may be chosen, both included. */
export interface Limits {
  first?: Date;
  last?: Date;
}

/** Whether any of the time from `from` up to `until` lies within the limits. */
export const isWithin = ({ first, last }: Limits, from: Date, until: Date) =>
  (!first || until > startOfDay(first)) && (!last || from < addDays(startOfDay(last), 1));
