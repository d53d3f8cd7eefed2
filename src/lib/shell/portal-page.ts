import { config } from '../config';
import { listOf } from '../data';
import { compareIds, isOn, type EntityName } from '../entity';
import { showMessage } from '../views';
import { tileApplications } from './content-area';
import { lateTileTypeOf } from './features';
import { goToLogin } from './go-to-login';
import { splitAddress } from './routes';

/** Shows the portal's page on which the tile of that slug stands. */
export async function gotoPortalPage(address: string) {
  const { slug, route } = splitAddress(address);
  if (slug === config.loginTile) return goToLogin();
  if (!slug.endsWith('_tile')) return openPath(address);
  const running = Object.values(tileApplications).find(tile => tile.slug === slug);
  if (running) {
    running.region.el.scrollIntoView();
    return running.navigate(route);
  }
  // A server that does not tell where its tiles stand may have a page under the tile's own name.
  const path = await pathOfTile(slug).catch(() => slug);
  if (path === undefined) return showMessage('alert', 'That page could not be found.');
  openPath(path + (route && `#${route}`));
}

// With a second "/" in front, the path would be the name of another host.
const openPath = (path: string) => location.assign(`${location.origin}/${path.replace(/^\/+/, '')}`);

/** The oldest page with such a tile that this person may see. */
async function pathOfTile(slug: string) {
  const name = (await lateTileTypeOf(slug))?.entity?.name as EntityName | undefined;
  const tiles = name ? await listOf(name as 'Core.HtmlTile').fetch({ expand: ['page_tile_id'] }) : undefined;
  const areas = tiles?.models.flatMap(tile => tile.related('page_tile_id')?.get('content_area_id') ?? []) ?? [];
  if (!areas.length) return;
  const pages = await listOf('Core.Page').fetch({ where: { content_area_id: areas, is_active: 1 }, sort: 'id' });
  // A server that does not know these filters answers with every page.
  const page = pages.models.find(one => isOn(one.get('is_active')) && areas.some(area => compareIds(area, one.get('content_area_id'))));
  return page && (page.get('home_page') ? '' : (page.get('slug') ?? undefined));
}
