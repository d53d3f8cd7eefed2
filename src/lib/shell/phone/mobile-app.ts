import { device } from '../../../platform/device';
import { config, defaultTile } from '../../config';
import { Emitter, vent } from '../../data';
import { getLogger } from '../../log';
import { isSignedIn, logoutUser } from '../../session';
import { confirm, dismissWithPage, openWithPage, Region, showMessage, whenFree } from '../../views';
import { routePlacedTiles, tilesReplacedBy } from '../content-area';
import { lateTileTypeOf, tileTypeOf } from '../features';
import { addressHistory } from '../history';
import { splitAddress } from '../routes';
import { startAfresh } from '../screen-focus';
import { getAppModel } from './app-menu';
import { destinationOf, isAllowed, isLogout } from './destination';
import { MobileAppLayout } from './layout';

declare module '../../data/bus' {
  interface BusEvents {
    'trigger:login:app': [user?: unknown];
    'trigger:productTour:signup': [user?: unknown];
  }
}

declare module '../start' {
  interface SetByPage {
    /** The next menu route uses it in place of its own, once. */
    nextAnimation?: string;
  }
}

interface PageOptions {
  /** Starts the tile anew, also when it is the one on screen. */
  force?: boolean;
  /** "fade", "left", "right" or "up"; with "-nofade" the leaving page is not dimmed. */
  animation?: string;
  /** Back skips the page that is left. */
  replace?: boolean;
}

const log = /* @__PURE__ */ getLogger('VESKA.MobileApp');

/** Turns addresses into pages: from the menu, from screens, from Back and from the browser. */
export class MobileApp extends Emitter {
  readonly layout: MobileAppLayout;
  /** What a visitor asked for before being sent to the login. */
  private askedFor = '';
  /** Counts the pages asked for, so that one that had to wait for its definition loses to a later one. */
  private turn = 0;

  constructor(element: HTMLElement) {
    super();
    this.layout = new MobileAppLayout({ app: getAppModel() });
    new Region(element).show(this.layout);
    this.listenTo(vent, 'trigger:menu:gotoRoute', this.gotoRoute);
    this.listenTo(vent, 'trigger:app:back', this.goBack);
    this.listenTo(vent, 'trigger:login:app', () => this.getPage('core_login_tile'));
    this.listenTo(vent, 'trigger:productTour:signup', () => this.getPage('site_express_signup_tile'));
    addressHistory.replacedBy = address => this.replacedBy(address);
    this.listenTo(addressHistory, 'arrive', this.followAddress);
    this.listenTo(addressHistory, 'pass', this.noteAddress);
  }

  /** Resolves when the page has drawn. */
  async getPage(asked = '', { force = false, animation = 'fade', replace = false }: PageOptions = {}) {
    if (isLogout(asked)) return logoutUser();
    const turn = ++this.turn;
    const wanted = splitAddress(asked || defaultTile()).slug;
    const found = tileTypeOf(wanted) ?? (await lateTileTypeOf(wanted));
    if (turn !== this.turn) return;
    const { address, detour } = destinationOf(asked, { isSignedIn: isSignedIn(), isKnown: () => !!found });
    const { slug, route } = splitAddress(address);
    const type = slug === wanted ? found : tileTypeOf(slug);
    // The slug only: the rest of an address may be the key to a new password.
    log.trace(`Routing URI: ${slug} Forced: ${force} Animation ${animation}`);
    if (detour === 'login') log.info('Routing to the login tile instead');
    if (slug !== config.loginTile) this.askedFor = '';
    else if (detour) this.askedFor = asked;
    if (detour === 'unknown' || !type) showMessage('alert', 'That page could not be found.');
    if (!type) return log.error(`The application could not be found for the tile ${slug}`);

    const { pages } = this.layout;
    const running = pages.current;
    addressHistory.visit(address, { replace });
    if (!replace) startAfresh(`${slug}/${route}`);
    if (running?.slug === slug && !force) {
      if (running.route === route) return void routePlacedTiles('');
      if (running.hasScreens) running.region.el.focus({ preventScroll: true }); // Or it would stay on the button of the menu.
      return running.open(route);
    }
    if (route && !force && routePlacedTiles(route, slug)) return;
    if (running && endsBackStack(running.slug, slug)) addressHistory.forget();
    await pages.switchTileApp(type, route, animation);
  }

  /** Leaves nothing of the last person on screen or behind Back. */
  async startOver(address = '') {
    dismissWithPage();
    this.layout.pages.clear();
    this.layout.showBars({});
    addressHistory.forget();
    await this.getPage(address, { replace: true });
  }

  /** Goes on to what was asked for before the login. */
  finishLogin() {
    return this.startOver(this.askedFor);
  }

  /** Code outside may give null for what it leaves out. */
  private gotoRoute(asked?: string | null, usual?: string | null) {
    const address = asked ?? '';
    const animation = window.VESKA.nextAnimation || usual || undefined;
    delete window.VESKA.nextAnimation;
    const force = config.allowTileRestart;
    whenFree(force ? [document.body] : this.replacedBy(address), () => {
      dismissWithPage(); // A message can be pressed in front of a dialog, and may lead to another page.
      void this.getPage(address, { force, animation });
    });
  }

  /** The elements that go when an address is shown. */
  private replacedBy(address: string) {
    return [...openWithPage(), ...this.partsReplacedBy(address)];
  }

  private partsReplacedBy(address: string) {
    const { slug, route } = splitAddress(address || defaultTile());
    const running = this.layout.pages.current;
    if (running?.slug === slug && !running.hasScreens) return [];
    if (running?.slug === slug && running.route === route) return tilesReplacedBy('') ?? [];
    const placed = running?.slug === slug || !route ? undefined : tilesReplacedBy(route, slug);
    return placed ?? [document.body];
  }

  private followAddress(address: string) {
    dismissWithPage();
    if (!isLogout(address)) return void this.getPage(address, { replace: true });
    // The logout may be refused, and must not run again at a reload.
    addressHistory.back();
    void logoutUser();
  }

  private noteAddress(address: string) {
    const { slug, route } = splitAddress(address);
    const running = this.layout.pages.current;
    if (running?.slug === slug) running.route = route;
  }

  private async goBack(kind?: string) {
    if (addressHistory.goBack()) return;
    if (kind === 'hard-back' && device.exitApp && (await confirm('Are you sure you want to exit?'))) await device.exitApp();
  }
}

function endsBackStack(from: string, to: string) {
  const { loginTile } = config;
  return (to === loginTile && !isAllowed(from)) || (from === loginTile && isAllowed(from));
}
