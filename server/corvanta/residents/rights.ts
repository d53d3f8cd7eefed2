/*
 * Guards for actions on a property or a resident: two look the record up and return it when the
 * caller may act on it, and two throw a 409 because of the state the resident's row is in.
 */
import { inLease, isSyncedWithStarrez } from '../../../src/corvanta/values';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { asRecord, rightsTo, type Caller } from '../../records';
import { employeeOf } from '../person';

export const actions = '/custom/corvanta/corvantastudent';
export const adminActions = '/admin/corvanta/corvantastudent';

export function propertyInCare(caller: Caller, id: unknown) {
  // Number() lets an id that arrives as text, such as "12", match the numeric list.
  if (!employeeOf(caller).properties.includes(Number(id))) throw new Problem(403, 'You do not look after this property.');
  return caller.server.records('Corvanta.Property').get(id);
}

export function residentInCare(caller: Caller, id: unknown) {
  employeeOf(caller);
  const resident = caller.records('Corvanta.Student').get(id);
  // Finding the resident is not enough: partial rights are refused too.
  if (rightsTo(caller, 'Corvanta.Student', resident.id) !== 'all') caller.refuse('change', 'Corvanta.Student');
  return resident;
}

export function refuseStarrez(resident: Row) {
  if (isSyncedWithStarrez(asRecord(resident))) throw new Problem(409, 'This resident is managed by StarRez');
}

export function refuseOutOfLease(resident: Row) {
  if (!inLease(asRecord(resident))) throw new Problem(409, 'Status cannot be changed until the lease dates are updated.');
}
