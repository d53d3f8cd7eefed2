/*
 * Draws the event stream and the mixed list of posts and events, with the notes shown when there
 * is nothing to list. `EventSnippets` hands its list, filter and order to `CollectionView`, while
 * `MarketplaceStreamCollectionView` asks `entries()` for its rows at each drawing and watches
 * `lists` to learn how their reading went. Both build their cards through functions that the
 * caller gives.
 */
import calendar from '@tabler/icons/outline/calendar-event.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { AnyList, EntityList } from '../../lib/data';
import { momentOf } from '../../lib/entity';
import { CollectionView, emptyState, failedState, loadingState, View, type AnyView } from '../../lib/views';
import type { Event, Post } from '../records';

/**
 * In milliseconds: 24 × 60 × 60 × 1000.
 */
const day = 86_400_000;

export class PostsPreviewEmptyView extends View {
  static override className = 'veska-corvanta-post-preview-view-empty';
  override template() {
    return emptyState({ text: 'There are no available posts at the moment. Please check back later.' });
  }
}

export class EventsPreviewEmptyView extends View {
  static override className = 'veska-corvanta-event-preview-view-empty';
  override template() {
    return emptyState({ text: 'There are no available events at the moment. Please check back later.', picture: calendar });
  }
}

interface SnippetOptions {
  collection: EntityList<'Corvanta.Event'>;
  card(event: Event): AnyView;
  /** Narrows the list further. Call `redraw()` when its answers change. */
  filter?(event: Event): boolean;
}

/** The cards of the event stream. An event stays for a day after its end. */
export class EventSnippets extends CollectionView<Event> {
  static override tag = 'section';
  static override className = 'stack veska-corvanta-event-snippet-list veska-corvanta-main_events_tile-details_side_panel-view';

  constructor({ collection, card, filter = () => true }: SnippetOptions) {
    super({
      collection,
      childView: card,
      emptyView: () => new EventsPreviewEmptyView({}),
      showLoadingView: true,
      // The event is asked whether it had finished a day ago, not now: one that ended 23 hours ago
      // had not, and stays; one that ended 25 hours ago had, and goes. The caller's filter can
      // take away more but bring nothing back.
      filter: event => !event.hasFinished(new Date(Date.now() - day)) && filter(event),
      order: (one, other) => Number(momentOf(one.get('start'))) - Number(momentOf(other.get('start'))), // Staff's calendar leaves none.
    });
  }
}

export type StreamEntry = { post: Post; event?: undefined } | { event: Event; post?: undefined };

interface MarketplaceOptions {
  /** Asked at every drawing: call `redraw()` when the answer changes. */
  entries(): readonly StreamEntry[];
  /** Those that the entries come from. What did not come is no lack of posts. */
  lists?: readonly AnyList[];
  postCard(post: Post): AnyView;
  eventCard(event: Event): AnyView;
}

/** Posts and events in one list. */
export class MarketplaceStreamCollectionView extends View<MarketplaceOptions> {
  static override tag = 'section';
  static override className =
    'stack veska-corvanta-main_posts_tile-posts_side_panel-view-list veska-corvanta-main_events_tile-share_side_panel-view-list';

  override onShow() {
    // The drawing reads `isLoading`, `problem` and `length`, so it has to be repeated when a
    // request starts, succeeds or fails.
    for (const list of this.options.lists ?? []) this.listenTo(list, 'request sync error', this.redraw);
  }

  override template() {
    const { postCard, eventCard, lists = [] } = this.options;
    const entries = this.options.entries();
    // A list that failed but still holds rows is not missing: its cards stay, without a warning.
    const missing = lists.filter(list => list.problem && !list.length);
    // Entries win over the loading state: what one list has given is shown while another is still
    // being read.
    if (!entries.length && lists.some(list => list.isLoading)) return loadingState('cards');
    if (!entries.length && !missing.length) return this.place('empty', () => new PostsPreviewEmptyView({}));
    const retry = () => missing.forEach(list => void list.refresh());
    return html`
      ${missing.length ? failedState({ problem: missing[0]!.problem, retry }) : nothing}
      ${repeat(entries, keyOf, entry => this.place(keyOf(entry), () => (entry.post ? postCard(entry.post) : eventCard(entry.event))))}`;
  }
}

/**
 * A post and an event may share an id. The prefix keeps them apart as `post-1` and `event-1`, both
 * for `repeat` and for the view that `place` keeps under the key.
 */
const keyOf = ({ post, event }: StreamEntry) => (post ? `post-${post.id}` : `event-${event.id}`);
