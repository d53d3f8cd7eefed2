export { fetchAttendees, getAttendeesFromEvent, isStudentAttendingEvent, joinWaitlist, leaveEvent, leaveWaitlist } from './attendance';
export type { BookingHost } from './host';
export { orderFor } from './order';
export { submitNonce } from './payment';
export { startEventTransaction } from './purchase';
