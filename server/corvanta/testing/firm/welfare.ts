// What changes the status of a resident.
import { isAlert, statusAfter, type Resident } from '../../../../src/corvanta/values';
import type { Row } from '../../../database';
import { asRecord, updateRow } from '../../../records';
import { addressOf } from '../small-firm';
import { office, type Firm, type KnownResident, type Person } from '.';

/** All screens read the present record first, and send it back with what has changed. */
async function tell(firm: Firm, { Student }: Person, email: string, changeOf: (latest: Resident) => Row | undefined) {
  const latest = await firm.ask(email, 'GET', addressOf('Student', Student!.id));
  const change = changeOf(asRecord(latest));
  if (!change) return;
  await firm.ask(email, 'PUT', addressOf('Student', Student!.id), { ...latest, ...change });
  Object.assign(Student!, change);
}

export async function monitor(firm: Firm, people: readonly Person[], isOn: boolean) {
  const curfew_configuration = isOn ? 1 : 0;
  for (const person of people)
    await tell(firm, person, office, latest => ({ curfew_configuration, ...statusAfter.monitoring(isOn, latest) }));
}

/** The server raises these by itself, of whom nothing else is known. */
export function stayOut(firm: Firm) {
  const { Student } = firm.pick(firm.having('Student').filter(({ Student }) => !isAlert(Student!.status)));
  raise(firm, Student!, firm.pick(['Late', 'Curfew Breach', 'Isolation Breach']));
}
export function askAfter(firm: Firm, { Student } = firm.resident()) {
  updateRow(firm.server.database, 'Corvanta.Student', Student!.id, statusAfter.question());
  Student!.hasCalled = false;
}
export function getNoAnswer(firm: Firm) {
  const person = firm.resident();
  askAfter(firm, person);
  raise(firm, person.Student!, 'Welfare Alert');
}
function raise(firm: Firm, resident: KnownResident, status: string) {
  firm.server.records('Corvanta.Student').save({ status }, resident.id);
  open(resident, status);
}
function open(resident: KnownResident, status: string) {
  resident.status = status;
  resident.alerts.delete(status);
  resident.alerts.add(status);
}

export async function callForHelp(firm: Firm) {
  const person = firm.residentWithApp();
  await tell(firm, person, person.email, statusAfter.showing);
  await tell(firm, person, person.email, statusAfter.call);
  open(person.Student!, 'Welfare Alert');
  person.Student!.hasCalled = true;
}
/** It closes no call for help, and a breach is the staff's to close, also one that the welfare alert has covered. */
export async function sayFine(firm: Firm) {
  const person = firm.residentWithApp();
  const { status, alerts, hasCalled } = person.Student!;
  await tell(firm, person, person.email, statusAfter.showing);
  await tell(firm, person, person.email, statusAfter.fine);
  if (hasCalled) return;
  alerts.delete('Welfare Alert');
  person.Student!.status = status === 'Welfare Alert' ? ([...alerts].at(-1) ?? 'Ok') : isAlert(status) ? status : 'Ok';
}

export async function closeAlerts(firm: Firm) {
  const person = firm.resident();
  await tell(firm, person, office, statusAfter.reset);
  person.Student!.alerts.clear();
  person.Student!.hasCalled = false;
}
/** Whoever stands at the desk is neither late nor away. */
export async function signIn(firm: Firm) {
  const person = firm.resident();
  person.Student!.alerts.clear();
  await tell(firm, person, office, statusAfter.signIn);
  person.Student!.hasCalled = false;
}
