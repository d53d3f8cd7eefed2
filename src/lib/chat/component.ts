import { Emitter, quietly, recordOf } from '../data';
import { compareIds, generateUuid, isOn, timestampOf, type Id } from '../entity';
import { getLogger } from '../log';
import { escape } from '../text';
import { dialog, reportFailure, showMessage, whileUnderWay } from '../views';
import { readAttachments } from './attachments';
import { loadEmoji } from './emoji';
import { followFeed } from './feed';
import { storedTextOf } from './formatting';
import { channelNamed, type ChannelKind, type Group } from './groups';
import type { ChatHost, Conversation } from './host';
import { Outbox } from './outbox';
import { enlist, holds, isLeftBehind, membershipOf, owning, participantsOf, tagOf } from './records';
import type { Channel, Membership, Message, Target } from './records';
import { ChannelCreateView } from './views/channel-create';
import { ChatLayoutView } from './views/layout';
import { UniversalSearchView } from './views/universal-search';

interface HalfWritten {
  text: string;
  /** The message that was being edited, and what had been written before that. */
  edited?: Message;
  draft: string;
}

/**
 * A whole chat in a region of its host. The host delivers conversations and names the socket that tells what happens elsewhere;
 * the chat saves what its user makes. Its views call it directly.
 */
export class ChatComponent {
  /** For the host: "trigger:changed:channel" (channel), "trigger:changed:messages:scroll" (pixels from the end), "trigger:scroll:bottom". */
  readonly vent = new Emitter();
  readonly outbox = new Outbox();
  /** What was being written when its conversation was left, by the id of the channel. */
  readonly halfWritten = new Map<unknown, HalfWritten>();
  options!: ChatHost;
  /** The open conversation. */
  conversation?: Conversation;
  private chatView?: ChatLayoutView;
  /** Counts what was asked to be shown, so that a late answer loses. */
  private turn = 0;

  get currentParticipant() {
    return this.options.currentParticipant;
  }
  get currentChannel() {
    return this.conversation?.channel;
  }

  show(options: ChatHost) {
    this.options = options;
    if (!this.currentParticipant.id) options.fetchCurrentParticipant();
    options.tileRegion.reset();
    options.tileRegion.show((this.chatView = new ChatLayoutView({ chat: this })));
    const restore = () => this.outbox.restore(this.currentParticipant);
    this.chatView.listenTo(this.currentParticipant, 'change:id', restore);
    restore();
    if (options.feed) followFeed(this, options.feed, this.chatView);
    loadEmoji().then(
      () => this.vent.trigger('trigger:emoji:loaded'),
      problem => getLogger('VESKA.Chat').warn('The emoji could not be loaded', problem),
    );
  }

  labelOf(group: Group) {
    return this.options[`${group}ChannelLabel`];
  }

  /** "Groups" gives "Group". */
  kindLabelOf(kind: ChannelKind) {
    return this.labelOf(kind).replace(/s$/, '');
  }

  /**
   * Opens a conversation, joining its channel where the user has never been in it. A private one takes an invitation.
   * With 1, adds an older page to the open conversation.
   */
  async fetchMessages(target: Target, pageIncrement?: 1) {
    const turn = pageIncrement ? this.turn : ++this.turn;
    if (!pageIncrement) this.vent.trigger('trigger:ask:channel');
    const answer = await this.options.fetchMessages(target, pageIncrement);
    const { channel, messages, addToExistingCollection, hasMore } = answer;
    messages.remove(messages.models.filter(message => !isOn(message.get('is_active'))));
    if (turn !== this.turn) return messages;
    if (addToExistingCollection) {
      if (this.conversation?.messages === messages) this.conversation.hasMore = hasMore;
      this.vent.trigger('trigger:page:loaded');
      return messages;
    }
    if (!channel.related('participants')?.get(this.currentParticipant.id)) {
      if (channel.get('type') === 'private' && !isLeftBehind(channel)) {
        showMessage('message', `#${tagOf(channel)} is private. Ask somebody in it to invite you.`);
        return messages;
      }
      await this.addParticipant(channel);
    }
    if (turn === this.turn) this.showConversation(answer);
    return messages;
  }

  async fetchChannelByName(name: string) {
    const channel = await channelNamed(name);
    if (channel.id) await this.fetchMessages(channel);
    else showMessage('message', `There is no channel #${name} that you can open.`);
  }

  /** A list takes the place of the conversation, also of one that is still on its way. */
  closeConversation() {
    this.turn++;
    this.conversation = undefined;
  }

  /** Makes a person a member, or brings a former one back. */
  async addParticipant(channel = this.currentChannel, person = this.currentParticipant) {
    if (!channel) throw new Error('There is no channel to join');
    const former = membershipOf(channel, person.id);
    if (holds(former, 'is_active')) return;
    if (former) return this.changeMembership(channel, former, { is_active: 1 });
    const roles = isLeftBehind(channel) ? owning : {};
    const values = { is_active: 1, participant_id: person.id, chat_channel_id: channel.id, ...roles } as const;
    enlist(channel, person, await recordOf('Core.ChatChannelParticipant', values).save());
  }

  async changeMembership(channel: Channel, membership: Membership, flags: Parameters<Membership['update']>[0]) {
    await membership.update(flags);
    participantsOf(channel).trigger('sync');
  }

  addMessage(text: string, channelId = this.currentChannel?.id, senderId = this.currentParticipant.id) {
    if (channelId && senderId) this.send({ message: storedTextOf(text) }, channelId, senderId);
  }

  /** One message a file. They go to the channel that was open when they were chosen. */
  async addFiles(files: readonly File[], options?: { arePasted: boolean }) {
    const [channelId, senderId] = [this.currentChannel?.id, this.currentParticipant.id];
    if (!channelId || !senderId) return;
    for (const _file of await readAttachments(files, options))
      this.send({ message: escape(_file.name), file: 0, _file }, channelId, senderId);
  }

  async editMessage(message: Message, text: string) {
    await this.changeMessage(message, { message: storedTextOf(text) });
  }

  async deleteMessage(message: Message) {
    if (this.outbox.wasRefused(message)) this.outbox.drop(message);
    else await this.changeMessage(message, { is_active: 0 });
    this.conversation?.messages.remove(message);
  }

  showCreateChannel(kind: ChannelKind, name = '') {
    const channelLabel = this.kindLabelOf(kind);
    const model = recordOf('Core.ChatChannel', { is_active: 1, type: kind, name });
    const view = new ChannelCreateView({ model, channelLabel, owner: this.currentParticipant });
    const opened = dialog({ title: `Create ${channelLabel}`, showClose: true, buttons: false, view });
    view.on('trigger:channel:create', (channel: Channel) => {
      opened.close();
      this.fetchMessages(channel).catch(reportFailure);
    });
  }

  /** Asks for a person, and opens the conversation with them. */
  showCreateDirectChannel(name = '') {
    this.universalSearch(name, person => this.fetchMessages(person), 'participants');
  }

  async deleteChannel(channel: Channel) {
    const saved = channel.update({ is_active: 0 });
    await saved;
    this.removeChannel(channel);
    this.options.onChannelDeleted?.(saved, channel);
  }

  /** Opens the search dialog, and calls back with what is chosen there: the dialog, its view and its list are nobody else's to use. */
  universalSearch(query: string, onSelected: (target: Target) => unknown, type?: 'participants') {
    const view = new UniversalSearchView({ initialSearchQuery: query, type });
    const opened = dialog({ title: 'Universal Search', showClose: true, buttons: false, view });
    view.on('trigger:selected', (target: Target) => {
      opened.close();
      Promise.resolve(onSelected(target)).catch(reportFailure);
    });
  }

  // The live feed: the host, or `followFeed` in its place, calls the rest with what has happened elsewhere.

  appendMessage(message: Message) {
    if (!this.conversation || this.listed(message)) return;
    this.conversation.messages.add(message);
    this.chatView?.scrollToMessage();
  }

  /** A message that has been deleted leaves the list. */
  updateMessage(message: Message) {
    const listed = this.listed(message);
    if (!listed) return;
    this.outbox.drop(listed.set(message.attributes, { fromServer: true }));
    if (!isOn(listed.get('is_active'))) this.conversation!.messages.remove(listed);
  }

  /** Closes the conversation if it is this channel's, and returns the channel that was open. */
  removeChannel(channel: Channel) {
    const open = compareIds(this.currentChannel?.id, channel.id) ? this.currentChannel : undefined;
    if (open) this.chatView?.showGroup();
    if (!isOn(channel.get('is_active'))) this.halfWritten.delete(channel.id); // Nobody can come back to it.
    return open;
  }

  async addChannelParticipant(membership: Membership) {
    const channel = this.channelOf(membership);
    if (!channel || this.updateChannelParticipant(membership)) return;
    const person = await recordOf('Core.ChatParticipant', { id: membership.get('participant_id') }).fetch(
      { expand: ['member_id'] },
      quietly,
    );
    enlist(channel, person, membership);
  }

  /** Returns the person, if they are listed in the open channel. */
  updateChannelParticipant(membership: Membership, values = membership.attributes) {
    const channel = this.channelOf(membership);
    const person = channel && participantsOf(channel).get(membership.get('participant_id'));
    person?.related('chat_channel_participant')?.set(values, { fromServer: true });
    if (person) participantsOf(channel).trigger('sync');
    return person;
  }

  /** The person stays listed, since their messages still need their name. */
  removeChannelParticipant(membership: Membership) {
    return this.updateChannelParticipant(membership, { is_active: 0 });
  }

  /** Fetches the list on screen again, for its last messages. */
  refreshGroup() {
    this.chatView?.refreshGroup();
  }

  scrollToMessage(message?: Message) {
    this.chatView?.scrollToMessage(message);
  }

  private showConversation(conversation: Conversation) {
    this.conversation = conversation;
    for (const message of this.outbox.waitingFor(conversation.channel)) {
      if (this.listed(message)) this.outbox.drop(message);
      else conversation.messages.add(message);
    }
    this.chatView?.showMessagesView(conversation);
    this.vent.trigger('trigger:changed:channel', conversation.channel);
  }

  /** A message that waits for a connection goes out as it is by then. Of any other, a save that is under way is waited for. */
  private async changeMessage(message: Message, values: Parameters<Message['update']>[0]) {
    if (this.outbox.hasFailed(message)) return this.outbox.send(message.set(values));
    await whileUnderWay(message.update(values)); // Nothing sends it again, as the outbox does with new messages.
    this.outbox.drop(message);
  }

  private send(content: object, chat_channel_id: Id, chat_participant_id: Id) {
    const now = timestampOf();
    const values = { uuid: generateUuid(), is_active: 1, chat_channel_id, chat_participant_id, created: now, modified: now } as const;
    const message = recordOf('Core.ChatMessage', { ...values, ...content });
    if (compareIds(chat_channel_id, this.currentChannel?.id)) this.appendMessage(message);
    this.outbox.send(message);
  }

  private listed(message: Message) {
    const { messages } = this.conversation ?? {};
    return messages?.get(message.id) ?? messages?.models.findLast(other => compareIds(other.get('uuid'), message.get('uuid')));
  }

  private channelOf(membership: Membership) {
    return compareIds(membership.get('chat_channel_id'), this.currentChannel?.id) ? this.currentChannel : undefined;
  }
}

/** What the views may ask of the chat: all but the host's side of it. */
export type ChatActions = Omit<ChatComponent, 'show' | `${'append' | 'update'}Message` | `${string}ChannelParticipant`>;
