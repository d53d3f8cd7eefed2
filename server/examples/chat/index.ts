/*
 * Connects what is saved in the chat to its live feed, and serves the routes by which a browser
 * takes part. The hooks on messages, channels and memberships hand `tell` a channel and a function
 * that reads the row, and the feed calls that function only if some socket listens. A browser
 * posts for a ticket and then signs its socket in with it, which works because `feedOf` keeps one
 * feed for each server. `enter` makes the participant that `directChannel` later relies on.
 */
import type { Context } from 'hono';
import { identityOf, memberships, channels } from '../../core/chat/standing';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import type { Server } from '../../server';
import { sql } from '../../sql';
import type { Host } from '../host';
import { feedOf } from './feed';
import { firstSettings, seed } from './seed';

export const chat: Host = {
  name: 'Chat',
  about: 'Sign in as two people in two browsers, and talk in a channel or directly.',
  links: [
    { text: 'The chat', address: '/examples/chat' },
    { text: 'In the app', address: '/app/#examples_chat_tile' },
    { text: 'Your chat profile', address: '/examples/chat-profile' },
    { text: 'All channels', address: '/admin/core_chat_channel', isForAdministrators: true },
  ],
  entities: {
    'Core.ChatMessage': {
      // An update may carry only changed fields, so the channel falls back to the row as it was
      // before.
      afterSave({ id, values, before }, { server }) {
        feedOf(server).tell(values.chat_channel_id ?? before?.chat_channel_id, 'message', () => {
          const row = server.records('Core.ChatMessage').get(id, 'file');
          return row.is_active ? row : { id, uuid: row.uuid, chat_channel_id: row.chat_channel_id, is_active: 0 };
        });
      },
      // The row can no longer be read here, so the event is built from what the hook was given. It
      // has the same shape as the one for a message that became inactive, and holds no text.
      afterDelete: ({ id, uuid, chat_channel_id }, { server }) =>
        feedOf(server).tell(chat_channel_id, 'message', () => ({ id, uuid, chat_channel_id, is_active: 0 })),
    },
    'Core.ChatChannel': {
      afterSave: ({ id }, { server }) => feedOf(server).tell(id, 'channel', () => server.records('Core.ChatChannel').get(id)),
    },
    'Core.ChatChannelParticipant': {
      afterSave({ id }, { server }) {
        const row = server.records('Core.ChatChannelParticipant').get(id);
        // The participant is passed as `leaver` because their membership may just have become
        // inactive, and the feed's query would then leave them out of the audience.
        feedOf(server).tell(row.chat_channel_id, 'membership', () => row, row.participant_id);
      },
      afterDelete: (row, { server }) =>
        feedOf(server).tell(row.chat_channel_id, 'membership', () => ({ ...row, is_active: 0 }), row.participant_id),
    },
  },
  sockets: { '/examples/chat/feed': (socket, server) => feedOf(server).take(socket) },
  routes(server) {
    server.app.post('/examples/chat/ticket', c => c.json({ ticket: feedOf(server).ticketFor(server.signedIn(c).session!) }));
    server.app.post('/examples/chat/enter', c => c.json(enter(c, server)));
    server.app.post('/examples/chat/direct', async c => c.json({ id: directChannel(c, server, (await bodyOf(c)).participant_id) }));
  },
  seed,
};

/** Everybody who is signed in may chat here: their participant is made at their first visit. */
function enter(c: Context, server: Server) {
  const { member, name } = server.signedIn(c);
  if (!member) throw new Problem(403, 'The chat is for members.');
  const all = server.records('Core.ChatParticipant');
  const first = name.toLowerCase().match(/[a-z0-9]+/)?.[0] ?? 'member';
  // "Priya Nair" becomes `priya`, or `priya7` for member 7 if `priya` is taken. A name without a
  // Latin letter or digit becomes `member`.
  const screen_name = all.first({ screen_name: first }) ? `${first}${member}` : first;
  const { id, is_active } = all.first({ member_id: member }) ?? all.save({ member_id: member, screen_name, ...firstSettings });
  if (!is_active) throw new Problem(403, 'Your chat has been switched off.');
  return server.callerOf(c).records('Core.ChatParticipant').get(id, 'member_id');
}

/** The id of the channel of these two people, found or made. */
function directChannel(c: Context, server: Server, participant: unknown): number {
  const { database } = server;
  const [own] = database.column(sql`SELECT * FROM ${identityOf(server.signedIn(c).member)}`);
  if (!own) throw new Problem(403, 'You are not in the chat.');
  // The set folds the pair into one id when somebody picks themselves. Sorting makes the channel's
  // name the same whoever of the two starts it.
  const pair = [...new Set([own, participant].map(id => server.callerOf(c).records('Core.ChatParticipant').get(id).id))].sort(
    (a, b) => a - b,
  );
  // For the pair 3 and 8, a channel of 3 and 8 has count 2 and minimum 1, so it matches. One of 3
  // and 9 has minimum 0, and one of 3, 8 and 9 has count 3, so neither does.
  const [known] = database.column(sql`
    SELECT chat_channel_id FROM ${memberships()} WHERE chat_channel_id IN (SELECT id FROM ${channels()} WHERE type = 'direct' AND is_active)
    GROUP BY chat_channel_id HAVING count(*) = ${pair.length} AND min(participant_id IN ${pair})`);
  const name = pair.map(id => `@${server.records('Core.ChatParticipant').get(id).screen_name}`).join(', ');
  return known ?? server.records('Core.ChatChannel').store({ name, type: 'direct', participants: pair });
}
