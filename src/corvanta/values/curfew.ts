import { dayOf, momentOf } from '../../lib/entity';
import type { Resident } from './residents';

interface Property {
  get(key: 'curfew_start' | 'curfew_end'): unknown;
}

/** The curfew that is in force, or else the next one; nothing where there is none. Without an end it lasts until midnight. */
export function curfewOf(property: Property | undefined, now = new Date()) {
  const [from, until] = [property?.get('curfew_start'), property?.get('curfew_end') || '00:00'];
  if (!from) return;
  const nights = [-1, 0, 1].map(day => {
    const start = onWallClock(now, day, from);
    const endsNextDay = minutesOf(until) <= minutesOf(from);
    const end = onWallClock(now, endsNextDay ? day + 1 : day, until);
    return { start, end, isInForce: start <= now && now < end };
  });
  return nights.find(({ end }) => now < end);
}

/** Whether the resident has signed in today. Who came home after midnight did so for last night, and is expected again this evening. */
export function isSignedInToday(resident: Resident, property: Property | undefined, now = new Date()) {
  const signedIn = momentOf(resident.get('last_checkin'));
  if (!signedIn || dayOf(signedIn) !== dayOf(now)) return false;
  const night = curfewOf(property, signedIn);
  const wasForLastNight = night?.isInForce && dayOf(night.start) < dayOf(now);
  return !wasForLastNight || now < night.end;
}

/** By the calendar, not by adding hours: the night in which the clocks change has one more or one less. */
const onWallClock = (now: Date, days: number, time: unknown) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 0, minutesOf(time));

function minutesOf(time: unknown) {
  const [hours = 0, minutes = 0] = String(time).split(':').map(Number);
  return hours * 60 + minutes;
}
