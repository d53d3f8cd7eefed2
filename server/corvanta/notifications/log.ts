/*
 * Keeps the log of what was sent to residents, and lets their apps ask for the newest entry of a
 * type and mark entries as received. Both routes go through askedAbout first, which ties the
 * request to the signed-in resident. writeLog and markReceived need no request, so other server
 * code can use them too.
 */
import type { Context } from 'hono';
import { compareIds } from '../../../src/lib/entity';
import type { Database } from '../../database';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { insertRow, updateRow } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { signedInResident } from '../person';

const root = '/custom/corvanta/corvantanotificationlog';
const logs = tableOf('Corvanta.NotificationLog');

/** How an app catches up on what was pushed while it was closed. */
export function serveLog(server: Server) {
  const { app, database } = server;

  app.post(`${root}/get_recent_alert`, async c => {
    const { resident, type } = await askedAbout(server, c);
    // Without an entry newest is undefined, which JSON leaves out, and the app gets an empty
    // object.
    const newest = database.get(sql`SELECT * FROM ${logs} WHERE student_id = ${resident} AND type = ${type} ORDER BY id DESC LIMIT 1`);
    return c.json({ CorvantaNotificationLog: newest });
  });

  app.post(`${root}/set_notification_received`, async c => {
    const { resident, type } = await askedAbout(server, c);
    database.transaction(() => markReceived(database, resident, type));
    return c.json({ success: true });
  });
}

export const writeLog = (database: Database, student_id: number, type: string) =>
  insertRow(database, 'Corvanta.NotificationLog', { student_id, type });

/** A phone tells of what has just come. What was sent to it long before has been received by then, or never will be. */
export function markReceived(database: Database, resident: number, type: string) {
  const ofType = sql`student_id = ${resident} AND type = ${type}`;
  // The minute counts back from the newest entry, not from now: of entries at 10:00:00, 10:04:30
  // and 10:05:00 the last two are taken. A second phone that reports later looks at the same
  // minute, and so marks none of the older ones.
  const justSent = sql`created > (SELECT datetime(max(created), '-1 minute') FROM ${logs} WHERE ${ofType})`;
  const open = database.column(sql`SELECT id FROM ${logs} WHERE ${ofType} AND ${justSent} AND received IS NOT 1`);
  for (const id of open) updateRow(database, 'Corvanta.NotificationLog', id, { received: 1 });
}

async function askedAbout(server: Server, c: Context) {
  const { id } = signedInResident(server, c);
  const { student_id, alert_type } = await bodyOf(c);
  if (!compareIds(student_id, id)) throw new Problem(403, "These notifications are somebody else's.");
  return { resident: id, type: String(alert_type) };
}
