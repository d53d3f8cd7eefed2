import { yearFirst } from '../../../lib/entity';

const [minute, day] = [60_000, 24 * 60];

// Counted in UTC, which has no clock changes: "a day before 18:00" is 18:00, also on the weekend when the clocks go back.
const onTheWall = (time: string) => Date.parse(`${yearFirst(time).replace(' ', 'T')}Z`);

export const minutesAfter = (time: string, minutes: number) =>
  new Date(onTheWall(time) + minutes * minute).toISOString().slice(0, 19).replace('T', ' ');

/** An hour for an event whose times make no sense. */
export function lengthOf(start: string | null, end: string | null) {
  const minutes = (onTheWall(end ?? '') - onTheWall(start ?? '')) / minute;
  return minutes > 0 ? minutes : 60;
}

/** The dates that follow whenever an event gets a new start. */
export const datesBefore = (start: string) => ({ rsvp_deadline: minutesAfter(start, -day), publish_date: minutesAfter(start, -7 * day) });

export const datesFrom = (start: string, minutes: number) => ({ start, end: minutesAfter(start, minutes), ...datesBefore(start) });
