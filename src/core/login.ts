import { tabStorage } from '../platform/storages';
import { config } from '../lib/config';
import { recordOf, type RecordOf } from '../lib/data';
import type { Row } from '../lib/entity';
import { isSignedIn } from '../lib/session';
import { isSitePath, LoginComponent, type LoginOptions } from '../lib/session/login';
import { setOnline, showBars, siteSettings, type TileApplication } from '../lib/shell';
import { parseQueryString } from '../lib/text';

/** The site's settings say whether registration is offered. */
export const loginNeeds = { siteSettings };

/**
 * Where each group lands on the web: the rows of this login tile, else of the site's first. The app has its default tile.
 * Asked for after the login, since a visitor is not told of pages for members.
 */
export async function redirectRows(tile: TileApplication) {
  if (config.isApp) return '/user';
  const given = tile.options.model as Row | undefined; // From a page that hands its tile the settings.
  const settings = given
    ? recordOf('Core.LoginTile').set(given, { fromServer: true })
    : await tile.record('Core.LoginTile', { expand: ['redirects', 'redirects.redirect'] });
  const rows = settings.related('redirects')?.models ?? [];
  return Promise.all(rows.map(async row => ({ group: row.get('group'), _redirect: { slug: (await pageOf(row))?.get('slug') } })));
}

/** A server need not expand through a relation. A page that the person may not see leads nowhere. */
async function pageOf(row: RecordOf<'Core.Redirect'>) {
  const id = row.get('redirect');
  if (!id || '_redirect' in row.attributes) return row.related('redirect');
  return recordOf('Core.Page', { id })
    .fetch()
    .catch(() => undefined);
}

/** Starts the login component as the whole of a tile. A feature's own login tile brings its screens and records in `options`. */
export function startLogin(tile: TileApplication, options: Omit<LoginOptions, 'region'> = {}) {
  if (config.isApp && tile.isPage) takeWholeScreen(tile);
  const component = new LoginComponent();
  const asked = askedRedirect(tile);
  if (asked.redirect && leadOn(asked.redirect)) return component;
  // Whoever tries to log in believes that they are online; the attempt will tell.
  if (config.isApp) component.vent.on('trigger:onLoginButtonClick', () => setOnline(true));
  return component.startExtension({ ...startOptions(tile), ...options, ...asked, region: tile });
}

const ledTo = 'VESKA.ledTo';

/**
 * Whoever has signed in on another tab, or comes by the address that their browser suggests, goes on without the form. Not those who are sent
 * back from there: they may not see that page as who they are, and would go round in circles.
 */
function leadOn(address: string) {
  const isSentBack = tabStorage.getItem(ledTo) === address;
  tabStorage.removeItem(ledTo);
  if (config.isApp || !isSignedIn() || isSentBack) return false;
  tabStorage.setItem(ledTo, address);
  location.replace(address);
  return true;
}

function startOptions({ options }: TileApplication): Partial<LoginOptions> {
  const given = ['autoLogin', 'site', 'email', 'password', 'defaultView'].filter(name => options[name]);
  return Object.fromEntries(given.map(name => [name, options[name]]));
}

/** Somebody who was sent here from a page goes back to it. A query in the tile's own route sets the usual redirect aside. */
function askedRedirect(tile: TileApplication) {
  const { url } = { ...parseQueryString(location.search.slice(1)), ...tile.query };
  // No server sees what follows a "#". The browser has kept it through the way to the login.
  if (isSitePath(url)) return { redirect: tile.query.url ? url : url + location.hash };
  return url || Object.keys(tile.query).length ? { redirect: undefined } : {};
}

function takeWholeScreen(tile: TileApplication) {
  const wrapper = tile.region.el.closest('.veska-mobile-content-wrapper');
  wrapper?.classList.add('veska-pretty-background');
  tile.on('stop', () => wrapper?.classList.remove('veska-pretty-background'));
  showBars({ titleBar: false, tabBar: false });
}
