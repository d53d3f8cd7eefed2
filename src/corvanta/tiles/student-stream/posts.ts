import { html } from 'lit-html';
import { vent } from '../../../lib/data';
import { reportFailure, View } from '../../../lib/views';
import { fetchStudentPosts, refreshOnReturn, shared } from '../../state';
import { adornMenus, MarketplaceStreamCollectionView } from '../../views';
import { CorvantaMainEventsTileShareSidePanelView as SharedEventCard } from '../../events/shared';
import { PostCard } from '../../posts/card';

interface Options {
  /** For somebody who comes for a post: the events before it are scrolled past. */
  startsAtPosts?: boolean;
}

export const displayPostsStream = (options: Options) => new PostsStreamView(options);

/** The stream as a market place: the events that have ended lately, then the resident's posts. */
class PostsStreamView extends View<Options> {
  static override className = 'posts-stream';

  private readonly menus = adornMenus(this, { title: 'Market place' });
  private readonly list = new MarketplaceStreamCollectionView({
    entries: () => [
      ...shared.currentFinishedEvents.models.map(event => ({ event })),
      ...shared.currentPosts.models.map(post => ({ post })),
    ],
    lists: [shared.currentFinishedEvents, shared.currentPosts],
    eventCard: model => new SharedEventCard({ model }),
    postCard: model => new PostCard({ model }),
  });

  override onShow() {
    this.menus.renderAdornMenus();
    if (this.options.startsAtPosts) this.el.querySelector('.post-card')?.scrollIntoView();
    this.listenTo(vent, 'trigger:notification:notice', this.showNews);
    if (shared.noticeNotifications.length) void this.showNews();
    else if (shared.resident) refreshOnReturn('posts', fetchStudentPosts);
  }

  override template() {
    return html`<h1 class="in-title-bar">Market place</h1>${this.place('list', () => this.list)}`;
  }

  /** What is on this screen counts as seen, unless it was left before the posts came. */
  private async showNews() {
    try {
      await fetchStudentPosts();
      if (!this.isDestroyed) shared.noticeNotifications.reset();
    } catch (problem) {
      if (!this.isDestroyed) reportFailure(problem);
    }
  }
}
