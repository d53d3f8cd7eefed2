/*
 * Draws one group of conversations as a scrolling list, with a preview of the last message and a
 * closing line about loading, failure or emptiness. Showing the view loads the collection; after
 * that, scrolling and rendering both check how near the end is and ask for the next page. The
 * collection holds the pages, the loading state and the last problem, and the view reads them anew
 * at each drawing.
 */
import { html, nothing } from 'lit-html';
import { quietly, type AnyPagedList } from '../../data';
import { debounced, failedState, reportFailure, View } from '../../views';
import type { ChatActions } from '../component';
import { getMessageTime, parseAndFormatMessage } from '../formatting';
import { faceOf, isOffered, isPerson, tagOf, type Message, type Target } from '../records';
import { fullName } from './choices';
import { chatAvatar, classes } from './parts';

/** The channels or people of one group. It fetches its pages as it is scrolled. */
export class ChannelsCollectionView extends View<{ chat: ChatActions; collection: AnyPagedList }> {
  static override className = 'veska-chat-channel-list';

  /** Not while further pages are listed: the reader would lose their place. */
  readonly refresh = debounced(this, 300, () => this.collection.state.currentPage === 1 && this.load());

  override template() {
    const targets = this.collection.models as readonly Target[];
    return html`<ul>${targets.filter(isOffered).map(target => this.row(target))}</ul>${this.note()}`;
  }

  override onShow() {
    this.el.addEventListener(
      'scroll',
      debounced(this, 10, () => this.loadMore()),
    );
    this.listenTo(this.options.chat.vent, 'trigger:emoji:loaded', this.redraw);
    this.load();
  }

  /**
   * A page too short to fill the element gives nothing to scroll, so rendering has to ask for more
   * as well. After a problem it must not, or a failing request could repeat itself with each
   * drawing; the retry in `note` starts again.
   */
  override afterRender() {
    if (!this.collection.problem) this.loadMore();
  }

  private row(target: Target) {
    const { chat } = this.options;
    // Name and picture come from the face, but the click opens `target`: for a direct channel that
    // is the channel, not the other person.
    const face = faceOf(target, chat.currentParticipant);
    const last = isPerson(target) ? undefined : target.related('last_message');
    return html`
      <li class=${classes({ 'veska-chat-channel-item': true, 'has-message-content': last?.id })} data-model-entity=${target.entity.entityName}>
        ${chatAvatar(face)}
        <div>
          <button type="button" class="veska-chat-channel-item-name"
            @click=${() => chat.fetchMessages(target).catch(reportFailure)}>${tagOf(face)}${fullName(face)}</button>
          ${last?.id ? preview(last) : nothing}
        </div>
      </li>`;
  }

  private note() {
    const { problem, isLoading, length } = this.collection;
    const hasMore = this.collection.hasNextPage();
    if (problem) return failedState({ problem, retry: () => this.load() });
    if (length && !hasMore) return nothing;
    const idle = length ? 'Scroll down to load more' : "Looking a bit lonely here, why don't you start a new chat with someone?";
    return html`<p class="veska-chat-note">${isLoading ? 'Loading...' : idle}</p>`;
  }

  private load() {
    void this.collection.refresh(undefined, quietly);
  }

  private loadMore() {
    // A hidden element measures 0 throughout, which would count as being at the end, hence the
    // test of `clientHeight`. With heights of 1000 and 400, scrolling to 500 leaves 100 below, and
    // the next page is fetched.
    const { scrollHeight, scrollTop, clientHeight } = this.el;
    if (clientHeight && scrollHeight - scrollTop - clientHeight < 200) void Promise.allSettled([this.collection.getNextPage(quietly)]);
  }
}

function preview(message: Message) {
  const sender = message.related('chat_participant_id');
  return html`
    <p class="veska-chat-channel-item-message">${sender?.id ? html`<b>${tagOf(sender)}:</b> ` : nothing}${parseAndFormatMessage(message, true)}</p>
    <time class="veska-chat-channel-item-time">${getMessageTime(message)}</time>`;
}
