import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { idsOf, isUnder18 } from '../conditions';

/** Where adults are tracked only once they agree, nobody is from their 18th birthday on. Whose record has changed since then may have agreed. */
export function stopTrackingAdults(server: Server) {
  const asksAdults = idsOf('Corvanta.Property', sql`opt_out_in = 'opt-in'`);
  const hasComeOfAge = sql`NOT ${isUnder18()} AND date(modified) < date(dob, '+18 years')`;
  const tracked = sql`SELECT id FROM ${tableOf('Corvanta.Student')} WHERE opt_out IS NOT 1 AND property_id IN ${asksAdults} AND ${hasComeOfAge}`;
  for (const id of server.database.column<number>(tracked)) server.records('Corvanta.Student').save({ opt_out: 1 }, id);
}
