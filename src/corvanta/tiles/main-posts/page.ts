/*
 * Splits one shared collection of posts into tabs and edits the open post in a composer beside
 * them. Each tab is a filter over the same collection, so a load reaches whichever list is shown.
 * Starting a tab sets `shown` and `table` and drops `opened`; `open` and `close` then fill and
 * empty `opened` and draw both the rows and the panel. Choosing, adding and leaving ask `mayLeave`
 * first, because the composer may hold unsaved text. Events from the composer come in through
 * `vent`, and `follow` decides which list a changed post is shown in.
 */
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import type { Emitter } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import {
  addButton,
  closeByBack,
  EmptyView,
  failedState,
  forgetSorting,
  hasRoomForPanel,
  icon,
  showMessage,
  Tabs,
  View,
  type SuperList,
} from '../../../lib/views';
import { sortByModified, type Post } from '../../records';
import { CorvantaMainPostsTilePostsSidePanelView as Composer, newPost, type ComposerOptions, type Outcome } from '../../posts/composer';
import type { Scope } from '../../scope';
import { shared } from '../../state';
import { drafts, postLists, published, type PostList } from './lists';
import { postColumns, PostsCollectionView } from './post-list';
import './posts.css';

interface Options {
  vent: Emitter;
  scope: Scope;
  /** Asks for the posts again. */
  retry(): void;
  startsWithNewPost?: boolean;
}

/** The four lists of posts, and beside them the composer with the one that is open. */
export class CorvantaMainPostsTileMainPostsPageView extends View<Options> {
  static override className = 'posts-page with-side-panel';

  private readonly posts = shared.currentPosts;
  private shown = drafts;
  private table?: SuperList<Post>;
  /**
   * `post` is the object in the list, while the composer edits a copy. Rows are matched with it by
   * identity, so a copy put here would mark no row.
   */
  private opened?: { post: Post; composer: Composer };
  private readonly tabs = new Tabs({
    tabs: postLists.map(list => ({ name: list.name, route: list.route, view: () => this.startList(list) })),
    beforeTabChange: () => this.mayLeave(),
    actions: () => this.addButton(),
  });

  override onShow() {
    const handlers = {
      'click:sidepanel:close:button click:post:sidepanel:close:button': this.close,
      'post:update refresh:drafts': this.follow,
      'refresh:drafts:sidepanel': this.add,
      'click:published:edit:button': (post: Post) => this.displayView(post, published, { isPreviewOnly: false }),
      'click:unpublished:edit:button': (post: Post) => this.displayView(post, drafts),
    };
    for (const [names, handle] of Object.entries(handlers)) this.listenTo(this.options.vent, names, handle);
    // Before the list is drawn, which would otherwise draw its rows in both orders.
    this.listenTo(this.posts, 'update', () => sortByModified(this.posts, { silent: true }));
    // The check on `about` ignores events that concern something other than the list itself, such
    // as a single post.
    this.listenTo(this.posts, 'request error', about => about === this.posts && this.redraw());
    this.listenTo(this.posts, 'sync', about => about === this.posts && this.followLoad());
    this.listenTo(this.tabs, 'trigger:tabViewTabClicked', () => this.openFirst());
    if (this.options.startsWithNewPost) void this.add();
  }

  override template() {
    const { retry } = this.options;
    // A failure takes the place of the lists only while there are no posts. If a later fetch
    // fails, the posts already loaded stay in view.
    const problem = !this.posts.length && this.posts.problem;
    return html`
      <h1 class="only-heard">Posts</h1>
      ${problem ? failedState({ text: 'The posts could not be loaded.', problem, retry }) : nothing}
      <div class="posts-lists" ?hidden=${!!problem}>${this.place('tabs', () => this.tabs)}</div>
      ${this.opened ? this.sidePanel(this.opened.composer) : nothing}`;
  }

  private sidePanel(composer: Composer) {
    // A composer with a close button of its own gets no second one here.
    const actions = () =>
      !composer.hasClose &&
      html`<button type="button" class="round" aria-label="Back to the list" @click=${() => this.leave()}>${icon(cross)}</button>`;
    // The composer is itself the key of its place, so another post brings a panel of its own
    // instead of reusing the last one.
    return html`
      <aside class="side-panel wide" aria-label="Post" tabindex="-1">
        ${this.place(composer, () => new Tabs({ tabs: [{ name: 'Posts', route: 'posts', view: composer }], actions }))}
      </aside>`;
  }

  private addButton() {
    if (!this.shown.addsWith) return;
    return addButton(() => this.add());
  }

  /**
   * `shown` has to change before the redraw, since the "Add" button and `open` read it. The table
   * is kept as well as returned, so that `open` and `close` can draw its rows again when the
   * selection moves.
   */
  private startList(list: PostList) {
    this.shown = list;
    this.opened = undefined;
    this.redraw();
    if (list.showsNewest) forgetSorting(this.posts);
    return (this.table = new PostsCollectionView({
      collection: this.posts,
      columns: postColumns({ namesTargets: this.options.scope.scopedProperties.length !== 1 }),
      filter: post => this.admits(list, post),
      rowClass: post => (post === this.opened?.post ? 'active selected' : ''),
      emptyView: () => new EmptyView({ text: list.emptyText }),
      columnClickCallback: (_, post) => void this.choose(post),
    }));
  }

  private admits(list: PostList, post: Post) {
    // The scope narrows a list only on a portfolio's page, and library posts pass even there.
    return list.admits(post) && (!this.options.scope.isPortfolio || isOn(post.get('is_library')) || this.isOfPortfolio(post));
  }

  /** The server cannot be asked for the posts of one portfolio. An event's reminder names only the houses, a message to residents no place. */
  private isOfPortfolio(post: Post) {
    const { selectedId, scopedProperties } = this.options.scope;
    // For a portfolio 7 with the houses 3 and 4, a post that names only house 4 belongs, one that
    // names only house 9 does not, and one that names neither portfolio nor house does.
    const [portfolios, houses] = [post.get('portfolios') ?? [], post.get('propertys') ?? []];
    const isMessage = !portfolios.length && !houses.length;
    return isMessage || portfolios.includes(selectedId!) || scopedProperties.some(({ id }) => houses.includes(id!));
  }

  private followLoad() {
    this.redraw();
    this.openFirst();
  }

  /** Never over the list, nor in place of one that is open: somebody may be typing in it. */
  private openFirst() {
    if (this.opened || !this.shown.showsNewest || !hasRoomForPanel()) return;
    // The first match is the newest one, because the collection is sorted by its last change on
    // each update.
    const first = this.posts.models.find(post => this.admits(this.shown, post));
    if (first) this.open(first);
  }

  private async choose(post: Post) {
    // A click on the row that is already open ends here, before the composer is asked anything.
    if (post === this.opened?.post || !(await this.mayLeave())) return;
    this.open(post);
    this.focusPanel();
  }

  private async add() {
    if (!(await this.mayLeave())) return;
    // The flags are spelled out because `open` lays them over the mode of the current list, and
    // Scheduled and Published would otherwise open the new post as a preview.
    this.open(newPost(this.shown.addsWith), { isCreate: true, isPreviewOnly: false, isPublished: false });
    this.focusPanel();
  }

  /** Shows a post that was saved in the list to which it belongs now. Whoever has left it meanwhile may be writing another. */
  private follow(saved?: Post, done?: Outcome, isLeft = false) {
    const isIn = (list: PostList) => done === 'saved' && saved && list.admits(saved);
    const inDrafts = isIn(drafts) ? ' as a draft' : '';
    const inPublished = isIn(published) ? '. Residents are not notified of the change' : '';
    if (done) showMessage('success', `The post has been ${done}${inDrafts}${inPublished}.`);
    if (isLeft) return;
    // Looks up the list's own object by id, as `saved` may be another object for the same post.
    const post = this.posts.get(saved?.id);
    const preferred = done === 'published' ? published : this.shown; // Its schedule may go on.
    // The preferred list wins if it admits the post; then the order is Library, Published,
    // Scheduled, Drafts. A post that both Scheduled and Published admit therefore stays in
    // Scheduled when saved there, but goes to Published when saved from Drafts.
    const list = post && [preferred, ...postLists.toReversed()].find(one => this.admits(one, post));
    if (list) return this.displayView(post, list);
    // No list takes the post, for instance because it is gone from the collection.
    this.close();
    this.openFirst();
  }

  private displayView(post: Post, list: PostList, mode?: Partial<ComposerOptions>) {
    // The tab comes first: starting a list clears `opened` and sets the `shown` whose mode `open`
    // reads.
    if (list !== this.shown) this.tabs.showTabViewAt(list.route);
    this.open(post, mode);
    this.focusPanel();
  }

  private open(post: Post, mode?: Partial<ComposerOptions>) {
    const { vent, scope } = this.options;
    // The composer judges what was changed against its own copy: a fetch may change the listed post meanwhile.
    const composer = new Composer({ vent, ...scope, ...this.shown.mode, ...mode, model: post.copy(), originalModel: post });
    closeByBack(composer, () => this.leave());
    // Set before both renders, because the row class and the template read it.
    this.opened = { post, composer };
    this.table?.render();
    this.render();
  }

  private close() {
    // The row must be found before `opened` is cleared, since its `active` class goes with the
    // next render. If that render removes the row, the focus goes to the active tab instead.
    const row = this.table?.el.querySelector<HTMLElement>('.active .opens-row');
    this.opened = undefined;
    this.table?.render();
    this.render();
    (row?.isConnected ? row : this.el.querySelector<HTMLElement>('[role=tab].active'))?.focus();
  }

  private async leave() {
    if (await this.mayLeave()) this.close();
  }

  private focusPanel() {
    this.el.querySelector<HTMLElement>('.side-panel')?.focus();
  }

  private async mayLeave() {
    return this.opened?.composer.mayLeave() ?? true;
  }
}
