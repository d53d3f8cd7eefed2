import lock from '@tabler/icons/outline/lock.svg?raw';
import { html } from 'lit-html';
import { config } from '../config';
import {
  Emitter,
  isClosed,
  isMissing,
  NotReached,
  recordOf,
  Refused,
  vent,
  type AnyRecord,
  type Query,
  type RecordOf,
  type Settable,
} from '../data';
import type { EntityName, Id } from '../entity';
import { getLogger } from '../log';
import { isSignedIn } from '../session';
import {
  EmptyView,
  failedFetch,
  FailedView,
  isFocusLost,
  LoadingView,
  Region,
  reloadPage,
  reportFailure,
  View,
  whenFree,
  withSpinner,
  wouldLoseWork,
  type AnyView,
} from '../views';
import type { TileType } from './features';
import { goToLogin } from './go-to-login';
import { addressHistory } from './history';
import { isOnline } from './online';
import { joinAddress, matchRoute, queryOf } from './routes';
import { focusScreen, notePress } from './screen-focus';
import type { Given, Needs, Screen, Screens } from './screens';
import { setTitle } from './title';

declare module '../data/bus' {
  interface BusEvents {
    [started: `trigger:${string}_tile:start`]: [model: unknown, options: TileOptions, tile: TileApplication];
  }
}

export interface TileOptions {
  /** The element that the tile fills, or its selector. */
  regionId: HTMLElement | string;
  /** The id of the page tile that places it. */
  tileAppId?: Id;
  /** The id of the tile's own record. */
  featureTileId?: Id;
  pluginId?: Id;
  /** Without one, the tile is the page of the app and named by its slug. */
  tileAppName?: string;
  /** Whether the tile's name stands before its routes in the address, because the page has an earlier tile of its kind. */
  isNamedInAddress?: boolean;
  /** What the caller and the tile's element say besides. */
  [setting: string]: unknown;
}

/**
 * One running tile: on a page, or as the page of the app. It is the bus that its screens share,
 * and raises "route" with each route that it takes, "show" with each screen and "stop" at its end.
 */
export class TileApplication extends Emitter {
  readonly region: Region;
  /** The part of the address that is this tile's own, with its query. */
  route = '';
  private screens?: Screens;
  private given?: Given<Needs>;
  private state: 'new' | 'running' | 'failed' | 'stopped' = 'new';
  /** Counts what was asked of the tile, so that a late answer loses. */
  private turn = 0;
  private hasShown = false;
  /** The route of the screen that stands while the next one is on its way. */
  private routeBefore?: string;

  constructor(
    readonly type: TileType,
    readonly options: TileOptions,
  ) {
    super();
    const { regionId } = options;
    const element = typeof regionId === 'string' ? document.querySelector<HTMLElement>(regionId) : regionId;
    if (!element) throw new Error(`The tile ${type.slug} has no place: nothing on the page matches "${regionId}"`);
    if (config.isApp) element.classList.add(`veska-${type.slug.replace('_', '-')}`);
    this.region = new Region(element, { scrollsToTop: this.isPage });
    // Before the press is acted upon: it may lead to another route.
    const note = ({ target }: Event) => notePress(`${this.name}/${this.route}`, target);
    element.addEventListener('click', note, true);
    this.on('stop', () => element.removeEventListener('click', note, true));
  }

  /** Its bus, which is the tile itself. Code outside asks for it by this name. */
  get vent(): Emitter {
    return this;
  }
  get slug() {
    return this.type.slug;
  }
  get name() {
    return this.options.tileAppName ?? this.slug;
  }
  /** Whether the tile fills the screen of the app. */
  get isPage() {
    return !this.options.tileAppName;
  }
  get hasFailed() {
    return this.state === 'failed';
  }
  get hasStopped() {
    return this.state === 'stopped';
  }
  /** Whether the tile stands in the page editor, only to be looked at: the address is not its own then. */
  get isPreview() {
    return !!this.region.el.closest('.tile-preview');
  }
  get knowsRoutes() {
    return Boolean(this.screens);
  }
  /** Without any, a route replaces nothing: whoever stands in the tile follows it. */
  get hasScreens() {
    return Object.keys(this.screens?.routes ?? {}).length > 0;
  }
  get query() {
    return queryOf(this.route);
  }

  /** Resolves when the first screen stands, or the notice that the tile could not be opened. */
  async start(route = '') {
    if (this.state !== 'new') return;
    this.state = 'running';
    this.route = route;
    await this.prepareAndShow();
  }

  /** Shows the screen of a route and leaves the address alone; while the tile still loads, as soon as it can. */
  async open(route: string) {
    this.routeBefore ??= this.route;
    this.route = route;
    if (this.state === 'failed') await this.prepareAndShow();
    else if (this.given) await this.attempt(isCurrent => this.showRoute(isCurrent));
  }

  /** Goes to one of this tile's routes. With `trigger: false` only the address changes; with `replace`, Back skips the former one. */
  navigate(route: string, { replace = false, trigger = true } = {}) {
    if (this.hasStopped) return;
    const visit = () => this.isPreview || addressHistory.visit(this.addressOf(route), { replace });
    if (trigger) {
      return whenFree(this.region.el, () => {
        visit();
        void this.open(route);
      });
    }
    visit();
    this.route = route;
  }

  /** For the `href` of a link to one of this tile's routes. */
  href(route: string) {
    return `#${this.addressOf(route) || '/'}`;
  }

  /** The route that an address means for this tile; none where the address is that of another tile of its kind. */
  routeIn(address: string) {
    if (config.isApp || !address) return address;
    if (!this.options.isNamedInAddress) return address.startsWith(`${this.slug}_`) ? undefined : address;
    return address.startsWith(`${this.name}/`) ? address.slice(this.name.length + 1) : undefined;
  }

  hasRoute(route: string) {
    return Object.keys(this.screens?.routes ?? {}).some(pattern => matchRoute(pattern, route));
  }

  /** The record of this tile's settings. A tile that no page has placed gets the first of its kind, or a new one. */
  async record<N extends EntityName>(name: N, query?: Query<N>): Promise<RecordOf<N>> {
    const record = recordOf(name, { id: this.options.featureTileId || null } as Settable<N>); // Every entity has an id.
    await (record as AnyRecord).fetch(query);
    return record;
  }

  /** Shows a view that has no route of its own. */
  show(view: AnyView) {
    if (this.hasStopped) return view.destroy();
    this.region.show(view);
    if (this.takesFocus()) focusScreen(`${this.name}/${this.route}`, this.region.el);
    this.hasShown = true;
    this.routeBefore = undefined;
    this.trigger('show', view);
  }

  stop() {
    if (this.hasStopped) return;
    this.state = 'stopped';
    this.turn++;
    this.guarded(() => this.region.reset());
    this.guarded(() => this.given && this.screens?.stop?.(this.given));
    this.guarded(() => this.trigger('stop'));
    this.given = undefined;
    this.endListening().off();
  }

  /** Whether a new screen takes the focus: not from somebody who is at work elsewhere, and not when the tile starts with its page. */
  private takesFocus() {
    const focused = document.activeElement;
    if (focused === this.region.el) return true;
    const isLinkFollowed = focused instanceof HTMLAnchorElement && !this.region.el.contains(focused);
    return this.hasShown && (isFocusLost() || isLinkFollowed);
  }

  private addressOf(route: string) {
    if (config.isApp) return joinAddress(this.slug, route);
    return route && this.options.isNamedInAddress ? `${this.name}/${route}` : route;
  }

  private prepareAndShow() {
    this.state = 'running';
    // What the server has put there already is better to look at than a placeholder.
    if (this.region.currentView || !(this.region.el.textContent?.trim() || this.region.el.querySelector('img, .veska-tile')))
      this.region.show(new LoadingView({ shape: 'card' }));
    return this.attempt(async isCurrent => {
      if (!this.given) await this.prepare(isCurrent);
      if (isCurrent()) await this.showRoute(isCurrent);
    });
  }

  private async prepare(isCurrent: () => boolean) {
    const { openTiles } = this.type.feature;
    if (openTiles && !openTiles.includes(this.slug)) signedIn();
    const code = (await this.type.load()).default;
    this.screens = typeof code === 'function' ? await code(this) : code;
    if (!isCurrent()) return;
    this.showTitle();
    const { loadingShape } = this.screens;
    if (loadingShape && this.region.currentView instanceof LoadingView) this.region.show(new LoadingView({ shape: loadingShape }));
    const given = { ...(await this.needed(this.screens.needs)), tile: this };
    if (!isCurrent()) return;
    await this.screens.start?.(given);
    if (!isCurrent()) return this.screens.stop?.(given);
    this.given = given;
    vent.trigger(`trigger:${this.slug}:start` as `trigger:${string}_tile:start`, this.options.model, this.options, this);
  }

  private async needed(needs: Needs = {}): Promise<{ [name: string]: unknown }> {
    return Object.fromEntries(await Promise.all(Object.entries(needs).map(async ([name, need]) => [name, await need(this)])));
  }

  private async showRoute(isCurrent: () => boolean) {
    const routes = Object.entries(this.screens!.routes ?? {});
    const [pattern = '', screen] = routes.find(([pattern]) => matchRoute(pattern, this.route)) ?? routes[0] ?? [];
    this.trigger('route', this.route);
    this.showTitle(); // The last screen may have had one of its own.
    const coming = screen && viewOf(screen, { ...this.given!, ...matchRoute(pattern, this.route) });
    const view = await (coming && this.hasShown ? this.waitFor(coming, pattern, isCurrent) : coming);
    if (!isCurrent() || (view && this.keepsWork())) return view?.destroy();
    if (view) this.show(view);
    else if (this.region.currentView instanceof LoadingView) this.region.reset();
  }

  /**
   * The screen that stands would not tell that a press has worked. One of the same kind, such as the settings of another house, would also
   * take what is meant for the next, and rests.
   */
  private async waitFor<Coming>(coming: Promise<Coming>, pattern: string, isCurrent: () => boolean) {
    const standing = this.region.currentView?.el;
    const route = this.routeBefore ?? this.route;
    standing?.toggleAttribute('inert', route !== this.route && !!matchRoute(pattern, route));
    try {
      return await withSpinner(coming);
    } finally {
      if (isCurrent()) standing?.removeAttribute('inert');
    }
  }

  /** Whoever has begun to enter something while the next screen was on its way goes on with that, back at its address. Another press asks. */
  private keepsWork() {
    if (!wouldLoseWork([this.region.el])) return false;
    const route = this.routeBefore ?? this.route;
    // After a step back, the page that was on its way stays the one that Back leads to.
    const replace = addressHistory.savedStates.at(-2) === this.addressOf(route);
    this.navigate(route, { replace, trigger: false });
    this.routeBefore = undefined;
    return true;
  }

  private showTitle() {
    if (this.isPage && this.screens?.title) setTitle(this.screens.title);
  }

  /** Whatever goes wrong in a tile stays in its own place, with a way on. */
  private async attempt(work: (isCurrent: () => boolean) => Promise<void>) {
    const turn = ++this.turn;
    const isCurrent = () => turn === this.turn;
    try {
      await work(isCurrent);
    } catch (problem) {
      if (!isCurrent()) return;
      if (this.keepsWork()) reportFailure(problem);
      else this.fail(problem);
    }
  }

  private fail(problem: unknown) {
    const isLoginMissing = !isSignedIn() && problem instanceof Refused && problem.status === 401;
    if (!isLoginMissing) this.log(problem);
    this.state = 'failed';
    if (!this.given) this.stopListening(); // Its start runs again at the next try.
    if (this.isPage) setTitle(this.screens?.title);
    this.guarded(() => this.region.reset());
    const above = isMissing(problem) ? this.routeAbove() : undefined;
    if (above !== undefined)
      return this.show(new FailedView(failedFetch(problem, { back: () => this.navigate(above, { replace: true }) })));
    if (isLoginMissing) return this.show(signInFirst());
    // Some browsers remember that a script did not arrive, and after an upgrade a page asks for scripts that are gone: only a reload helps.
    const isCodeMissing = !(problem instanceof Refused);
    // On the web only the server can lead to the login, and back here after it.
    const isSessionOver = !config.isApp && problem instanceof Refused && problem.status === 401;
    const advice = isOnline() ? '' : '\nYou are offline. Try again when you have a connection.';
    // Offline, that the server was not reached is said already.
    const reason = problem instanceof Refused && !(advice && problem instanceof NotReached) ? `\n${problem.message}` : '';
    const needsReload = isCodeMissing || isSessionOver;
    const retry = () => (needsReload && navigator.onLine ? reloadPage() : void this.prepareAndShow());
    const notice = new FailedView({
      text: `${this.isPage ? 'This page' : 'This part of the page'} could not be opened.${reason}${advice}`,
      retry: isMissing(problem) || isClosed(problem) ? undefined : retry,
      back: this.isPage ? leavePage : undefined,
    });
    // For one part the page is not loaded again by itself: that would take somebody away from the rest of it.
    notice.listenTo(vent, 'trigger:app:onlineChanged', isBack => isBack && (this.isPage || !needsReload) && retry());
    this.show(notice);
  }

  /** The nearest of its own routes that the present one lies under: the list of the record that this one shows. */
  private routeAbove() {
    const parts = this.route.split('?')[0]!.split('/');
    while (parts.pop()) if (this.hasRoute(parts.join('/'))) return parts.join('/');
    return undefined;
  }

  private guarded(step: () => unknown) {
    try {
      step();
    } catch (problem) {
      this.log(problem);
    }
  }

  private log(problem: unknown) {
    getLogger(`VESKA.${this.type.feature.name}`).error(`The tile ${this.name} failed`, problem);
  }
}

async function viewOf<Options>(screen: Screen<Options>, options: Options) {
  const isClass = (given: Screen<Options>): given is new (options: Options) => AnyView => given.prototype instanceof View;
  return (isClass(screen) ? new screen(options) : await screen(options)) || undefined;
}

/** For a tile's `needs`: a visitor is asked to sign in. */
export function signedIn() {
  if (!isSignedIn()) throw new Refused(401);
}

const signInFirst = () =>
  new EmptyView({
    text: 'Please sign in to see this.',
    picture: lock,
    actions: html`<button type="button" class="button" @click=${goToLogin}>Sign in</button>`,
  });

/** Back, also to the page of the portal that led here, or to the first page where there is nothing to go back to. */
export function leavePage() {
  if (addressHistory.canGoBack) vent.trigger('trigger:app:back');
  else if (config.isApp) vent.trigger('trigger:menu:gotoRoute', '');
  else if (document.referrer.startsWith(`${location.origin}/`)) history.back();
  else location.assign('/');
}
