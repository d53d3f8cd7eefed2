/*
 * Fills the houses with residents, their guardians and their recent past. Mia, who can sign in,
 * and a few known people come first; then each house is filled with random people up to a share of
 * its beds. Everybody passes through moveIn, which writes the student record and what hangs on it,
 * and adds the active ones to house.residents. The houses and their universities must be in
 * world.houses before this runs.
 */
import { isAlert, notificationTypes, residentStatusEnum, type ResidentStatus } from '../../../src/corvanta/values';
import type { Row } from '../../database';
import { keepCode, newSecret } from '../../session';
import { at, day, lastMonday, minutesAgo } from './clock';
import { inAddress, someFirstName, someLastName } from './names';
import { degrees, type House, type World } from './world';

/**
 * What is decided about a person before any record is written. The status other than 'Curfew Off'
 * is meant for active people in a house with a curfew; someTraits keeps to that, and the known
 * residents are placed accordingly.
 */
interface Traits {
  age: number;
  status: ResidentStatus;
  lease: 'running' | 'ended' | 'ahead';
  isActive: boolean;
}

/**
 * Weights that add up to 1000, so 930 means 93 per cent. 'Curfew Off' is absent because someTraits
 * gives it to everybody who is not watched.
 */
const usualStatuses = { Ok: 930, Unknown: 36, Late: 18, 'Curfew Breach': 9, 'Welfare Alert': 4, 'Isolation Breach': 3 };

/** So that the staff of the first portfolio meet every status, whatever the dice say. */
const known: [house: number, firstname: string, lastname: string, age: number, status: ResidentStatus][] = [
  [0, 'Ava', 'Cohen', 17, 'Ok'],
  [0, 'Leila', 'Haddad', 17, 'Late'],
  [1, 'Noah', 'Larsen', 17, 'Welfare Alert'],
  [2, 'Amara', 'Okafor', 21, 'Curfew Off'],
  [0, 'Oscar', 'Silva', 16, 'Unknown'],
  [0, 'Finn', 'Walker', 17, 'Curfew Breach'],
  [0, 'Hana', 'Ito', 19, 'Isolation Breach'],
];

const notes = [
  'Missed the last bus. Called ahead and was home by 10:40.',
  'Phone had run flat. Knocked on the door, all well.',
  'Was at the library and lost track of time. Talked about it; the guardian knows.',
  'Homesick and not sleeping well. Had a long chat in the common room, and booked a first appointment with the counsellor for Monday.',
];

export function seedResidents(world: World) {
  const { seed, chance, houses } = world;
  // The account must exist already; it is given a name and a picture here instead of being
  // created.
  const mia = seed.server.records('Core.Member').first({ email: 'resident@example.com' })!;
  seed.save('Core.Member', { firstname: 'Mia', lastname: 'Reed', image: world.picture('mia') }, mia.id);
  const settled = { lease: 'running', isActive: true } as const;
  // The last argument replaces the university that moveIn would pick at random, so Mia's is the
  // first one of her house.
  moveIn(world, houses[0]!, mia.id, 'Reed', { ...settled, age: 20, status: 'Ok' }, { university_id: houses[0]!.universities[0] });
  for (const [house, firstname, lastname, age, status] of known) {
    admit(world, houses[house]!, { firstname, lastname }, { ...settled, age, status });
  }

  for (const house of houses) {
    // Between 88 and 96 per cent of the beds: 299 to 326 people for the 340 beds of Wattle House.
    // Mia and the five known residents there come on top and still fit.
    for (let count = Math.round(house.beds * (0.88 + chance.next() * 0.08)); count > 0; count--) {
      admit(world, house, { firstname: someFirstName(chance), lastname: someLastName(chance) }, someTraits(world, house));
    }
  }
}

function someTraits({ chance }: World, { hasCurfew }: House): Traits {
  // About one in nine is a minor, and so has a guardian and a sign-in to make.
  const age = chance.happens(0.11) ? chance.between(16, 17) : chance.between(18, 25);
  const lease = chance.weighted({ running: 91, ended: 6, ahead: 3 });
  // Somebody whose lease has ended or lies ahead is never active; of those with a running lease,
  // one in twenty is not either.
  const isActive = lease === 'running' && chance.happens(0.95);
  // In a house with a curfew every active minor is watched, and seven in ten of the active adults.
  const isWatched = hasCurfew && isActive && (age < 18 || chance.happens(0.7));
  return { age, lease, isActive, status: isWatched ? chance.weighted(usualStatuses) : 'Curfew Off' };
}

function admit(world: World, house: House, name: { firstname: string; lastname: string }, traits: Traits) {
  // Up to 9000 minutes, a little over six days ago; null for those who are not active.
  const logged_in = traits.isActive ? minutesAgo(world.chance.between(5, 9000)) : null;
  const member = world.person({ ...name, active: Number(traits.isActive) }, { logged_in });
  moveIn(world, house, member, name.lastname, traits);
}

function moveIn(world: World, house: House, member_id: number, lastname: string, traits: Traits, more: Row = {}) {
  const { seed, chance } = world;
  const { age, lease, isActive, status } = traits;
  // Days from today. All three picks are made whichever lease applies, so each person uses up the
  // same number of draws here. With the 307 days added below, a running lease that began 215 days
  // ago has 92 left, and one that began 330 days ago ended 23 days ago.
  const leaseStart = { running: -chance.pick([48, 55, 62, 215]), ended: -chance.pick([330, 337]), ahead: chance.pick([14, 28]) }[lease];
  // Worked out before the insert, because the audit entry below must carry the same time as the
  // student's recent_status_time.
  const watched = statusOf(world, house, traits);
  // The birthday lies 10 to 340 days beyond the full years, so the age stays right: 17 gives 6210
  // days plus at most 340, which is short of 18 years. The record is created 20 days before the
  // lease starts, or 20 days ago if the lease is still ahead.
  const id = seed.insert('Corvanta.Student', {
    member_id,
    property_id: house.id,
    university_id: chance.pick(house.universities),
    room_number: `${chance.pick(['A', 'B', 'C', 'D'])}${chance.between(1, 9)}${String(chance.between(1, 24)).padStart(2, '0')}`,
    enrolment_type: age < 18 ? 'foundation' : age > 22 ? 'postgraduate' : chance.weighted({ undergraduate: 9, exchange: 1 }),
    dob: day(-Math.ceil(age * 365.25) - chance.between(10, 340)),
    lease_start: day(leaseStart),
    lease_end: day(leaseStart + 307),
    synced_with_starrez: house.isSyncedWithStarrez ? `SR-${40_000 + member_id}` : null,
    created: at(Math.min(leaseStart, 0) - 20, '09:00'),
    ...watched,
    ...more,
  });
  if (lease === 'ahead') keepCode(seed.server.database, 'invitation', member_id, newSecret());
  if (age < 18) seedGuardian(world, id, lastname);
  // An alert that is still open: it has no resolved time, unlike the entries of seedHistory.
  if (isAlert(status)) seed.insert('Corvanta.AuditLog', { student_id: id, status, created: watched.recent_status_time });
  // The invitation and the guardian come before this line since inactive people have them too.
  // Past it are the list of the house's residents and the history, for active ones alone.
  if (!isActive) return;
  house.residents.push(id);
  seedHistory(world, id, traits);
}

function statusOf({ chance }: World, { position }: House, { age, status }: Traits): Row {
  // Nobody watches this person, so no position, sign-in or isolation is stored.
  if (status === 'Curfew Off') return { status };
  const isAway = status !== residentStatusEnum.OK;
  // Draws anew on each call, so latitude and longitude stray independently: up to 0.015 degrees
  // for somebody away, up to 0.0004 for somebody at home.
  const stray = () => (chance.next() - 0.5) * (isAway ? 0.03 : 0.0008);
  // A curfew breach counts as signed in: the resident did so today and is out all the same.
  const hasSignedIn = status === residentStatusEnum.CURFEW_BREACH || !isAway;
  const isIsolating = status === residentStatusEnum.ISOLATION_BREACH || chance.happens(0.01);
  // Since six, when the curfew has ended; since midnight in a world that is made before: "today" must hold there too.
  const hours = new Date().getHours() + new Date().getMinutes() / 60;
  // At 09:30 this lies within the last 210 minutes, so not before 06:00; at 04:00 it lies within
  // the last 240, so not before midnight.
  const today = minutesAgo(chance.next() * (hours > 6 ? hours - 6 : hours) * 60);
  return {
    status,
    curfew_configuration: 1,
    location_tracking: 1,
    latitude: degrees(position.latitude + stray()),
    longitude: degrees(position.longitude + stray()),
    recent_status_time: minutesAgo(chance.between(10, isAway ? 180 : 9000)),
    last_checkin: age >= 18 ? null : hasSignedIn ? today : at(-1, '21:00', chance.between(0, 55)),
    virtual_shoulder_tap_time: status === residentStatusEnum.WELFARE_ALERT ? minutesAgo(240) : null,
    ...(isIsolating && { self_isolating: 1, self_isolation_start: day(-3), self_isolation_end: day(4) }),
  };
}

function seedGuardian({ seed, chance }: World, resident: number, lastname: string) {
  const guardian_name = `${someFirstName(chance)} ${lastname}`;
  const email_preference = chance.weighted({ weekly: 5, breaches: 3, daily: 1, none: 1 });
  // The resident's id keeps the address unique when two guardians have the same name.
  const guardian_email = `${inAddress(guardian_name, '.')}${resident}@example.net`;
  seed.insert('Corvanta.Guardian', { guardian_name, guardian_email, email_preference, students: [resident] });
}

function seedHistory({ seed, chance }: World, student_id: number, { age, status }: Traits) {
  // An open alert comes with three earlier incidents. Otherwise half of the watched minors and one
  // in twenty watched adults have one to three.
  const incidents = status === 'Curfew Off' ? 0 : isAlert(status) ? 3 : chance.happens(age < 18 ? 0.5 : 0.05) ? chance.between(1, 3) : 0;
  for (let count = incidents; count > 0; count--) {
    // The oldest comes first and the spans do not overlap: 45 to 36 days ago for count 3, 33 to 24
    // for 2, 21 to 12 for 1. Each is resolved half an hour after it began.
    const [days, minutes] = [-count * 12 - chance.between(0, 9), chance.between(5, 40)];
    seed.insert('Corvanta.AuditLog', {
      student_id,
      status: chance.weighted({ Late: 6, 'Curfew Breach': 2, 'Welfare Alert': 1 }),
      created: at(days, '22:00', minutes),
      resolved: at(days, '22:30', minutes),
      notes: chance.happens(0.7) ? chance.pick(notes) : null,
    });
  }
  // The week before last Monday's check and that check itself are each kept with a chance of 40
  // per cent, the older one first.
  for (const weeksBefore of [1, 0].filter(() => chance.happens(0.4))) {
    const asked = lastMonday() - 7 * weeksBefore;
    const response = chance.weighted({ Good: 70, Neutral: 24, Poor: 6 });
    const type = notificationTypes.cyclicalWelfare;
    seed.insert('Corvanta.NotificationLog', { student_id, type, received: 1, created: at(asked, '10:00') });
    // At least a minute after the question, so that no answer comes before it.
    seed.insert('Corvanta.CyclicalWelfareResponse', { student_id, response, created: at(asked, '10:00', chance.between(1, 600)) });
  }
  if (chance.happens(0.06)) {
    // Drawn once for both dates. The range gives holidays that are over, under way and still to
    // come.
    const start = chance.between(-30, 50);
    const holiday_event_message = chance.pick(['Home for the break', 'Field trip', 'A wedding in the family', 'Work placement']);
    const [holiday_start_date, holiday_end_date] = [day(start), day(start + chance.between(2, 12))];
    seed.insert('Corvanta.Holiday', { student_id, holiday_event_message, holiday_start_date, holiday_end_date });
  }
}
