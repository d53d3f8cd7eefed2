import type { Event } from '../records';
import type { BookingHost } from './host';

export { fetchAttendees, getAttendeesFromEvent, isStudentAttendingEvent, joinWaitlist, leaveEvent, leaveWaitlist } from './attendance';
export type { BookingHost } from './host';
export { orderFor } from './order';
export { submitNonce } from './payment';

/** Its code comes with the first purchase: a first screen does without. */
export const startEventTransaction = async (host: BookingHost, event: Event) =>
  (await import('./purchase')).startEventTransaction(host, event);
