import { isPerson, type Channel, type ChatComponent, type Conversation, type Participant } from '../../lib/chat';
import { action, listOf, recordOf, unlessMissing, type Query } from '../../lib/data';
import type { Id } from '../../lib/entity';

const pageSize = 50;
const quietly = { suppressSpinner: true };
const directChannel = action<{ participant_id?: Id }, { id: Id }>({ path: '/examples/chat/direct' });

/** Fetches conversations for the chat. Pages are cut by id, so messages that arrive meanwhile shift nothing. */
export class Conversations {
  /** The channels in which something has happened since their messages were last asked for. */
  readonly stale = new Set<Id | undefined>();
  private olderPages = new WeakMap<Conversation, Promise<Conversation>>();

  constructor(private readonly chat: ChatComponent) {}

  async open(target: Channel | Participant): Promise<Conversation> {
    const { id } = isPerson(target) ? await directChannel({ participant_id: target.id }) : target;
    this.stale.delete(id);
    const [channel, page] = await Promise.all([fetchChannel(id), fetchPage(id)]);
    return { channel, messages: listOf('Core.ChatMessage', page.rows), hasMore: page.hasMore };
  }

  /** Scrolling asks many times for the same page. */
  addOlderPage() {
    const open = this.chat.conversation!;
    if (!this.olderPages.has(open))
      this.olderPages.set(
        open,
        addOlderPage(open).finally(() => this.olderPages.delete(open)),
      );
    return this.olderPages.get(open)!;
  }

  /** What is true now of the open conversation: its channel, unless that has become unreadable, and its messages with the deleted ones. */
  async fetchAgain({ channel: { id }, messages }: Conversation) {
    const where = { chat_channel_id: id, id: Number(messages.at(0)?.id ?? 1) - 1 };
    const [channel, present] = await Promise.all([
      fetchChannel(id).catch(unlessMissing),
      fetchMessages({ where, params: { date_flag: 'greater' } }),
    ]);
    return { channel, messages: present };
  }
}

async function addOlderPage({ channel, messages, hasMore }: Conversation): Promise<Conversation> {
  const page = hasMore ? await fetchPage(channel.id, messages.at(0)?.id) : undefined;
  if (page) messages.add(page.rows, { at: 0 });
  return { channel, messages, addToExistingCollection: true, hasMore: page?.hasMore };
}

const fetchChannel = (id?: Id) => recordOf('Core.ChatChannel', { id }).fetch({ expand: ['avatar', 'participants.member_id'] }, quietly);

async function fetchPage(chat_channel_id?: Id, before?: Id) {
  const where = { chat_channel_id, is_active: 1, id: before };
  const newestFirst = await fetchMessages({ where, direction: 'DESC', params: { limit: pageSize + 1 } });
  return { rows: newestFirst.slice(0, pageSize).reverse(), hasMore: newestFirst.length > pageSize };
}

const fetchMessages = async (query: Query<'Core.ChatMessage'>) =>
  (await listOf('Core.ChatMessage').fetch({ sort: 'id', expand: ['file', 'chat_participant_id.member_id'], ...query }, quietly)).models;
