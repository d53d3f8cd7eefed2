/*
 * Checks a chat message before it is stored, then moves its channel's `modified` time and sends
 * pushes to the other members. A new message passes through `beforeSave` and `afterSave` in full,
 * while a change to a stored one leaves both early. The `uuid` ties a repeated send to the message
 * already stored, which the POST handler then updates.
 */
import { entityOf, generateUuid, timestampOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { keepReserved, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { sendPush } from '../../session';
import { sql } from '../../sql';
import { addFilePasses } from './files';
import { channels, memberships, messages, participants, refuseErasing } from './standing';

/**
 * Counted by `length`, in UTF-16 units: 20,000 pass and 20,001 give a 422.
 */
const longestMessage = 20_000;

export const messageRules: EntityRules = {
  // Without its sender a message would read as one of the system.
  goesWith: ['chat_channel_id', 'chat_participant_id'],
  indexes: ['uuid'],
  answer: addFilePasses,
  beforeDelete: refuseErasing,

  beforeSave(change, caller) {
    const { values, before } = change;
    if (before) keepReserved(['uuid', 'chat_channel_id', 'chat_participant_id', 'file'], change, caller);
    if (values.message?.length > longestMessage) throw new Problem(422, 'This message is too long.');
    if (before) return;
    values.uuid ||= generateUuid();
    // The POST handler passes on a `uuid` of 256 characters or more without looking it up, so a
    // repeat of such a message is refused here.
    if (idByUuid(caller, values.uuid)) throw new Problem(409, 'This message has been sent already.');
  },

  // Edits neither move the channel's time nor notify anybody again.
  afterSave({ values, before }, caller) {
    if (before || values.is_active === 0) return; // It was deleted before it ever arrived.
    caller.database.run(sql`UPDATE ${channels()} SET modified = ${timestampOf()} WHERE id = ${values.chat_channel_id}`);
    notify(values, caller);
  },
};

/** A message whose answer was lost is sent again. With a known `uuid` it changes the stored one, by the sender's rights to that. */
export function takeRepeatedMessages(server: Server) {
  server.app.on('POST', Object.values(entityOf('Core.ChatMessage').urls), async (c, next) => {
    const caller = server.callerOf(c);
    const { uuid, message, is_active } = await bodyOf(c);
    // Gives the stored message's id, or something falsy for a missing, overlong or new `uuid`. The
    // body can be read again by the next handler only if `bodyOf` keeps it.
    const known = typeof uuid === 'string' && uuid.length < 256 && idByUuid(caller, uuid);
    // Just the text and `is_active` are taken from the repeat, so it cannot move the message to
    // another channel or sender.
    return known ? c.json(caller.records('Core.ChatMessage').save({ message, is_active }, known, 'file')) : next();
  });
}

const idByUuid = ({ database }: Caller, uuid: string) => database.column(sql`SELECT id FROM ${messages()} WHERE uuid = ${uuid}`)[0];

/** Tells the members who asked for it by their flags, and have not muted the channel. */
function notify({ chat_channel_id, chat_participant_id, message }: Row, { database, server }: Caller) {
  const channel = database.get(sql`SELECT name, type FROM ${channels()} WHERE id = ${chat_channel_id}`);
  const sender = database.get(sql`SELECT screen_name FROM ${participants()} WHERE id = ${chat_participant_id}`);
  if (!channel || !sender) return;
  const mentioned = new Set(String(message).match(/(?<=(^|\s)@)[\w-]+/g));
  const others = database.all(sql`
    SELECT * FROM ${participants()} WHERE is_active AND id != ${chat_participant_id} AND id IN (
      SELECT participant_id FROM ${memberships()} WHERE chat_channel_id = ${chat_channel_id} AND is_active AND NOT is_muted)`);
  const where = channel.type === 'direct' ? 'to you' : `in #${channel.name}`;
  for (const other of others) {
    // The channel's type picks the flag, such as `notify_direct` for a direct channel. A mention
    // counts where that flag is off.
    const wantsIt = other[`notify_${channel.type}`] || (other.notify_mentions && mentioned.has(other.screen_name));
    if (wantsIt) sendPush(server, other.member_id, { title: 'Chat', message: `@${sender.screen_name} has written ${where}.` });
  }
}
