import type { Id } from '../../../lib/entity';
import { screens, type Given } from '../../../lib/shell';
import { onWake, reportFailure } from '../../../lib/views';
import { createPost } from '../../posts';
import { corporateScope, scopeRoutes, type Scope } from '../../scope';
import { allPromise, shared } from '../../state';
import { fetchPropertyPosts } from '../../staff-lists';
import { CorvantaMainPostsTileMainPostsPageView } from './page';

export default screens({
  title: 'Posts',
  needs: { allPromise },
  routes: {
    ...scopeRoutes(showPosts),
    'posts-side-panel/:tabName': given => showPosts(corporateScope(), given, { startsWithNewPost: true }),
  },
  start({ tile }) {
    tile.on('trigger:createPost', createPost);
    tile.on('trigger:fetchPropertyPosts', (property: Id | null) => void fetchPropertyPosts(property).catch(reportFailure));
  },
});

/** The page stands at once and its lists fill in, never with the posts of the place before. */
function showPosts(scope: Scope, { tile }: Given, { startsWithNewPost = false } = {}) {
  const place = scope.isPortfolio ? null : scope.selectedId;
  const load = () => tile.trigger('trigger:fetchPropertyPosts', place);
  shared.currentPosts.reset();
  load();
  const page = new CorvantaMainPostsTileMainPostsPageView({ vent: tile, scope, retry: load, startsWithNewPost });
  onWake(page, () => fetchPropertyPosts(place).catch(() => {})); // Nobody asked for it, and what is on screen stays usable.
  return page;
}
