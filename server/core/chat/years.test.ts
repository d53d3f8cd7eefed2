/*
 * Plays chat events as three people against the server and keeps a ledger of its own beside it. A
 * step sends its request first and then notes the outcome in `channels`, so the ledger holds what
 * should be true without asking the server. The truth at the end compares the messages each person
 * can read with the words the ledger says are open to them.
 */
import { entityOf, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { testYears } from '../../testing/years';
import { corporate, halfYear, removeAll, resident, Site, staff } from '../testing/site';

/**
 * The test's own picture of an open channel. `owner` stays the login of whoever opened it, even
 * after they leave, and people who left or were removed keep their entry in `members`.
 */
interface Channel {
  id: number;
  isPublic: boolean;
  owner: string;
  /** By login, everybody who has ever been there, with the id of their membership. */
  members: Map<string, { id: number; standing: 'in' | 'left' | 'kicked' }>;
  /**
   * Words that were taken back are removed from here. The id is kept so that a later step can
   * address the message.
   */
  words: { id: number; by: string; word: string }[];
}

const people = [resident, staff, corporate];
const addressOf = (kind: 'Channel' | 'ChannelParticipant' | 'Message') => entityOf(`Core.Chat${kind}` as EntityName).urls.front;

class Chat extends Site {
  readonly channels: Channel[] = [];
  /**
   * Maps a login to the id of its chat participant, found through the user's `member_id`.
   * Memberships and messages are sent with this id, while the ledger goes by login.
   */
  readonly participants = new Map(
    people.map(email => {
      const { member_id } = this.server.records('Core.User').first({ email })!;
      return [email, this.server.records('Core.ChatParticipant').first({ member_id })!.id as number];
    }),
  );

  person = () => this.pick(people);
  channel = () => this.pick(this.channels);
  /**
   * Those who left or were kicked are still in the map, so they are filtered out here.
   */
  in = ({ members }: Channel) => [...members].flatMap(([email, { standing }]) => (standing === 'in' ? email : []));

  /**
   * Creating a channel and joining it are two requests. The channel goes into the ledger in
   * between, because `letIn` records the owner's membership there.
   */
  async open() {
    const [email, isPublic] = [this.person(), !!this.below(2)];
    const { id } = await this.ask(email, 'POST', addressOf('Channel'), { name: this.word(), type: isPublic ? 'public' : 'private' });
    this.channels.push({ id, isPublic, owner: email, members: new Map(), words: [] });
    await this.letIn(this.channels.at(-1)!, email, email, { is_owner: 1, is_admin: 1 });
  }
  /**
   * Somebody who was there before gets their old membership switched on again by its id, and
   * others get a new one. `rights` count only for a new membership. Nothing is sent for somebody
   * who is already in.
   */
  async letIn(channel: Channel, email: string, by: string, rights = {}) {
    const known = channel.members.get(email);
    if (known?.standing === 'in') return;
    const membership = { chat_channel_id: channel.id, participant_id: this.participants.get(email), is_active: 1, ...rights };
    const { id } = known
      ? await this.ask(by, 'PUT', `${addressOf('ChannelParticipant')}/${known.id}`, { is_active: 1 })
      : await this.ask(by, 'POST', addressOf('ChannelParticipant'), membership);
    channel.members.set(email, { id, standing: 'in' });
  }
  /**
   * A kicked person does not try to come back alone, so the step then does nothing. `invite` has
   * no such check: the owner can let them in again.
   */
  async join() {
    const [email, channel] = [this.person(), this.pick(this.channels.filter(({ isPublic }) => isPublic))];
    if (channel.members.get(email)?.standing !== 'kicked') await this.letIn(channel, email, email);
  }
  async invite() {
    const channel = this.pick(this.channels.filter(channel => this.ownerOf(channel)));
    await this.letIn(channel, this.person(), this.ownerOf(channel)!);
  }
  /** Nobody, once the owner has left. */
  ownerOf = (channel: Channel) => this.in(channel).find(email => email === channel.owner);
  /**
   * Leaving and being removed send the same request. Who sends it makes the difference, and it
   * matters later: a public channel stays readable to those who left, but not to those who were
   * kicked.
   */
  async end(channel: Channel, email: string, by: string) {
    const membership = channel.members.get(email)!;
    await this.ask(by, 'PUT', `${addressOf('ChannelParticipant')}/${membership.id}`, { is_active: 0 });
    membership.standing = email === by ? 'left' : 'kicked';
  }
  async write() {
    const channel = this.channel();
    const [by, word] = [this.pick(this.in(channel)), this.word()];
    const message = { chat_channel_id: channel.id, chat_participant_id: this.participants.get(by), message: word };
    const { id } = await this.ask(by, 'POST', addressOf('Message'), message);
    channel.words.push({ id, by, word });
  }
}

testYears('a chat lives through half a year', {
  Ledger: Chat,
  ...halfYear,
  fill: site => removeAll(site, 'Core.ChatChannel'),
  first: ['somebody opens a channel'],
  stepsEach: 20,

  steps: {
    'somebody opens a channel': chat => chat.open(),
    'somebody joins a public channel': chat => chat.join(),
    'somebody else joins one': chat => chat.join(),
    'the owner lets somebody in': chat => chat.invite(),
    'the owner lets somebody else in': chat => chat.invite(),
    // This can be the owner too. `ownerOf` then finds nobody, and the owner's steps pass the
    // channel over unless the owner joins it again.
    async 'somebody leaves'(chat) {
      const channel = chat.channel();
      const email = chat.pick(chat.in(channel));
      await chat.end(channel, email, email);
    },
    async 'the owner removes somebody'(chat) {
      const channel = chat.pick(chat.channels.filter(channel => chat.ownerOf(channel)));
      const owner = chat.ownerOf(channel)!;
      // The owner is left out of the choice, since ending their own membership would count as
      // leaving.
      await chat.end(channel, chat.pick(chat.in(channel).filter(email => email !== owner)), owner);
    },
    'somebody writes': chat => chat.write(),
    'somebody answers': chat => chat.write(),
    async 'somebody takes a message back'(chat) {
      const channel = chat.channel();
      // The sender must still be in the channel, because the `chatWriter` scope covers a person's
      // messages only in channels they have joined.
      const { id, by, word } = chat.pick(channel.words.filter(one => chat.in(channel).includes(one.by)));
      await chat.ask(by, 'PUT', `${addressOf('Message')}/${id}`, { is_active: 0 });
      channel.words = channel.words.filter(one => one.word !== word);
    },
    // Messages are readable only in active channels, so closing one hides its words from all.
    // Dropping it from the ledger makes the expected words vanish as well.
    async 'a channel is closed'(chat) {
      const channel = chat.pick(chat.channels.filter(channel => chat.ownerOf(channel)));
      await chat.ask(chat.ownerOf(channel), 'PUT', `${addressOf('Channel')}/${channel.id}`, { is_active: 0 });
      chat.channels.splice(chat.channels.indexOf(channel), 1);
    },
  },

  truths: {
    // Returns two objects keyed by login, what was read and what should be. Both lists are sorted,
    // so the order of messages plays no part.
    async 'the words in a channel are read by its members, and in a public one by all whom nobody has removed'(chat) {
      const [read, known]: Row[] = [{}, {}];
      for (const email of people) {
        const messages: Row[] = await chat.ask(email, 'GET', `${addressOf('Message')}?sort=id`);
        read![email] = messages.flatMap(({ message }) => message ?? []).sort();
        const open = chat.channels.filter(({ isPublic, members }) => {
          const standing = members.get(email)?.standing;
          // Somebody who was never there has no standing, which is not 'kicked', so a public
          // channel is open to them. A private one needs 'in'.
          return standing === 'in' || (isPublic && standing !== 'kicked');
        });
        known![email] = open.flatMap(({ words }) => words.map(({ word }) => word)).sort();
      }
      return [read, known];
    },
  },
});
