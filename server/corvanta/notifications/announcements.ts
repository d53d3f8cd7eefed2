import { notificationTypes } from '../../../src/corvanta/values';
import { timestampOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { idsTiedTo, storedRow, updateRow, type Caller, type Change } from '../../records';
import type { Server } from '../../server';
import { sendPush, type Notification } from '../../session';
import { anyOf, sql, tableOf, type Sql } from '../../sql';
import { holdsPlace, isPublishedEvent, isPublishedPost } from '../conditions';
import { writeLog } from './log';

interface Kind {
  /** SQL condition on the record's table: residents can see it, and it is not over. */
  isLive(): Sql;
  /** Nothing when it is published without a word. */
  notification(row: Row): Notification | undefined;
  /** The relation that names single residents. */
  named?: string;
  logType?: string;
}
type Name = 'Corvanta.Post' | 'Corvanta.Event';

const kinds: { [N in Name]: Kind } = {
  'Corvanta.Post': {
    isLive: () => sql`${isPublishedPost()} AND (is_scheduled IS NOT 1 OR end_date IS NULL OR end_date > ${timestampOf()})`,
    notification({ id, title, details, push_to_mobile_os, push_to_mobile_app }) {
      const trigger = `trigger:app:post:${id}`;
      // Without a text the phone shows nothing, and the post only joins the notices in the app.
      return push_to_mobile_os ? { trigger, title, message: details ?? '' } : push_to_mobile_app ? { trigger } : undefined;
    },
    named: 'students',
    logType: notificationTypes.post,
  },
  'Corvanta.Event': {
    isLive: () => sql`${isPublishedEvent()} AND "end" > ${timestampOf()}`,
    notification: ({ id, name, summary }) => ({ trigger: `trigger:app:event:${id}`, title: name, message: summary ?? '' }),
  },
};
const names = Object.keys(kinds) as Name[];

export const announcementTables = 'CREATE TABLE IF NOT EXISTS announced (kind TEXT, record INTEGER, PRIMARY KEY (kind, record));';

/** Tells the residents of a post or an event when it becomes visible, and not again when it is changed. */
export function announce({ server }: Caller, name: Name, { id, values, before }: Change & { id: number }) {
  if (values.is_published && !before?.is_published) announcePublished(server, name, id);
  else announceNew(server, name, sql`id = ${id}`);
}

/** One that was withdrawn before has been put right since: its residents know only what was wrong. */
function announcePublished(server: Server, name: Name, id: number) {
  server.database.run(sql`DELETE FROM announced WHERE kind = ${name} AND record = ${id}`);
  announceNew(server, name, sql`id = ${id}`);
}

/** Publishes the posts whose time has come, and announces them and the events that were waiting for their date. */
export function announceScheduled(server: Server) {
  // One that is scheduled once more, as last year's notice, is published again; one that was withdrawn after its time came is not.
  const isScheduledAnew = sql`modified < schedule_date`;
  const due = server.database.column(sql`
    SELECT id FROM ${tableOf('Corvanta.Post')}
    WHERE is_scheduled = 1 AND is_library IS NOT 1 AND schedule_date <= ${timestampOf()}
      AND (end_date IS NULL OR end_date > ${timestampOf()}) AND ${anyOf([isUnannounced('Corvanta.Post'), isScheduledAnew])}`);
  for (const id of due) {
    updateRow(server.database, 'Corvanta.Post', id, { is_published: 1 });
    announcePublished(server, 'Corvanta.Post', id);
  }
  announceNew(server, 'Corvanta.Event', sql`schedule_publish = 1`);
}

/** What a site starts with is no news. */
export function countAsAnnounced(server: Server) {
  for (const name of names)
    server.database.run(sql`INSERT OR IGNORE INTO announced SELECT ${name}, id FROM ${tableOf(name)} WHERE ${kinds[name].isLive()}`);
}

const isUnannounced = (name: Name) => sql`id NOT IN (SELECT record FROM announced WHERE kind = ${name})`;

function announceNew(server: Server, name: Name, where: Sql) {
  const { database } = server;
  const ids = database.column(sql`SELECT id FROM ${tableOf(name)} WHERE ${where} AND ${kinds[name].isLive()} AND ${isUnannounced(name)}`);
  for (const id of ids) {
    database.run(sql`INSERT INTO announced VALUES (${name}, ${id})`);
    tell(server, name, storedRow(database, name, id)!);
  }
}

function tell(server: Server, name: Name, row: Row) {
  const { named, logType } = kinds[name];
  const notification = kinds[name].notification(row);
  if (!notification) return;
  const tied = (key?: string) => (key ? idsTiedTo(server.system, name, key, row.id) : []);
  const houses = tied('propertys');
  // An event's reminder, which names houses, is also for those who hold a ticket and live elsewhere.
  const holders = sql`SELECT student_id FROM ${tableOf('Corvanta.StudentEvent')} WHERE event_id = ${houses.length && row.event_id} AND ${holdsPlace}`;
  const residents = server.database.all(sql`
    SELECT id, member_id FROM ${tableOf('Corvanta.Student')}
    WHERE property_id IN ${houses} OR id IN ${tied(named)} OR id IN (${holders})`);
  for (const { id, member_id } of residents) {
    if (logType) writeLog(server.database, id, logType);
    sendPush(server, member_id, notification);
  }
}
