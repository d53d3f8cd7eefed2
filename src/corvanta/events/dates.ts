import { isOn, timestampOf, yearFirst } from '../../lib/entity';
import type { Event } from '../records';

const [minute, day] = [60_000, 24 * 60];

// Counted in UTC, which has no clock changes: "a day before 18:00" is 18:00, also on the weekend when the clocks go back.
const onTheWall = (time: string | null) => Date.parse(`${yearFirst(time ?? '').replace(' ', 'T')}Z`);

const minutesAfter = (time: string, minutes: number) =>
  new Date(onTheWall(time) + minutes * minute).toISOString().slice(0, 19).replace('T', ' ');

const isAhead = (time: string | null) => onTheWall(time) > onTheWall(timestampOf());

const dayBefore = (start: string) => minutesAfter(start, -day);

/** When residents are reminded of an event: a day before its start, but never before they may see it. */
export function reminderDate(event: Event) {
  const usual = dayBefore(event.get('start')!);
  const shownFrom = isOn(event.get('schedule_publish')) ? event.get('publish_date') : null;
  return onTheWall(shownFrom) > onTheWall(usual) ? yearFirst(shownFrom!) : usual;
}

const minutesOf = (event: Event) => (onTheWall(event.get('end')) - onTheWall(event.get('start'))) / minute;

/** In minutes: an hour for an event whose times make no sense. */
export const lengthOf = (event: Event) => (minutesOf(event) > 0 ? minutesOf(event) : 60);

export const endsWithinADay = (event: Event) => minutesOf(event) > 0 && minutesOf(event) < day;

/** Gives an event a new start, and with it all dates that follow from one. Nothing is stored. A draft may have tried other days before. */
export function startAt(event: Event, start: string, minutes: number, stored = event) {
  // Put off by some hours, it does not open again: the kitchen has the numbers.
  const isClosed = stored.isShown && !stored.beforeDeadline() && !stored.hasFinished();
  event.set({ start, end: minutesAfter(start, minutes), rsvp_deadline: isClosed ? dayBefore(start) : deadlineFor(start) });
  // What residents see already, and may have booked, would be hidden from them again.
  return stored.isShown ? event : event.set({ publish_date: publishDateFor(event, stored) });
}

/** A week before the start. Where that is over, the event would come out at once, so a scheduled date stays if it can. */
function publishDateFor(event: Event, stored: Event) {
  const weekBefore = minutesAfter(event.get('start')!, -7 * day);
  if (isAhead(weekBefore) || !isOn(event.get('schedule_publish'))) return weekBefore;
  const scheduled = [event, stored].map(one => one.get('publish_date'));
  return scheduled.find(date => isAhead(date) && onTheWall(date) < onTheWall(event.get('rsvp_deadline'))) ?? weekBefore;
}

/** A day before the start. Where that is over, an event for tonight would be closed before anybody has read of it. */
const deadlineFor = (start: string) => (isAhead(dayBefore(start)) ? dayBefore(start) : start);

/** A draft may have waited past the deadline that followed from its start. One that somebody chose stays. */
export function renewDeadline(event: Event) {
  const start = event.get('start');
  if (start && event.get('rsvp_deadline') === dayBefore(start)) event.set({ rsvp_deadline: deadlineFor(start) });
}

/** Some servers go by the publish date also without a schedule: ahead, it would hide what staff have published. */
export const shownFromNow = (event: Event) => (event.isShown && isAhead(event.get('publish_date')) ? { publish_date: timestampOf() } : {});
