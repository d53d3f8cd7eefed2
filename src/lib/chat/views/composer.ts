/*
 * Takes what the user types, picks or attaches in a conversation and hands it to `chat` as a new
 * message, an edit, files or a deletion. The textarea holds the current text; beside it stand the
 * message under edit and the draft put aside for it, and these three have to change together. Text
 * left at destruction waits in `chat.halfWritten` under the channel's id, until `goOn` takes it up
 * when the conversation is opened again or an edit is refused.
 */
import smile from '@tabler/icons/outline/mood-smile.svg?raw';
import clip from '@tabler/icons/outline/paperclip.svg?raw';
import plane from '@tabler/icons/outline/send-2.svg?raw';
import { html, nothing } from 'lit-html';
import { compareIds } from '../../entity';
import { unescape } from '../../text';
import { confirm, debounced, holdWork, icon, isForInputMethod, reportFailure, touch, View } from '../../views';
import type { Emoji } from '../emoji';
import { filterChannels, filterParticipants } from '../groups';
import { carriesFile, tagOf, type Message, type Target } from '../records';
import { ChoicesView } from './choices';
import type { InConversation } from './conversation';
import { EmojiPickerView } from './emoji-picker';

const mentionAtEnd = /([@#])([\w-]+)$/;

/** The line in which messages are written and edited. Raises "trigger:editing" with the message in question, or nothing. */
export class ComposerView extends View<InConversation> {
  static override className = 'veska-chat-messages-input';

  private currentEditing?: Message;
  /** What was being written when an edit began. */
  private draftMessage = '';
  private picker?: EmojiPickerView;
  private isPicking = false;
  private readonly suggestSoon = debounced(this, 500, () => this.suggest());
  private readonly suggestions = new ChoicesView({ label: 'Suggestions', className: 'veska-chat-autocomplete' })
    .on('trigger:selected', (target: Target) => this.selectAutocompleteOption(target))
    .on('change', () => this.redraw());

  override onShow() {
    const { chat, conversation } = this.options;
    this.listenTo(conversation.messages, 'remove', message => message === this.currentEditing && this.keepAsDraft());
    holdWork(this.el, { isNeeded: () => !!this.input.value.trim() });
    // Writing the same text back closes the picker and returns the focus to the field.
    this.el.addEventListener('keydown', ({ key }) => key === 'Escape' && this.isPicking && this.write(this.input.value));
    const onPress = ({ target }: Event) => this.el.contains(target as Node) || this.uncoverMessages();
    document.addEventListener('pointerdown', onPress, { signal: this.signal });
    this.listenTo(chat.vent, 'trigger:edit:refused', this.goOn);
    this.goOn();
  }

  override onDestroy() {
    const { chat, conversation } = this.options;
    const { currentEditing: edited, draftMessage: draft } = this;
    const text = this.input.value;
    // While editing, an emptied field is still worth keeping if a draft lies behind it. Without an
    // edit the draft does not count, since it may be left over from an earlier one.
    if (text.trim() || (edited && draft)) chat.halfWritten.set(conversation.channel.id, { text, edited, draft });
  }

  override template() {
    const { suggestions, picker } = this;
    if (picker) picker.el.hidden = !this.isPicking;
    return html`
      ${this.currentEditing ? html`<p class="editing">Editing your message <button type="button" @click=${this.cancelMessageEdit}>Cancel</button></p>` : nothing}
      <button type="button" class="round" data-action="upload" aria-label="Upload" @click=${this.askForFileUpload}>${icon(clip)}</button>
      <input type="file" multiple hidden @change=${this.onFilesChosen}>
      <span class="veska-input">
        <textarea rows="1" placeholder="Message" aria-label="Message" enterkeyhint="send" aria-autocomplete="list" aria-controls=${suggestions.id}
          aria-activedescendant=${suggestions.activeId} @focus=${this.hidePicker} @input=${this.onInput} @keydown=${this.onMessageKeyDown}></textarea>
      </span>
      <button type="button" class="round" data-action="insert-emoji" aria-label="Emoji" aria-expanded=${this.isPicking}
        @click=${this.onInsertEmojiClicked}>${icon(smile)}</button>
      ${picker ? this.place('picker', () => picker) : nothing}
      <button type="button" class="round send" data-action="send" aria-label="Send" @click=${this.send}>${icon(plane)}</button>
      ${this.place('suggestions', () => suggestions)}`;
  }

  focus() {
    this.input.focus();
  }

  /** Edits a message, or the user's next one in the direction of a step. */
  editMessageRelative(given: Message | -1 | 1) {
    const message = typeof given === 'number' ? this.getMessageRelative(given) : given;
    if (!message) {
      // Stepping down from the newest message of all leaves the edit and brings the draft back. If
      // messages of others follow the edited one, the step does nothing.
      if (given === 1 && this.currentEditing === this.options.conversation.messages.at(-1)) this.cancelMessageEdit();
      return;
    }
    // Taken only on entering the edit: when stepping on from one message to the next, the field
    // holds the text of a message, which would overwrite the draft.
    if (!this.currentEditing) this.draftMessage = this.input.value.trim();
    this.setEditing(message);
    this.write(unescape(message.get('message')));
  }

  async deleteMessageRelative(message = this.currentEditing) {
    if (!message) return;
    this.trigger('trigger:editing', message);
    const isWanted = await confirm('Are you sure you want to delete this message?', { warning: true });
    // Leaving the conversation while the question is open drops the deletion, whatever the answer.
    if (this.isDestroyed) return;
    if (message === this.currentEditing) this.cancelMessageEdit();
    else this.trigger('trigger:editing', this.currentEditing);
    if (isWanted) await this.options.chat.deleteMessage(message);
  }

  /** Takes up what waits in this conversation. What is being written becomes the draft behind it. */
  private goOn() {
    const { chat, conversation } = this.options;
    const { id } = conversation.channel;
    const left = chat.halfWritten.get(id);
    if (!left || this.currentEditing) return;
    chat.halfWritten.delete(id);
    this.draftMessage = left.draft || this.input.value.trim();
    // Prefers the list's own record with this id, because the removal listener and the search for
    // neighbours compare by identity.
    if (left.edited) this.setEditing(conversation.messages.get(left.edited.id) ?? left.edited);
    this.input.value = left.text;
    this.autosizeMessageInput();
    touch(this.input);
  }

  private get input() {
    return this.el.querySelector('textarea')!;
  }

  private getMessageRelative(step: -1 | 1) {
    const { chat, conversation } = this.options;
    const { models } = conversation.messages;
    const isOwn = (message: Message) => compareIds(message.get('chat_participant_id'), chat.currentParticipant.id) && !carriesFile(message);
    // Without an edit the position lies behind the newest message, so a step up finds the user's
    // latest and a step down finds nothing. Editing index 3 of 5, up searches 2 to 0 and down
    // looks at 4.
    const position = this.currentEditing ? models.indexOf(this.currentEditing) : models.length;
    return step < 0 ? models.slice(0, position).findLast(isOwn) : models.slice(position + 1).find(isOwn);
  }

  private setEditing(message?: Message) {
    this.currentEditing = message;
    this.trigger('trigger:editing', message).redraw();
  }

  private cancelMessageEdit() {
    // The draft has to be written back before `setEditing` clears the field tested here. Without
    // an edit the text stays as it is.
    if (this.currentEditing) this.write(this.draftMessage);
    this.setEditing();
  }

  /** The edited message was deleted elsewhere: what was typed would be stored where nobody sees it. */
  private keepAsDraft() {
    // `cancelMessageEdit` would replace the typed text with the draft. Here both stay: draft "a"
    // and edit "b" become two lines, and an empty one adds no line.
    this.input.value = [this.draftMessage, this.input.value].filter(Boolean).join('\n');
    this.autosizeMessageInput();
    this.setEditing();
  }

  private write(text: string) {
    // Setting the value from code raises no input event, so the height and the suggestions must be
    // dealt with here.
    this.input.value = text;
    this.uncoverMessages();
    this.autosizeMessageInput();
    this.focus();
  }

  /** For browsers in which the field does not grow with its text by itself. */
  private autosizeMessageInput() {
    this.input.rows = this.input.value.split('\n').length;
  }

  private send() {
    const { chat } = this.options;
    const text = this.input.value.trim();
    const edited = this.currentEditing;
    // Text and message are read before this, since the next two calls reset them; after an edit
    // the second one puts the draft back into the field. Sending an emptied edit just ends it and
    // leaves the message unchanged.
    this.write('');
    this.cancelMessageEdit();
    if (text && edited) chat.editMessage(edited, text).catch(problem => this.resumeEdit(edited, text, problem));
    else if (text) chat.addMessage(text);
  }

  /** A refused edit keeps what was typed: it waits in its conversation, which may have been left meanwhile, or opened again. */
  private resumeEdit(edited: Message, text: string, problem: unknown) {
    const { halfWritten, vent } = this.options.chat;
    const { id } = this.options.conversation.channel;
    const left = halfWritten.get(id);
    reportFailure(problem);
    if (this.currentEditing || left?.edited) return;
    // Text that was left in the conversation meanwhile becomes the draft behind the edit. If there
    // is none, `goOn` takes what stands in the field instead. A composer open on another channel
    // finds no entry under its own id, and this one goes on waiting.
    halfWritten.set(id, { text, edited, draft: left?.text ?? '' });
    vent.trigger('trigger:edit:refused');
  }

  private onMessageKeyDown(event: KeyboardEvent) {
    if (isForInputMethod(event)) return;
    const { key, ctrlKey, shiftKey } = event;
    // The first entry that applies wins, so Escape closes the suggestions before it cancels an
    // edit. Shift with Enter matches none and makes a new line.
    const actions: [applies: unknown, act: () => unknown][] = [
      [key === 'Escape' && this.suggestions.isOpen, () => this.hideAutocomplete()],
      [key === 'Escape' && this.currentEditing, () => this.cancelMessageEdit()],
      [key === 'Enter' && !shiftKey, () => this.send()],
      [ctrlKey && key === 'ArrowUp', () => this.editMessageRelative(-1)],
      [ctrlKey && key === 'ArrowDown', () => this.editMessageRelative(1)],
      [ctrlKey && key === 'Delete' && this.currentEditing, () => this.deleteMessageRelative().catch(reportFailure)],
    ];
    const act = actions.find(([applies]) => applies)?.[1];
    // The suggestions get the key first: Enter on a highlighted one selects it and sends nothing.
    if (!this.suggestions.press(event)) {
      if (!act) return;
      act();
    }
    event.preventDefault();
    // Keeps a handled Escape from also reaching the listener that `onShow` puts on the whole
    // element.
    event.stopPropagation();
  }

  private onInput() {
    this.autosizeMessageInput();
    if (mentionAtEnd.test(this.input.value)) this.suggestSoon();
    else this.hideAutocomplete();
  }

  private suggest() {
    // Matched again, because the text may have changed during the delay.
    const [, sign, fragment] = mentionAtEnd.exec(this.input.value) ?? [];
    if (fragment)
      void this.suggestions.fill(
        sign === '@' ? filterParticipants(fragment) : filterChannels(fragment, this.options.chat.currentParticipant),
      );
  }

  /** The suggestions and the emoji lie over the newest messages. */
  private uncoverMessages() {
    this.hideAutocomplete();
    this.hidePicker();
  }

  private hideAutocomplete() {
    // Ends a search that is still waiting for its delay; `clear` makes the result of one already
    // running count for nothing.
    this.suggestSoon.cancel();
    this.suggestions.clear();
  }

  private selectAutocompleteOption(target: Target) {
    this.write(`${this.input.value.replace(mentionAtEnd, (_, sign) => sign + tagOf(target))} `);
  }

  /** The picker is made when it is first opened, and then only hidden. */
  private onInsertEmojiClicked() {
    this.picker ??= new EmojiPickerView({ vent: this.options.chat.vent }).on('trigger:selected', ({ short_name }: Emoji) => {
      const text = this.input.value;
      // "hi" becomes "hi :smile: " for the name "smile". `write` also hides the picker, so one
      // emoji is inserted per opening.
      this.write(`${text}${/\s$/.test(text) ? '' : ' '}:${short_name}: `);
    });
    this.isPicking = !this.isPicking;
    this.render();
  }

  private hidePicker() {
    if (!this.isPicking) return;
    this.isPicking = false;
    this.render();
  }

  askForFileUpload() {
    this.el.querySelector<HTMLInputElement>('[type=file]')!.click();
  }

  private onFilesChosen(event: Event) {
    const chooser = event.target as HTMLInputElement;
    // The files are copied into an array first, since the reset below empties the chooser.
    this.options.chat.addFiles([...chooser.files!]).catch(reportFailure);
    chooser.value = ''; // The same file may be chosen again.
  }
}
