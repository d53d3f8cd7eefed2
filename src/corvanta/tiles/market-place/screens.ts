import { html } from 'lit-html';
import { vent } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { debounced, reportFailure, View } from '../../../lib/views';
import type { Post } from '../../records';
import { refreshSharedState, roleOrLogout, shared } from '../../state';
import { adornMenus, boardTitle, MarketplaceStreamCollectionView } from '../../views';
import { PostCard } from '../../posts/card';
import { CorvantaMainEventsTileShareSidePanelView as SharedEventCard } from '../../events/shared';
import { currentEntries } from './current';
import './market-place.css';

interface Options {
  /** Anything but "Marketplace" makes it the notice board. */
  filter: string;
  /** The shared data were loaded for an earlier screen. */
  isStale: boolean;
}

/** The resident's current posts, and the events that have ended lately. */
class CorvantaMarketPlaceTileLogsView extends View<Options> {
  static override className = 'veska-corvanta-market_place_tile-logs-view';

  /** The posts that were pushed while this screen stood, the last one first. */
  private pushed: Post[] = [];
  private readonly forgetNoticesSoon = debounced(this, 500, () => shared.noticeNotifications.reset());
  private readonly list = new MarketplaceStreamCollectionView({
    entries: () => [...this.pushed.map(post => ({ post })), ...this.listed().filter(({ post }) => !post || !holds(this.pushed, post))],
    lists: [shared.currentFinishedEvents, shared.currentPosts],
    postCard: model => new PostCard({ model }),
    eventCard: model => new SharedEventCard({ model }),
  });

  override onShow() {
    const title = this.options.filter === 'Marketplace' ? boardTitle('MARKET', 'PLACE') : boardTitle('NOTICE', 'BOARD');
    adornMenus(this, title).renderAdornMenus();
    // A resident's stand in the list that has come, in their present words, unless staff have withdrawn them.
    this.listenTo(shared.currentPosts, 'sync', () => shared.resident && (this.pushed = []));
    this.listenTo(vent, 'trigger:notification:notice', this.addPostToMarketPlaceCollection);
    this.displayPostsStream().catch(problem => this.isDestroyed || reportFailure(problem));
  }

  override template() {
    return html`
      <h1 class="in-title-bar">Market place</h1>
      <div class="veska-marketplace-wrapper">${this.place('list', () => this.list)}</div>`;
  }

  /** Staff have the posts of their scope in the same list, drafts among them. */
  private listed() {
    return shared.resident ? currentEntries(shared.currentPosts.models, shared.currentFinishedEvents.models) : [];
  }

  /** What is known stands meanwhile. Notices count as seen only once they are on screen. */
  private async displayPostsStream() {
    if (this.options.isStale) await refreshSharedState();
    if (!this.isDestroyed) shared.noticeNotifications.reset();
  }

  private addPostToMarketPlaceCollection(post: Post) {
    this.forgetNoticesSoon();
    if (holds([...this.pushed, ...this.listed().flatMap(entry => entry.post ?? [])], post)) return;
    this.pushed = [post, ...this.pushed];
    this.list.redraw();
  }
}

const holds = (posts: readonly Post[], { id }: Post) => posts.some(post => String(post.id) === String(id));

export default screens({
  title: 'Market place',
  needs: { isStale: () => shared.filledAt > 0, roleOrLogout },
  routes: { '': ({ isStale }) => new CorvantaMarketPlaceTileLogsView({ filter: 'Marketplace', isStale }) },
});
