/*
 * Reads chat conversations from the server: the first page, older pages, and a fresh copy of what
 * is already held. Messages are kept oldest first, so the first one held marks where the next
 * older page begins. A person is first turned into a direct channel; after that both kinds of
 * target are read alike.
 */
import { isPerson, type Channel, type Conversation, type Participant } from '../../lib/chat';
import { action, listOf, quietly, recordOf, unlessMissing, type Query } from '../../lib/data';
import type { Id } from '../../lib/entity';

// Pages are cut by id, so messages that arrive meanwhile shift nothing.
const pageSize = 50;
const directChannel = action<{ participant_id?: Id }, { id: Id }>({ path: '/examples/chat/direct' });

export async function openConversation(target: Channel | Participant): Promise<Conversation> {
  const { id } = isPerson(target) ? await directChannel({ participant_id: target.id }) : target;
  const [channel, page] = await Promise.all([fetchChannel(id), fetchPage(id)]);
  return { channel, messages: listOf('Core.ChatMessage', page.rows), hasMore: page.hasMore };
}

/**
 * Puts the older rows in front of the same `messages` list instead of making a new one. When
 * `hasMore` is false nothing is fetched, and it comes back undefined.
 */
export async function addOlderPage({ channel, messages, hasMore }: Conversation): Promise<Conversation> {
  const page = hasMore ? await fetchPage(channel.id, messages.at(0)?.id) : undefined;
  if (page) messages.add(page.rows, { at: 0 });
  return { channel, messages, addToExistingCollection: true, hasMore: page?.hasMore };
}

export async function fetchAgain({ channel: { id }, messages }: Conversation) {
  // One less than the oldest id held, so that "greater" includes that message: holding 41 onwards
  // asks for ids above 40. With none held it asks from 0, which is everything.
  const where = { chat_channel_id: id, id: Number(messages.at(0)?.id ?? 1) - 1 };
  const [channel, present] = await Promise.all([
    fetchChannel(id).catch(unlessMissing),
    fetchMessages({ where, params: { date_flag: 'greater' } }),
  ]);
  return { channel, messages: present };
}

const fetchChannel = (id?: Id) => recordOf('Core.ChatChannel', { id }).fetch({ expand: ['avatar', 'participants.member_id'] }, quietly);

async function fetchPage(chat_channel_id?: Id, before?: Id) {
  const where = { chat_channel_id, is_active: 1, id: before };
  // One row more than a page tells whether older ones exist: 51 rows mean there are, 50 or fewer
  // mean there are not. The extra row is the oldest, so it is cut off before the order is
  // reversed.
  const newestFirst = await fetchMessages({ where, direction: 'DESC', params: { limit: pageSize + 1 } });
  return { rows: newestFirst.slice(0, pageSize).reverse(), hasMore: newestFirst.length > pageSize };
}

const fetchMessages = async (query: Query<'Core.ChatMessage'>) =>
  (await listOf('Core.ChatMessage').fetch({ sort: 'id', expand: ['file', 'chat_participant_id.member_id'], ...query }, quietly)).models;
