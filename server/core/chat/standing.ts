import type { Database, Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller } from '../../records';
import { sql, tableOf } from '../../sql';

export const channels = () => tableOf('Core.ChatChannel');
export const memberships = () => tableOf('Core.ChatChannelParticipant');
export const messages = () => tableOf('Core.ChatMessage');
export const participants = () => tableOf('Core.ChatParticipant');

/** What the records cannot tell: who made a channel and is not yet in it, and whose membership was ended by somebody else. */
export const standingTables = `
  CREATE TABLE IF NOT EXISTS chat_founders (channel INTEGER PRIMARY KEY, member INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS chat_kicks (membership INTEGER PRIMARY KEY);`;

// Each of the following stands behind IN.

/** The member's active participant. */
export const identityOf = (member: number) => sql`(SELECT id FROM ${participants()} WHERE member_id = ${member} AND is_active)`;

/** The active channels of which the member is an active member. */
export const joinedBy = (member: number) => sql`(
  SELECT chat_channel_id FROM ${memberships()} WHERE is_active AND participant_id IN ${identityOf(member)}
  AND chat_channel_id IN (SELECT id FROM ${channels()} WHERE is_active))`;

/** The channels that the member may read: their own, and the public ones from which they were not kicked. */
export const openTo = (member: number) => sql`(
  SELECT id FROM ${channels()} WHERE is_active AND EXISTS ${identityOf(member)} AND (
    id IN ${joinedBy(member)} OR id IN (SELECT channel FROM chat_founders WHERE member = ${member})
    OR type = 'public' AND id NOT IN (
      SELECT chat_channel_id FROM ${memberships()} JOIN chat_kicks ON membership = id WHERE participant_id IN ${identityOf(member)})))`;

/** The member's active membership of a channel. */
export const standingIn = (database: Database, channel: number, member: number): Row | undefined =>
  database.get(
    sql`SELECT * FROM ${memberships()} WHERE chat_channel_id = ${channel} AND is_active AND participant_id IN ${identityOf(member)}`,
  );

/** People in the chat only switch records off. */
export function refuseErasing(_: Row, { mayDoAnything }: Caller) {
  if (!mayDoAnything) throw new Problem(403, 'Only an administrator may delete this for good.');
}
