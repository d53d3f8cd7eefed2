import { html } from 'lit-html';
import { CollectionView, debounced, reportFailure, View } from '../../views';
import { participantsOf, type Message } from '../records';
import { ChatMessagesMessageItemView, type MessageOptions } from './message';

const nearTop = 300;
const highlight = 3000;

/** The scrolling list of messages. It stays at its end while the reader is there, and keeps their place when older ones arrive. */
export class ChatMessagesMessageCollectionView extends View<MessageOptions> {
  static override className = 'veska-chat-messages-list';

  private readonly rows = new Rows({
    collection: this.options.conversation.messages,
    childView: (model: Message) => new ChatMessagesMessageItemView({ ...this.options, model, previous: this.messageAbove(model) }),
    tagName: 'ol',
    scroller: this.el,
  });
  private active?: Message;
  private isAtEnd = true;
  private lastTop = 0;
  private isFetchingOlder = false;

  override template() {
    const text = this.options.conversation.hasMore ? 'Scroll up to load more' : 'This is the beginning of your chat history.';
    return html`<p class="veska-chat-note">${text}</p>${this.place('rows', () => this.rows)}`;
  }

  override onShow() {
    const { chat, conversation } = this.options;
    const stopped = debounced(this, 200, () => this.onChatMessageListScroll());
    Object.assign(this.el, { role: 'log', ariaLabel: 'Messages', tabIndex: 0 });
    this.el.setAttribute('aria-relevant', 'additions'); // Or every minute a screen reader would read out how old each message is now.
    this.el.addEventListener('scroll', () => {
      // Only going up leaves the end: a picture that arrives below moves the end away too.
      this.isAtEnd = this.distanceFromEnd < 4 || (this.isAtEnd && this.el.scrollTop >= this.lastTop);
      this.lastTop = this.el.scrollTop;
      stopped();
    });
    this.listenTo(chat.vent, 'trigger:page:loaded', this.redraw);
    this.listenTo(chat.vent, 'trigger:emoji:loaded', () => this.eachRow(row => row.render()));
    this.listenTo(participantsOf(conversation.channel), 'sync update', () => this.eachRow(row => row.followSender()));

    const growth = new ResizeObserver(() => this.onMessagesHeightChanged());
    for (const el of [this.el, this.rows.el]) growth.observe(el);
    const clock = setInterval(() => this.eachRow(row => row.followClock()), 60_000);
    this.signal.addEventListener('abort', () => {
      growth.disconnect();
      clearInterval(clock);
    });
    this.scrollToMessage();
  }

  /** Without a message, to the end. */
  scrollToMessage(message?: Message) {
    this.isAtEnd = !message;
    if (!message) {
      this.el.scrollTo(0, this.el.scrollHeight);
      this.lastTop = this.el.scrollTop;
      this.options.chat.vent.trigger('trigger:scroll:bottom');
      return;
    }
    const row = this.rows.rowOf(message);
    row?.mark({ focused: true }).el.scrollIntoView({ block: 'start' });
    setTimeout(() => row?.mark({ focused: false }), highlight);
  }

  /** Highlights the message that is being edited, or about to be deleted. */
  markActive(message?: Message) {
    if (this.active) this.rows.rowOf(this.active)?.mark({ active: false });
    if (message) this.rows.rowOf(message)?.mark({ active: true }).el.scrollIntoView({ block: 'nearest' });
    this.active = message;
  }

  private get distanceFromEnd() {
    return this.el.scrollHeight - this.el.scrollTop - this.el.clientHeight;
  }

  private messageAbove(message: Message) {
    const { models } = this.options.conversation.messages;
    return models[models.indexOf(message) - 1];
  }

  private eachRow(work: (row: ChatMessagesMessageItemView) => unknown) {
    for (const message of this.options.conversation.messages) {
      const row = this.rows.rowOf(message);
      if (row) work(row);
    }
  }

  /** A list that is not full cannot be scrolled, so it asks for the next older page by itself. */
  private onMessagesHeightChanged() {
    const { clientHeight, scrollHeight } = this.el;
    if (this.isAtEnd) this.el.scrollTo(0, scrollHeight);
    if (this.options.conversation.hasMore && clientHeight && scrollHeight <= clientHeight) void this.fetchOlder();
  }

  /** Scrolling asks many times for the same page. */
  private async fetchOlder() {
    const { chat, conversation } = this.options;
    if (this.isFetchingOlder) return;
    this.isFetchingOlder = true;
    await chat.fetchMessages(conversation.channel, 1).catch(reportFailure);
    this.isFetchingOlder = false;
  }

  private onChatMessageListScroll() {
    const { chat } = this.options;
    chat.vent.trigger('trigger:changed:messages:scroll', this.distanceFromEnd);
    if (this.el.scrollTop <= nearTop) void this.fetchOlder();
    else if (this.distanceFromEnd < 1) chat.vent.trigger('trigger:scroll:bottom');
  }
}

class Rows extends CollectionView<Message, { scroller: HTMLElement }> {
  static override redrawOn = { collection: 'update reset' };
  private first?: Message;

  rowOf(message: Message) {
    return this.viewOf(message) as ChatMessagesMessageItemView | undefined;
  }

  /** The place is noted as the older page is drawn, not when it was asked for: the reader has scrolled on since. */
  protected override draw() {
    const { collection, scroller } = this.options;
    const { models } = collection;
    const hasOlder = this.first && models.indexOf(this.first) > 0;
    const fromEnd = hasOlder ? scroller.scrollHeight - scroller.scrollTop : 0;
    super.draw();
    models.forEach((message, position) => this.rowOf(message)!.follow(models[position - 1]));
    if (hasOlder) scroller.scrollTop = scroller.scrollHeight - fromEnd;
    this.first = models[0];
  }
}
