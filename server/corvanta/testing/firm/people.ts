// How people come to the firm, get in, and leave.
import { expect } from 'vitest';
import { isGoing, statusAfter } from '../../../../src/corvanta/values';
import { asRecord } from '../../../records';
import { seedPassword } from '../../../testing';
import { day } from '../../seed/clock';
import { addressOf } from '../small-firm';
import { administrator, belongsHere, hasBegun, hasLease, office, rolesOf, type Firm, type Known, type Person, type Role } from '.';

const residents = '/custom/corvanta/corvantastudent';

/** What a list says of somebody. */
interface Line {
  person: Person;
  house: Known;
  email: string;
  room_number: string;
  lease_start: string;
  lease_end: string;
}

/** The list of one house, or one for all in which each line names a house. */
export async function importList(firm: Firm, only?: Known) {
  const start = firm.below(120) - 60;
  const lease = { lease_start: day(start), lease_end: day(start + 60 + firm.below(300)) };
  const lines = firm.people.filter((_, index) => index < 2 || firm.below(2)).map(person => ({ ...lineOf(firm, person, only), ...lease }));
  const errors = await sendList(firm, [...lines, lines[0]!], only);
  expect(errors).toEqual([...lines.flatMap((line, index) => (isForStaff(line) ? index : [])), lines.length]);

  const found = firm.server.records('Corvanta.Student').list({ expand: 'member_id' });
  const idOf = ({ email }: Person) => found.find(({ _member_id }) => _member_id.email === email)!.id;
  for (const line of lines.filter(line => staysOn(line) || !isForStaff(line))) take(line, idOf);
}

/** Whoever lives in a house may stand in its list with a former address. */
function lineOf(firm: Firm, person: Person, only?: Known) {
  const own = firm.houses.find(({ id }) => id === person.Student?.property_id);
  const house = only ?? (own && firm.below(5) ? own : firm.house());
  const email = house === own ? firm.pick([person.email, `${person.name}@example.com`]) : person.email;
  return { person, house, email, room_number: firm.word() };
}

/** Returns the places of the lines that staff have to see to. */
async function sendList(firm: Firm, lines: readonly Line[], only?: Known): Promise<number[]> {
  const headings = 'First name,Last name,Email,Date of birth,Lease start,Lease end,Room,Property';
  const rows = lines.map(({ person, email, lease_start, lease_end, room_number, house }) =>
    [person.name, 'Reed', email, '2001-03-05', lease_start, lease_end, room_number, house.name].join(),
  );
  const _file = { data: `data:text/csv;base64,${Buffer.from([headings, ...rows].join('\n')).toString('base64')}` };
  const sent = { file: 0, _file, property_id: only?.id };
  const { errors } = await firm.ask(only ? office : administrator, 'POST', `${residents}/import_students`, sent);
  return errors.map((error: string) => parseInt(error.slice('Line '.length)) - 2);
}

/** They live elsewhere, have another address or room by now, are switched off, leave on another day than the list says, or only work here. */
function isForStaff(line: Line) {
  const { person, lease_start, lease_end } = line;
  const { Student } = person;
  if (!Student) return rolesOf(person).length > 0;
  const hasLeftEarly = lease_start < Student.lease_end && Student.lease_end < lease_end;
  const staysLonger = hasLease(person) && lease_end < Student.lease_end;
  const hasChanged = hasLease(person) && !!(Student.room_number || (person.isOff && !person.isInvitedBack));
  return !isKnownSo(line) || hasLeftEarly || staysLonger || hasChanged;
}

const isKnownSo = ({ person, house, email }: Line) => person.Student?.property_id === house.id && email === person.email;

/** They get the new lease, whatever else staff have to see to. */
const staysOn = (line: Line) => isKnownSo(line) && hasLease(line.person) && line.person.Student!.lease_end <= line.lease_start;

/** A list brings new leases, and what is missing. What is there stays. */
function take({ person, house, room_number, lease_start, lease_end }: Line, idOf: (person: Person) => number) {
  const { Student } = person;
  // Whoever was switched off and comes back is invited again. If they never chose a password, they are as new.
  if (!belongsHere(person) && person.isOff) Object.assign(person, { isOff: person.hasPassword, isInvitedBack: person.hasPassword });
  const isMonitored = !!house.curfew_start;
  const lease = { room_number, lease_start, lease_end, curfew_configuration: isMonitored ? 1 : 0 };
  if (!Student) {
    const known = { property_id: house.id, ...lease, ...statusAfter.monitoring(isMonitored) };
    person.Student = { id: idOf(person), ...known, alerts: new Set(), hasCalled: false, reminders: 0 };
  } else if (!hasLease(person)) {
    Object.assign(Student, statusAfter.monitoring(isMonitored, asRecord(Student)), lease);
  } else {
    Student.room_number ??= room_number;
    if (Student.lease_end < lease_end) Student.lease_end = lease_end;
  }
}

export async function choosePasswords(firm: Firm) {
  const invited = firm.people.filter(person => belongsHere(person) && !person.hasPassword && !person.isOff);
  for (const person of invited) if (firm.below(4)) await choosePassword(firm, person);
}

/** By a new letter: the first may be lost, or too old by now. */
async function choosePassword(firm: Firm, person: Person) {
  await firm.ask(undefined, 'POST', '/custom/corvanta/corvanta/resetPassword', { email: person.email });
  const link = /http\S+/.exec(firm.server.outbox.list({ kind: 'mail', to: person.email })[0]!.body)![0];
  const { headers } = await firm.site.request('POST', link);
  const reset = Object.fromEntries(new URL(headers.get('location')!, link).searchParams);
  const password = { password: seedPassword, confirm_password: seedPassword, confirm_reset: 1 };
  await firm.ask(undefined, 'PUT', '/feature/users/api/0', { ...reset, ...password });
  person.hasPassword = true;
}

const memberOf = (firm: Firm, { Student }: Person): number => firm.server.records('Corvanta.Student').get(Student!.id).member_id;

export async function changeAddress(firm: Firm) {
  const [person, email] = [firm.resident(), `${firm.word()}@example.com`];
  await firm.save('Student', person.Student!, { _member_id: { id: memberOf(firm, person), email } }, administrator);
  person.email = email;
}

export async function turn(firm: Firm, action: 'activate' | 'deactivate') {
  const person = firm.pick(firm.having('Student').filter(person => hasLease(person) && person.Student!.lease_start <= day(0)));
  await firm.ask(administrator, 'POST', `${residents}/${action}`, { student_id: person.Student!.id });
  Object.assign(person, { isOff: action === 'deactivate', isInvitedBack: false });
}

export async function hire(firm: Firm, role: Role) {
  const person = firm.resident();
  if (person[role]) return;
  const values = role === 'PelbrookStaff' ? { manage_propertys: firm.someHouses() } : {};
  const { id } = await firm.ask(administrator, 'POST', addressOf(role), { member_id: memberOf(firm, person), ...values });
  person[role] = { id, ...values };
}

/** Whoever has nothing else to do with the firm loses their login too. */
export async function remove(firm: Firm, kind: 'Student' | Role) {
  const person = firm.pick(firm.having(kind));
  const deletesLogin = rolesOf(person).length === 1 ? '1' : '0';
  await firm.ask(administrator, 'DELETE', addressOf(kind, person[kind]!.id), undefined, { 'x-member-delete': deletesLogin });
  forget(firm, person, kind);
}
/** So that somebody else can have the address. */
export async function clearAccount(firm: Firm) {
  const person = firm.pick(firm.people.filter(person => rolesOf(person).join() === 'Student'));
  await firm.ask(office, 'POST', `${residents}/delete_existing_student`, { email: person.email });
  forget(firm, person, 'Student');
}

function forget(firm: Firm, former: Person, kind: 'Student' | Role) {
  former[kind] = undefined;
  if (!rolesOf(former).length) Object.assign(former, { hasPassword: false, isOff: false, isInvitedBack: false });
  if (kind !== 'Student') return;
  for (const event of firm.events) {
    // Their places at past events still count.
    event.bookings = event.bookings.filter(({ person, status }) => person !== former || (hasBegun(event) && isGoing(status)));
    for (const booking of event.bookings) if (booking.person === former) booking.person = undefined;
  }
}
