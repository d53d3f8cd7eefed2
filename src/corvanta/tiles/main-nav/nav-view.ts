/*
 * Puts the bar above the page together with the portfolios, which stand beside it, in a drawer, or
 * as a page of their own. The header is drawn in every state, while the portfolios wait for
 * allPromise: load moves the state from waiting to ready or to a problem, and whenReady turns that
 * state into content. An address that names a portfolio narrows the shared state to it, but only
 * once everything is loaded.
 */
import { html, nothing } from 'lit-html';
import { vent } from '../../../lib/data';
import { addressHistory, type Given } from '../../../lib/shell';
import { failedState, loadingState, View } from '../../../lib/views';
import { currentPath, portfolioMenuPath, userTypeOf } from '../../navigation';
import { allPromise, narrowToPortfolio, shared } from '../../state';
import { CorvantaMainNavTileMainNavPanelView } from './main-panel';
import { whereabouts } from './menus';
import { CorvantaMainNavTileLeftNavPanelView, PortfolioMenuView } from './portfolios';
import './main-nav.css';

/** Beside the page there is room for the portfolios only above this width. */
const widestWithoutBar = 1355;

export class CorvantaMainNavTileNavView extends View<Given> {
  static override className = 'main-nav';

  private state: 'waiting' | 'ready' | { problem: unknown } = 'waiting';
  /**
   * Starts as true, so the first measurement causes a new render only if the bar has to become a
   * drawer.
   */
  private hasRoom = true;

  override onShow() {
    this.listenTo(addressHistory, 'change', this.followAddress);
    // Another tile's "Try again" serves this one too.
    this.listenTo(vent, 'trigger:corvanta:ready', this.load);
    // The signal takes the listener off the window, which outlives this view.
    window.addEventListener('resize', () => this.toggleLeftNavigationBar(), { signal: this.signal });
    this.toggleLeftNavigationBar();
    void this.load();
  }

  /**
   * The portfolio page is tested first, so it shows its own content even for a user without a
   * type.
   */
  override template() {
    const { tile } = this.options;
    const header = this.place('header', () => new CorvantaMainNavTileMainNavPanelView({ tile }));
    if (currentPath() === portfolioMenuPath) {
      return html`${header}<div class="portfolio-page" role="main">${this.whenReady(() => this.place('menu', () => new PortfolioMenuView({ tile })))}</div>`;
    }
    // Before the state is ready a missing type may only mean that the user is not loaded yet, so
    // the bar stays and shows the loading or failed state.
    if (this.state === 'ready' && !userTypeOf(shared.currentUser)) return header;
    return html`
      ${header}
      <nav id="portfolioBar" class="portfolio-bar veska-corvanta-nav-element-left_nav ${this.hasRoom ? '' : 'drawer'}" aria-label="Portfolios"
        popover=${this.hasRoom ? nothing : 'auto'} tabindex=${this.hasRoom ? nothing : -1} ?autofocus=${!this.hasRoom} @click=${closeAfterChoice}>
        ${this.whenReady(() => this.place('bar', () => new CorvantaMainNavTileLeftNavPanelView({ tile })))}
      </nav>`;
  }

  /** The portal's start page keeps the bar at every width. */
  private toggleLeftNavigationBar() {
    // Rounded down, a width of 1355.6 is still too narrow and 1356 is enough.
    const isWide = Math.floor(document.body.getBoundingClientRect().width) > widestWithoutBar;
    // With large text a wide window has the layout of a phone, where the bar would take the page's place.
    const hasRoom = currentPath() === '/' || (isWide && matchMedia('(width > 48rem)').matches);
    // Resizing fires many events, and only a crossing of the limit needs a render.
    if (hasRoom === this.hasRoom) return;
    this.hasRoom = hasRoom;
    this.render();
  }

  /**
   * Takes a function so that the views inside are not created before their data is there.
   */
  private whenReady(content: () => unknown) {
    if (this.state === 'ready') return content();
    if (this.state === 'waiting') return loadingState();
    return failedState({ text: 'Your portfolios could not be loaded.', problem: this.state.problem, retry: () => void this.load() });
  }

  /**
   * Also serves as the retry. A rejection becomes a state, because the callers discard the
   * promise.
   */
  private async load() {
    this.state = 'waiting';
    this.redraw();
    this.state = await allPromise().then(
      () => 'ready' as const,
      problem => ({ problem }),
    );
    // Comes before the render, so that the portfolios are drawn from the narrowed state.
    this.followAddress();
    this.render();
  }

  /**
   * An address that changes during loading is skipped here and caught up with at the end of load.
   */
  private followAddress() {
    const { portfolio } = whereabouts();
    if (this.state === 'ready' && portfolio) narrowToPortfolio(portfolio);
  }
}

function closeAfterChoice({ target, currentTarget: bar }: Event) {
  // A portfolio unfolds its properties, of which one may be wanted next.
  const isChosen = target instanceof Element && target.closest('li a');
  // Beside the page the bar has no popover attribute, and hidePopover would throw.
  if (isChosen && bar instanceof HTMLElement && bar.popover) bar.hidePopover();
}
