/*
 * Draws one message as a list item and renders it again just when something it shows has changed.
 * A render notes the time, the sender's state and the compact form it used, and the follow methods
 * compare the present values with that note. The element's class name is built apart from the
 * template, so a mark can change without a render. Whether the header is dropped depends on the
 * message above, so a row has to be told when its upper neighbour changes.
 */
import copy from '@tabler/icons/outline/copy.svg?raw';
import link from '@tabler/icons/outline/link.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import { copyText } from '../../../platform/clipboard';
import { compareIds } from '../../entity';
import { fileAddress } from '../../files';
import { stringContainsEmojis } from '../../text';
import { reportFailure, View } from '../../views';
import { checkIfShouldCompact, getMessageTime, parseAndFormatMessage, plainTextOf } from '../formatting';
import { carriesFile, displayNameOf, hasLeft, holds, menuTitleOf, participantsOf, tagOf, type Message } from '../records';
import type { InConversation } from './conversation';
import { chatAvatar, classes, menuButton, openMenu } from './parts';

/**
 * A row carries out neither action itself; it hands its message to whoever made the list.
 */
export interface MessageOptions extends InConversation {
  edit(message: Message): unknown;
  remove(message: Message): unknown;
}

export class ChatMessagesMessageItemView extends View<MessageOptions & { model: Message; previous?: Message }> {
  static override tag = 'li';

  /**
   * Kept here because afterRender builds the class name anew and would otherwise drop them.
   */
  private marks = { active: false, focused: false };
  /** The message that stands above. */
  private previous = this.options.previous;
  /** What was last drawn of the things that change without the message. */
  private drawn = { time: '', sender: '', isCompact: false };

  override template() {
    const { model, isCompact } = this;
    const { outbox } = this.options.chat;
    // Has to come before the header is built, which takes its time from this note. Later
    // comparisons are then with what the page really shows.
    this.drawn = { time: getMessageTime(model), sender: this.senderState, isCompact };
    return html`
      ${isCompact ? nothing : this.header()}
      <div class=${classes({ content: true, 'veska-has-emoji': stringContainsEmojis(plainTextOf(model)) })}
        @click=${this.onMentionClicked}>${parseAndFormatMessage(model)}</div>
      ${this.isSystem ? nothing : menuButton('Message menu', this.openMenu)}
      ${outbox.hasFailed(model) ? html`<button type="button" class="resend" @click=${() => outbox.send(model)}>Not sent. Send again</button>` : nothing}`;
  }

  override afterRender() {
    const { model } = this;
    // Replaces the whole class name: a class put on this element by other code is gone after the
    // next mark.
    this.el.className = classes({
      'veska-chat-messages-list-item': true,
      'current-participant': this.isOwn,
      'message-unsent': model.isNew(),
      'compact-header': this.drawn.isCompact,
      system: this.isSystem,
      inactive: !this.isSystem && !this.isSenderActive,
      edited: model.get('created') !== model.get('modified'),
      ...this.marks,
    });
  }

  /**
   * Merges, so setting active leaves focused as it was. The row is returned so that a caller can
   * go straight on to its element and scroll to it.
   */
  mark(marks: Partial<typeof this.marks>) {
    Object.assign(this.marks, marks);
    this.afterRender();
    return this;
  }

  /** Tells the row which message stands above it now. */
  follow(previous?: Message) {
    // When older messages are put above, most rows keep their neighbour and stop here. The row
    // that used to be first now has one, and may lose its header.
    if (previous === this.previous) return;
    this.previous = previous;
    if (this.isCompact !== this.drawn.isCompact) this.render();
  }

  followSender() {
    if (this.senderState !== this.drawn.sender) this.render();
  }

  followClock() {
    // A compact row shows no time, so the passing minutes cannot make it stale.
    if (!this.drawn.isCompact && getMessageTime(this.model) !== this.drawn.time) this.render();
  }

  private header() {
    const { sender, tag } = this;
    return html`
      ${this.isSystem ? nothing : chatAvatar(sender, 'small')}
      <header>
        ${sender ? html`<b>${displayNameOf(sender)}</b>` : nothing}
        ${tag ? html`<span>${tag}</span>` : nothing}
        <time>${this.drawn.time}</time>
      </header>`;
  }

  private get isCompact() {
    return !this.isSystem && checkIfShouldCompact(this.model, this.previous);
  }
  private get isSystem() {
    // Without a participant id it is a system message, drawn without avatar and menu and kept out
    // of the compact form.
    return !this.model.get('chat_participant_id');
  }
  private get isOwn() {
    return compareIds(this.model.get('chat_participant_id'), this.options.chat.currentParticipant.id);
  }
  /** Somebody who was taken out of the channel is no longer listed there, but their messages still need their name. */
  private get sender() {
    const { model, options } = this;
    const listed = participantsOf(options.conversation.channel).get(model.get('chat_participant_id'));
    return listed ?? model.related('chat_participant_id') ?? undefined;
  }
  private get isSenderActive() {
    return holds(this.sender?.related('chat_channel_participant'), 'is_active');
  }
  /** People write their real names themselves. Of two alike the screen name says who wrote: nobody else can have it. */
  private get tag() {
    const { sender, options } = this;
    if (!sender) return '';
    const name = displayNameOf(sender);
    const { models } = participantsOf(options.conversation.channel);
    return models.some(one => displayNameOf(one) === name && !compareIds(one.id, sender.id)) ? `@${tagOf(sender)}` : '';
  }
  private get senderState() {
    // A single string to compare in followSender. The tag is part of it, so a namesake who joins
    // makes the rows already drawn show theirs.
    return `${this.sender && displayNameOf(this.sender)} ${this.tag} ${this.isSenderActive}`;
  }

  private openMenu(event: Event) {
    const { model, sender, isOwn } = this;
    const { chat, conversation } = this.options;
    // Editing needs an own message without a file and an author who is still in the channel.
    // Deleting asks for ownership alone.
    const canEdit = isOwn && !carriesFile(model) && !hasLeft(conversation.channel, chat.currentParticipant.id);
    // May be missing. The assertion in "Copy URL" holds because that entry is offered just when
    // the file has an id. The address is resolved against the page's, so that a relative one still
    // works where it is pasted.
    const file = model.related('file');
    openMenu(event, sender && menuTitleOf(sender), [
      { picture: copy, label: 'Copy plain text', run: () => copyText(plainTextOf(model)) },
      { picture: link, label: 'Copy URL', when: !!file?.id, run: () => copyText(new URL(fileAddress(file!), location.href).href) },
      { picture: pencil, label: 'Edit', when: canEdit, run: () => this.options.edit(model) },
      { picture: trash, label: 'Delete', when: isOwn, run: () => this.options.remove(model) },
    ]);
  }

  private onMentionClicked(event: Event) {
    // The click may land on an element inside the mention, so the search goes outwards. Clicks
    // elsewhere keep their default, such as following a link.
    const mention = (event.target as Element).closest<HTMLElement>('.mention');
    if (!mention) return;
    event.preventDefault();
    const { chat, conversation } = this.options;
    const { participantScreenname, channelName } = mention.dataset;
    // Looked up among this channel's participants: a name that is not listed, like one's own,
    // opens nothing.
    const person = participantsOf(conversation.channel).models.find(one => tagOf(one) === participantScreenname);
    if (person && !compareIds(person.id, chat.currentParticipant.id)) chat.fetchMessages(person).catch(reportFailure);
    // A mention of the channel that is already open does nothing.
    if (channelName && channelName !== tagOf(conversation.channel)) chat.fetchChannelByName(channelName).catch(reportFailure);
  }
}
