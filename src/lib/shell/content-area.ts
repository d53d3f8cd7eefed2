import { config } from '../config';
import { getLogger, type Logger } from '../log';
import { decodePart } from '../text';
import type { Wrapped } from '../views';
import { lateTileTypeOf, tileTypeOf } from './features';
import { addressHistory } from './history';
import { TileApplication, type TileOptions } from './tile-application';

/** The tiles that run in tile elements, oldest first, by their names: "core_html_tile_25". */
export const tileApplications: { [name: string]: TileApplication } = {};

/** Nothing for an element that a page has looked for in vain. */
type Area = string | Wrapped<ParentNode> | null | undefined;

/** Starts the tile of every tile element inside. Resolves when each shows its first screen, or that it failed. */
export async function renderContentArea(area: Area, options?: Partial<TileOptions>) {
  getLogger('VESKA').trace('renderContentArea begin');
  await Promise.all(tileElementsIn(area).map(element => startTileApp(element, options)));
  getLogger('VESKA').trace('renderContentArea end');
}

export function destroyContentArea(area: Area) {
  getLogger('VESKA').trace('destroyContentArea begin');
  // Inner tiles first: the one around them takes their elements along.
  for (const element of tileElementsIn(area).reverse()) stopTileApp(element);
  getLogger('VESKA').trace('destroyContentArea end');
}

/** A tile that runs is left alone; so is one of a feature that is not installed here. */
export async function startTileApp(element: HTMLElement, given?: Partial<TileOptions>) {
  const slug = element.dataset.tileType ?? '';
  const type = tileTypeOf(slug) ?? (await awaitedType(slug, element));
  const name = nameOf(element);
  const running = tileApplications[name];
  // Its screen may have been drawn while the element was off the page, as when an editor moves it.
  if (running && element.isConnected) running.region.attached();
  if (!type || running) return running;
  const log = getLogger(`VESKA.${type.feature.name}`);
  log.trace(`startTileApp ${name}`);
  const isNamedInAddress = document.querySelector(`.veska-tile[data-tile-type="${slug}"]`) !== element;
  const tile = new TileApplication(type, { ...settingsIn(element, log), ...placementOf(element), isNamedInAddress, ...given });
  tileApplications[name] = tile;
  tile.on('stop', () => delete tileApplications[name]);
  await tile.start(config.isApp ? '' : tile.routeIn(addressHistory.address));
  return tile;
}

/** Given its element, or the name under which it runs. */
export function stopTileApp(given: HTMLElement | string) {
  if (typeof given === 'string') return tileApplications[given]?.stop();
  waiting.delete(given);
  tileApplications[nameOf(given)]?.stop();
}

/**
 * The placed tiles share one address. The newest that knows its route takes it; an empty one sends all to their start.
 * Of several tiles of one kind the others go there, too, or Back would not lead out of their screens.
 * A tile without screens hears of every address, since only what stands in it can tell whether it follows.
 */
export function routePlacedTiles(address: string, slug?: string) {
  const takers = takersOf(address, slug);
  for (const { tile, route } of takers) if (tile.route !== route) void tile.open(route);
  return takers.length > 0;
}

/** The elements of the placed tiles that would show another screen; nothing where no tile takes the address. */
export function tilesReplacedBy(address: string, slug?: string) {
  const takers = takersOf(address, slug);
  if (takers.length) return takers.flatMap(({ tile, route }) => (tile.route === route || !tile.hasScreens ? [] : tile.region.el));
}

function takersOf(address: string, slug?: string) {
  if (document.getElementById(decodePart(address))?.closest('.prose')) return []; // The link leads to a part of a text.
  const tiles = Object.values(tileApplications).filter(tile => !slug || tile.slug === slug);
  const arrivals = tiles.map(tile => {
    const route = tile.routeIn(address);
    return { tile, route: route ?? '', isMeant: route !== undefined };
  });
  if (!address) return arrivals;
  const able = arrivals.filter(({ tile, route, isMeant }) => isMeant && tile.hasRoute(route));
  const taker = able.find(({ tile, route }) => tile.route === route) ?? able.at(-1);
  return arrivals.filter(arrival => arrival === taker || !arrival.isMeant || !arrival.tile.hasScreens);
}

/** The tile elements whose definitions are on their way. One that is stopped meanwhile never starts. */
const waiting = new WeakSet<HTMLElement>();

async function awaitedType(slug: string, element: HTMLElement) {
  waiting.add(element);
  const type = await lateTileTypeOf(slug);
  return waiting.has(element) ? type : undefined;
}

/** A selector or a wrapped set may name several areas, also one inside the other. */
function tileElementsIn(area: Area) {
  const areas = typeof area === 'string' ? document.querySelectorAll(area) : area instanceof Node ? [area] : Array.from(area ?? []);
  return [...new Set([...areas].flatMap(one => [...one.querySelectorAll<HTMLElement>('.veska-tile')]))];
}

const nameOf = ({ dataset }: HTMLElement) => `${dataset.tileType}_${dataset.pageTileId}`;

function placementOf(element: HTMLElement): TileOptions {
  const { pageTileId, featureTileId, featurePluginId } = element.dataset;
  const inner = `#veskaTileInner${CSS.escape(`_${pageTileId}`).slice(1)}`;
  return {
    tileAppId: numberOrText(pageTileId),
    featureTileId: numberOrText(featureTileId),
    pluginId: numberOrText(featurePluginId),
    tileAppName: nameOf(element),
    regionId: element.querySelector<HTMLElement>(inner) ?? document.querySelector<HTMLElement>(inner) ?? element,
  };
}

const numberOrText = (value?: string) => (value && /^\d+$/.test(value) ? Number(value) : value);

function settingsIn(element: HTMLElement, log: Logger): object {
  const script = [...element.querySelectorAll('script')].find(script => script.closest('.veska-tile') === element);
  if (!script) return {};
  try {
    const settings: unknown = JSON.parse(script.text);
    if (typeof settings === 'object' && settings) return settings;
    log.warn('Tile setting options must be a valid json object');
  } catch (problem) {
    log.warn(String(problem));
  }
  return {};
}
