export { fetchAttendees, getAttendeesFromEvent, isStudentAttendingEvent, joinWaitlist, leaveEvent, leaveWaitlist } from './attendance';
export type { BookingHost } from './host';
export { orderFor, type Order, type Receipt } from './order';
export { cardFormIn, submitNonce } from './payment';
export { startEventTransaction, type PurchaseOptions } from './purchase';
