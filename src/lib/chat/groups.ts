import { action, listOf, pagedListOf, quietly, recordOf, type AnyPagedList } from '../data';
import type { Row } from '../entity';
import { isOffered, type Participant, type Target } from './records';

export const groups = ['recent', 'private', 'public', 'direct'] as const;
export type Group = (typeof groups)[number];
export type ChannelKind = 'private' | 'public';

/** The channels of a group, or for "direct" the people. The list is empty until it is fetched. */
export function listOfGroup(group: Group, user: Participant): AnyPagedList {
  if (group === 'direct') {
    const people = pagedListOf('Core.ChatParticipant', { mode: 'infinite' });
    return Object.assign(people, { query: { where: { is_active: 1 }, expand: ['member_id'], sort: 'screen_name' } });
  }
  const isRecent = group === 'recent';
  return Object.assign(pagedListOf('Core.ChatChannel', { mode: 'infinite' }), {
    query: {
      where: { is_active: 1, type: isRecent ? null : group, participants: group === 'public' ? null : user.id },
      expand: ['avatar', 'last_message.chat_participant_id', 'last_message.file', ...(isRecent ? ['participants.member_id'] : [])],
      sort: 'modified',
      direction: 'DESC' as const,
    },
  });
}

/** The active people whose names match. */
export async function filterParticipants(text: string): Promise<readonly Target[]> {
  const query = { where: { is_active: 1 }, expand: ['member_id'], params: { CoreChatParticipant_name: text } } as const;
  return (await listOf('Core.ChatParticipant').fetch(query, quietly)).models.filter(isOffered).slice(0, mostSuggested);
}
/** Thousands would take a second to draw. Whoever is not among them is found by another letter. */
const mostSuggested = 50;

/** The active channels whose names match: the public ones, and the private ones of this person. An administrator may read others too. */
export async function filterChannels(name: string, { id }: Participant): Promise<readonly Target[]> {
  const find = (where: object) =>
    listOf('Core.ChatChannel').fetch({ where: { is_active: 1, name, ...where }, expand: ['avatar'] }, quietly);
  const found = await Promise.all([find({ type: 'public' }), find({ type: 'private', participants: id })]);
  return found.flatMap(({ models }) => models);
}

/** The active channel of this name; a record without an id where there is none. */
export const channelNamed = (name: string) => recordOf('Core.ChatChannel').fetch({ where: { is_active: 1, name } });

const search = action<{ query: string; type?: string }, Row[]>({
  path: '/feature/core/core/chatUniversalSearch/',
  method: 'GET',
  ...quietly,
});

export async function searchEverywhere(query: string, type?: 'participants'): Promise<readonly Target[]> {
  const rows = await search({ query, type });
  const found: Target[] = rows.map(row =>
    (row.screen_name ? recordOf('Core.ChatParticipant') : recordOf('Core.ChatChannel')).set(row, { fromServer: true }),
  );
  return found.filter(isOffered);
}
