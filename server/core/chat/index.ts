/*
 * Brings the chat together as one feature of the server: its tables, scopes, entity rules, file
 * guard and routes. The scopes turn a member's number into SQL conditions built from the
 * subqueries in `standing`, so that rights follow the memberships as they are when the query runs.
 * Finer limits on a change come from the rules under `entities`.
 */
import type { EntityName } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import type { Scope } from '../../records';
import { sql, type Sql } from '../../sql';
import { channelRules, membershipRules } from './channels';
import { guardFile } from './files';
import { messageRules, takeRepeatedMessages } from './messages';
import { leaveChat, participantRules, serveUniversalSearch } from './participants';
import { channels, identityOf, joinedBy, memberships, openTo, standingTables } from './standing';

/**
 * The scope looks up its condition by the entity's name, and yields undefined for an entity that
 * has no entry.
 */
const byEntity =
  (conditions: { [Name in EntityName]?: (member: number) => Sql }): Scope =>
  ({ member }, { name }) =>
    conditions[name]?.(member);

export const chat: ServerFeature = {
  tables: standingTables,
  scopes: {
    chatAudience: byEntity({
      'Core.ChatChannel': member => sql`id IN ${openTo(member)}`,
      'Core.ChatChannelParticipant': member => sql`chat_channel_id IN ${openTo(member)}`,
      'Core.ChatMessage': member => sql`is_active AND chat_channel_id IN ${openTo(member)}`,
      'Core.ChatParticipant': member => sql`EXISTS ${identityOf(member)}`,
    }),
    // Without `is_active`, this also matches messages that were switched off, as long as their
    // channel is still open to the member.
    chatAudienceOfDeleted: ({ member }) => sql`chat_channel_id IN ${openTo(member)}`,
    // Who may try. What owners, admins and members may each change, the rules decide.
    chatWriter: byEntity({
      'Core.ChatChannel': member => sql`EXISTS ${identityOf(member)} AND NOT EXISTS (
        SELECT 1 FROM ${memberships()} WHERE chat_channel_id = ${channels()}.id)
        OR id IN (SELECT chat_channel_id FROM ${memberships()} WHERE is_owner AND participant_id IN ${identityOf(member)})`,
      'Core.ChatChannelParticipant': member => sql`participant_id IN ${identityOf(member)} OR chat_channel_id IN ${joinedBy(member)}`,
      'Core.ChatMessage': member => sql`chat_participant_id IN ${identityOf(member)} AND chat_channel_id IN ${joinedBy(member)}`,
    }),
  },
  entities: {
    'Core.ChatChannel': channelRules,
    'Core.ChatChannelParticipant': membershipRules,
    'Core.ChatDevice': { goesWith: ['chat_participant_id'] },
    'Core.ChatMessage': messageRules,
    'Core.ChatParticipant': participantRules,
    'Core.Member': { beforeDelete: leaveChat },
  },
  guardFile,
  routes(server) {
    // Handlers run in the order they are registered. This one passes unknown messages on with
    // `next()`, so it has to come before the handler that stores them.
    takeRepeatedMessages(server);
    serveUniversalSearch(server);
  },
};
