import { superTicketStatusEnum } from '../../../../src/corvanta/values';
import type { Row } from '../../../database';
import { Problem } from '../../../problem';
import type { Caller } from '../../../records';
import { sql, tableOf } from '../../../sql';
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
