import { config } from '../config';
import { vent } from '../data';
import { compareIds } from '../entity';
import { imageAddress } from '../files';
import { answerOtherTabs, isSignedIn, logoutUser, session } from '../session';
import { closeMenusLeftBehind, focusHeading, isFocusLost, settleWork, wouldLosePage } from '../views';
import { renderContentArea, routePlacedTiles, tileApplications, tilesReplacedBy } from './content-area';
import { features, prefetchTheRest, startFeatures, type Feature } from './features';
import { addressHistory } from './history';
import { navigate } from './router';
import { prepare } from './start';

/** A page of the web portal comes to life: each tile element in it becomes a running tile. */
export async function startPortal(installed: readonly Feature[]) {
  prepare(installed, { isApp: false });
  config.historyRoot ??= historyRootOf(location.pathname);
  followAddresses();
  followOtherTabs();
  nameRouteForLogin();
  askAnewAfterBack();
  keepSizeAtInputs();
  answerOtherTabs();
  closeMenusLeftBehind();
  await startFeatures();
  followOwnLook();
  await renderContentArea(document);
  const page = document.querySelector('main');
  if (page && isFocusLost() && focusHeading(page) === page) page.ariaLabel = document.title;
  prefetchTheRest();
}

/**
 * All tabs share one session. Once somebody signs out, or somebody else in, each would go on showing the former person's records.
 * Those that wait at the login go on to their pages: a browser may open all tabs of the day before at once.
 */
function followOtherTabs() {
  const tabs = new BroadcastChannel('VESKA.session');
  const leave = () => location.assign('/login');
  vent.on('trigger:login:accepted', () => tabs.postMessage(session.user.id));
  vent.on('trigger:logout:after', () => {
    tabs.postMessage(null);
    leave();
  });
  tabs.onmessage = ({ data: present }) => {
    if (!isSignedIn()) {
      if (!present || location.pathname !== '/login' || wouldLosePage()) return;
      if (location.search || !config.loginRedirect) location.reload();
      else location.assign(config.loginRedirect); // Nobody was sent here from a page.
    } else if (!compareIds(present, session.user.id)) {
      settleWork(document.body); // Or the browser would ask, and "Stay" would keep the records on screen.
      leave();
    }
  };
}

/** The server's own link to the login leads back from there, to the page alone: it never sees what follows a "#". */
function nameRouteForLogin() {
  window.addEventListener('click', ({ target }) => {
    const link = (target as Element).closest<HTMLAnchorElement>('a[href^="/login?url="]');
    if (link) link.hash = location.hash;
  });
}

/** Back may show a page just as it was left, also to whoever has come to this desk since. Only the server knows who that is. */
function askAnewAfterBack() {
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted || !config.user || wouldLosePage()) return;
    document.body.hidden = true;
    location.reload();
  });
}

/**
 * An iPhone enlarges the page for a field with text below 16 px, and leaves it so. The portal's fields have such text where the phone is
 * held on its side. With a `maximum-scale` the page keeps its size. People can still zoom there; on other phones they could not.
 */
function keepSizeAtInputs() {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (viewport && /iPhone/.test(navigator.userAgent)) viewport.content += ', maximum-scale=1';
}

/** The server has drawn the page's bar, with the name and the picture that the person had then. */
function followOwnLook() {
  if (!isSignedIn()) return;
  const { member } = session;
  member.on('change:firstname change:lastname', () => {
    const name = `${member.text('firstname')} ${member.text('lastname')}`;
    for (const element of document.querySelectorAll('[data-own-name]')) element.textContent = name;
  });
  member.on('change:image', () => {
    const image = member.related('image');
    for (const element of document.querySelectorAll('[data-own-picture]')) {
      element.querySelector('img')?.remove();
      if (image) element.append(Object.assign(new Image(), { src: imageAddress(image), alt: '' }));
    }
  });
}

/** The part of the path that stands for the page itself, where more may follow it. Elsewhere routes stand after a "#". */
function historyRootOf(path: string) {
  const [administration] = /^\/(admin|frontend)\/\w+\/\w+\/index(?=\/|$)/.exec(path) ?? [];
  const sections = features.flatMap(feature => Object.entries(feature.sections ?? {}));
  const section = sections.find(
    ([name, tile]) => `${path}/`.startsWith(`/${name}/`) && document.querySelector(`[data-tile-type="${tile}"]`),
  );
  const root = administration ?? (section && `/${section[0]}`);
  return root && `${root}/`;
}

function followAddresses() {
  addressHistory.visit(addressHistory.address, { replace: true });
  addressHistory.replacedBy = address => tilesReplacedBy(address) ?? [];
  addressHistory.on('arrive', (address: string) => {
    // A tile whose code is on its way cannot say yet which routes are its own. It starts at the newest address.
    for (const tile of Object.values(tileApplications)) if (!tile.knowsRoutes) tile.route = tile.routeIn(address) ?? '';
    routePlacedTiles(address);
  });
  addressHistory.on('pass', (address: string) => {
    for (const tile of Object.values(tileApplications)) {
      const route = tile.routeIn(address);
      if (route !== undefined && tile.hasRoute(route)) tile.route = route;
    }
  });
  vent.on('trigger:menu:gotoRoute', address => (address === 'logout' ? void logoutUser() : navigate(address ?? '', { trigger: true })));
  vent.on('trigger:app:back', () => addressHistory.goBack());
}
