import { dayOf, isOn, momentOf, yearFirst } from '../../lib/entity';

/** The statuses that the server gives a resident. */
export const residentStatusEnum = {
  OK: 'Ok',
  LATE: 'Late',
  UNKNOWN: 'Unknown',
  CURFEW_BREACH: 'Curfew Breach',
  WELFARE_ALERT: 'Welfare Alert',
  ISOLATION_BREACH: 'Isolation Breach',
} as const;

/** All that a resident's `status` may hold: the last two are written by staff screens. */
export const residentStatuses = [...Object.values(residentStatusEnum), 'Curfew Off', 'created'] as const;
export type ResidentStatus = (typeof residentStatuses)[number];

const alerts: readonly unknown[] = ['Late', 'Curfew Breach', 'Welfare Alert', 'Isolation Breach'] satisfies ResidentStatus[];

/** Whether a status is an alert, which stays until somebody resets it. */
export const isAlert = (status: unknown) => alerts.includes(status);

export const enrolmentTypesEnum = [
  { value: 'undergraduate', option: 'Undergraduate' },
  { value: 'postgraduate', option: 'Postgraduate' },
  { value: 'foundation', option: 'Foundation year' },
  { value: 'exchange', option: 'Exchange' },
] as const;

/** How guardians and universities want to hear about their residents under 18. */
export const u18sReportingTypesEnum = [
  { value: 'daily', option: 'Daily report' },
  { value: 'weekly', option: 'Weekly report' },
  { value: 'breaches', option: 'Breaches only' },
  { value: 'none', option: 'No report' },
] as const;

/** A resident's record, or anything else that answers for their fields. */
export interface Resident {
  get(key: string): unknown;
}

/** Without a lease a new resident would count as gone, and without an age nobody would know whether they have to sign in. */
export const neededDates = ['dob', 'lease_start', 'lease_end'] as const;

const dayIn = (resident: Resident, key: string) => yearFirst(String(resident.get(key) ?? '')).slice(0, 'YYYY-MM-DD'.length);

export const beforeLease = (resident: Resident, today = dayOf()) => today < dayIn(resident, 'lease_start');
export const afterLease = (resident: Resident, today = dayOf()) => !!resident.get('lease_end') && today > dayIn(resident, 'lease_end');

/** Whether the lease runs. Its first and its last day belong to it. */
export const inLease = (resident: Resident, today = dayOf()) =>
  !!resident.get('lease_start') && !beforeLease(resident, today) && today <= dayIn(resident, 'lease_end');

export function registrationStatus(resident: Resident, isActive: boolean) {
  if (!inLease(resident) && !beforeLease(resident)) return 'Contract Ended';
  return isActive ? 'Active' : 'Inactive';
}

/** Whether their call for help stands. A server may keep the answer to the last question: this one is answered only if a phone has shown it. */
export const hasCalled = (resident: Resident) =>
  resident.get('status') === residentStatusEnum.WELFARE_ALERT &&
  isOn(resident.get('virtual_shoulder_tap_ack')) &&
  isOn(resident.get('virtual_shoulder_tap_response'));

/** Whether StarRez knows the resident. The mark is a text, in which "0" means no. */
export const isSyncedWithStarrez = (resident: Resident) => !['', '0'].includes(String(resident.get('synced_with_starrez') || ''));

/** Whether the resident isolates. That is over from the first minute of its last day. */
export const isIsolating = (resident: Resident, today = dayOf()) =>
  isOn(resident.get('self_isolating')) && !!resident.get('self_isolation_start') && today < dayIn(resident, 'self_isolation_end');

/** In whole years; nothing without a date of birth. Who was born on 29 February is a year older on the 28th of a common year. */
export function ageOf(resident: Resident, today = dayOf()) {
  const [now, born] = [momentOf(today), momentOf(dayIn(resident, 'dob'))];
  if (!now || !born) return;
  const lastOfMonth = new Date(now.getFullYear(), born.getMonth() + 1, 0).getDate();
  const birthday = new Date(now.getFullYear(), born.getMonth(), Math.min(born.getDate(), lastOfMonth));
  return now.getFullYear() - born.getFullYear() - Number(now < birthday);
}

export const over18 = (resident: Resident, today = dayOf()) => (ageOf(resident, today) ?? 0) >= 18;

/** Where tracking is "opt-in", adults are out of it until they ask; everybody else is tracked. */
export const optsOut = (resident: Resident, propertyRule: unknown, today = dayOf()) => propertyRule === 'opt-in' && over18(resident, today);
