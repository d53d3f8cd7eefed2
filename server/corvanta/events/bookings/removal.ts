import { superTicketStatusEnum } from '../../../../src/corvanta/values';
import type { Row } from '../../../database';
import { Problem } from '../../../problem';
import type { Caller, Change } from '../../../records';
import { always, column, sql, tableOf } from '../../../sql';
import { employeeOf } from '../../person';

/** Staff remove the residents whom they look after. The booking stays: it may tell of a payment, and it keeps them from booking again. */
export function removeResident(caller: Caller, { student_id, event_id }: Row) {
  employeeOf(caller);
  const [latest] = caller.database.column(sql`
    SELECT id FROM ${tableOf('Corvanta.StudentEvent')}
    WHERE student_id = ${Number(student_id) || 0} AND event_id = ${Number(event_id) || 0} AND ${caller.reads('Corvanta.StudentEvent', 'all')}
    ORDER BY id DESC`);
  if (!latest) throw new Problem(404, 'This resident has no booking for this event.');
  caller.server.records('Corvanta.StudentEvent').store({ status: superTicketStatusEnum.REMOVED }, latest);
}

/**
 * Refuses a save that takes somebody who has paid out of an event, or the event out of theirs: those lists say nothing of payments. Whoever
 * takes the booking out as well has seen what it tells.
 */
export function keepPayments({ values, before }: Change, { database, server }: Caller) {
  const [list, own, other] = values.students ? ['students', 'event_id', 'student_id'] : ['events', 'student_id', 'event_id'];
  if (!before || !values[list]) return;
  const stays = values.student_events ? sql`id IN ${values.student_events}` : always;
  const [paid] = database.column(sql`
    SELECT id FROM ${tableOf('Corvanta.StudentEvent')}
    WHERE ${column(own)} = ${before.id} AND ${column(other)} NOT IN ${values[list]} AND transaction_id > '' AND ${stays}`);
  if (!paid) return;
  const { member_name, _event_id: event } = server.records('Corvanta.StudentEvent').get(paid, 'event_id');
  const told = `${member_name} has paid for ${event.name}, and only their booking tells of it.`;
  throw new Problem(409, `${told} If it is to go too, delete it under “Bookings”.`);
}
