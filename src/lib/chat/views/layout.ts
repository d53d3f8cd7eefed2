/*
 * Switches one region between a group's channel list and a conversation, and keeps the tabs and
 * the create button in step with it. What is showing is asked of the region itself, so there is no
 * separate flag to maintain. The chosen group is remembered while a conversation is open, which is
 * how the end of that conversation can lead back to it. The search field is just an entrance: its
 * text is handed to the chat's universal search and the field is emptied.
 */
import bubble from '@tabler/icons/outline/message-circle.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import person from '@tabler/icons/outline/user.svg?raw';
import team from '@tabler/icons/outline/users-group.svg?raw';
import people from '@tabler/icons/outline/users.svg?raw';
import { html, nothing } from 'lit-html';
import { slugify } from '../../text';
import { debounced, holdWork, icon, isEnterInInput, Region, takeBack, View } from '../../views';
import type { ChatActions } from '../component';
import { groups, listOfGroup, type Group } from '../groups';
import type { Conversation } from '../host';
import type { Message } from '../records';
import { ChannelsCollectionView } from './channel-list';
import './chat.css';
import { ChatMessagesLayoutView } from './conversation';
import { searchIcon } from './parts';

const pictures = { recent: bubble, private: people, public: team, direct: person };

/** The frame of the chat: tabs and search stay, and the area under them shows a group's list or a conversation. */
export class ChatLayoutView extends View<{ chat: ChatActions }> {
  static override className = 'veska-chat-wrapper';

  private readonly tabRegion = new Region(Object.assign(document.createElement('div'), { className: 'veska-chat-content' }));
  private readonly searchSoon = debounced(this, 500, () => this.search());
  private group?: Group;

  override template() {
    const { chat } = this.options;
    // Truthy while the list of private or public channels is showing, and then it is the group
    // itself, which tells the create button what kind to make. An open conversation or another
    // group leaves the button out.
    const kind = this.list && (this.group === 'private' || this.group === 'public') && this.group;
    return html`
      <div class="veska-chat-tabs" role="group" aria-label="Conversations">${groups.map(group => this.tab(group))}</div>
      <label class="veska-search veska-chat-channel-search">${searchIcon()}
        <input type="search" placeholder="Universal search" aria-label="Universal search" @input=${this.searchSoon}
          @keydown=${(event: KeyboardEvent) => isEnterInInput(event) && this.search(event)}>
      </label>
      ${
        kind
          ? html`<div class="veska-chat-channel-create">
              <button type="button" class="button secondary" @click=${() => chat.showCreateChannel(kind)}>${icon(plus)}Create ${chat.kindLabelOf(kind)} Channel</button>
            </div>`
          : nothing
      }
      ${this.place('content', () => this.tabRegion)}`;
  }

  override onShow() {
    const { chat } = this.options;
    // Works from anywhere in the document. The event is passed on so that search can suppress the
    // browser's own use of Ctrl+K.
    const onKey = (event: KeyboardEvent) => event.ctrlKey && event.key === 'k' && this.search(event);
    document.addEventListener('keydown', onKey, { signal: this.signal });
    // Preventing beforeunload makes the browser ask before the page is left, here as long as the
    // outbox holds files.
    addEventListener('beforeunload', event => chat.outbox.holdsFiles && event.preventDefault(), { signal: this.signal });
    // Conversations that were left half-written go with the chat. The open one holds its own.
    holdWork(this.el, { isNeeded: () => chat.halfWritten.size > 0 });
    // initialChannel is compared with the slug of a tab's label, the same text as in
    // data-tab-name. A value that fits no tab opens no group here.
    const first = groups.find(group => slugify(chat.labelOf(group)) === chat.options.initialChannel);
    if (first && chat.currentParticipant.id) this.showGroup(first);
  }

  override onDestroy() {
    this.options.chat.closeConversation();
  }

  /** By default the group from which the user came. */
  showGroup(group = this.group ?? 'recent') {
    const { chat } = this.options;
    // While a conversation is open, list is undefined, so a click on the tab of the remembered
    // group gets past this and returns to its list.
    if (this.list && group === this.group) return;
    chat.closeConversation();
    // Stored ahead of the redraw, which reads it for the active tab and the create button.
    this.group = group;
    this.tabRegion.show(new ChannelsCollectionView({ chat, collection: listOfGroup(group, chat.currentParticipant) }));
    this.redraw();
  }

  refreshGroup() {
    // Does nothing while a conversation is showing; going back builds a new list anyway.
    this.list?.refresh();
  }

  showMessagesView(conversation: Conversation) {
    const view = new ChatMessagesLayoutView({ chat: this.options.chat, conversation });
    // When the conversation view ends, this leads to showGroup without a group: the one chosen
    // last, or "recent" if none was.
    view.signal.addEventListener(
      'abort',
      takeBack(() => this.showGroup()),
    );
    this.tabRegion.show(view);
    this.redraw();
  }

  /** Without a message, to the end. */
  scrollToMessage(message?: Message) {
    const { currentView } = this.tabRegion;
    // Has no effect while a list is showing.
    if (currentView instanceof ChatMessagesLayoutView) currentView.list.scrollToMessage(message);
  }

  private get list() {
    const { currentView } = this.tabRegion;
    return currentView instanceof ChannelsCollectionView ? currentView : undefined;
  }

  private tab(group: Group) {
    const label = this.options.chat.labelOf(group);
    const isActive = group === this.group;
    return html`<button type="button" class=${isActive ? 'active' : ''} aria-pressed=${isActive} data-tab-name=${slugify(label)}
      @click=${() => this.showGroup(group)}>${icon(pictures[group])}${label}</button>`;
  }

  private search(key?: Event) {
    const { chat } = this.options;
    const field = this.el.querySelector<HTMLInputElement>('.veska-chat-channel-search input')!;
    key?.preventDefault();
    key?.stopPropagation();
    // Enter or Ctrl+K can come while a debounced call is still waiting; left alone, that call
    // would run the search a second time.
    this.searchSoon.cancel();
    // With a search dialog already open, this leaves without touching the field's text.
    if (document.querySelector('dialog[open] .veska-chat-search')) return;
    // With its last blank: whoever pauses after a first name goes on typing in the dialog.
    chat.universalSearch(field.value, target => chat.fetchMessages(target));
    field.value = '';
  }
}
