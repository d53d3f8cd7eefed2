/*
 * Puts one channel's conversation together and wires its parts to each other. The message list and
 * the composer are made once as fields, so a redraw of the template places the same two views
 * again. Choices in a row's menu reach the composer through the list's edit and remove callbacks,
 * and a "trigger:editing" from the composer marks a row in the list. Whether the current
 * participant still belongs to the channel decides if the composer shows, where focus goes and
 * whether pasted files are taken.
 */
import { html, nothing } from 'lit-html';
import { busy, reportFailure, View } from '../../views';
import type { ChatActions } from '../component';
import type { Conversation } from '../host';
import { displayNameOf, faceOf, hasLeft, isPerson, participantsOf, tagOf, type Message } from '../records';
import { ComposerView } from './composer';
import { ChatMessagesMessageCollectionView } from './message-list';
import { ChatMessagesParticipantsView } from './participants';
import { chatAvatar } from './parts';

export interface InConversation {
  chat: ChatActions;
  conversation: Conversation;
}

/** One conversation: its header with the participants, its messages and the composer. */
export class ChatMessagesLayoutView extends View<InConversation> {
  static override tag = 'section';
  static override className = 'veska-chat-messages';

  private readonly composer = new ComposerView({ ...this.options });
  readonly list = new ChatMessagesMessageCollectionView({
    ...this.options,
    edit: (message: Message) => this.composer.editMessageRelative(message),
    remove: (message: Message) => this.composer.deleteMessageRelative(message),
  });

  override template() {
    const { chat, conversation } = this.options;
    const { channel } = conversation;
    const face = faceOf(channel, chat.currentParticipant);
    // Hidden, not left out: the composer stays in the template for outsiders too. As this runs
    // with the template, a redraw after a change of the channel or its participants is what shows
    // or hides it.
    this.composer.el.hidden = !this.isMember;
    return html`
      <header>
        ${chatAvatar(face)}<h2 tabindex="-1">${isPerson(face) ? displayNameOf(face) : tagOf(face)}</h2>
        ${channel.get('type') === 'direct' ? nothing : this.place('participants', () => new ChatMessagesParticipantsView({ ...this.options }))}
      </header>
      ${this.place('list', () => this.list)}
      ${this.place('composer', () => this.composer)}
      ${this.isMember ? nothing : this.outsider()}`;
  }

  override onShow() {
    const { channel } = this.options.conversation;
    this.listenTo(channel, 'change', this.redraw);
    this.listenTo(participantsOf(channel), 'sync', this.redraw);
    this.listenTo(this.composer, 'trigger:editing', (message?: Message) => this.list.markActive(message));
    this.on('trigger:askForFileUpload', () => this.composer.askForFileUpload());
    // Bound to the signal because the document outlives this view; a closed conversation would
    // otherwise go on taking pasted files.
    document.addEventListener('paste', event => this.onPaste(event), { signal: this.signal });
    // On a phone the keyboard would cover what the person came to read.
    const canType = this.isMember && matchMedia('(pointer: fine)').matches;
    // The heading can take focus from a script because the template gives it tabindex -1.
    (canType ? this.composer : this.el.querySelector('h2')!).focus();
  }

  private get isMember() {
    const { chat, conversation } = this.options;
    return !hasLeft(conversation.channel, chat.currentParticipant.id);
  }

  private outsider() {
    const { chat, conversation } = this.options;
    // Messages are fetched after the join has succeeded. If it rejects, the fetch is skipped and
    // the rejection goes to busy.
    const join = (event: Event) => busy(event, () => chat.addParticipant().then(() => chat.fetchMessages(conversation.channel)));
    return html`<p class="veska-chat-note outsider">You are no longer in this channel.
      ${conversation.channel.get('type') === 'public' ? html`<button type="button" class="button small" @click=${join}>Join again</button>` : nothing}</p>`;
  }

  private onPaste(event: ClipboardEvent) {
    // clipboardData may be null; the empty defaults then end in the early return below.
    const { files = [], types = [] } = event.clipboardData ?? {};
    // Spreadsheets and word processors add a picture to the text that is copied from them.
    const isText = types.includes('text/plain') && types.includes('text/html');
    // Copied spreadsheet cells with a picture carry both text types, so the browser pastes them as
    // usual. A screenshot brings a file without them and goes on to addFiles.
    if (!files.length || isText || !this.isMember) return;
    event.preventDefault();
    event.stopPropagation();
    this.options.chat.addFiles([...files], { arePasted: true }).catch(reportFailure);
  }
}
