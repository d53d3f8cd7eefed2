import type { Value } from '../../platform/database';
import { configure, type AppMenuItem, type Config } from '../config';
import { Emitter, loadWriting, once } from '../data';
import { followEntities, type Entity, type Row } from '../entity';
import { getLogger, type Logger } from '../log';
import { random } from '../text';
import type { TileCode } from './screens';

export interface TileType {
  slug: string;
  feature: Feature;
  /** The definition of its settings. */
  entity?: Entity;
  load(): Promise<{ default: TileCode }>;
}

/** A statement, or a function that looks at the device's tables and answers further steps. */
export type UpgradeStep =
  | string
  | ((runSql: (sql: string, ...values: Value[]) => Promise<Row[]>) => Promise<readonly UpgradeStep[] | void>);

export interface FeatureDefinition {
  /** The feature runs only where the hosting page names it in `optionalFeatures`. */
  isOptional?: boolean;
  /** Fetches the records and tiles that no first screen needs. */
  lateDefinitions?(): Promise<unknown>;
  /** Fetches what only code outside the repository calls. It joins the feature under its own names. */
  published?(): Promise<object>;
  /** The version of its tables on the device; 1 unless given. An app whose version is below the server's has to be updated. */
  modelVersion?: number;
  /** Under each version: what brings the rows there from the one before. New tables and columns come by themselves. */
  upgradeScripts?: { readonly [version: number]: readonly UpgradeStep[] };
  /** Tiles without a record of settings, by slug. Those that the feature defines with `tile(…)` are found by themselves. */
  tiles?: { [slug: string]: TileType['load'] };
  /** The tiles that work without a login. All others of the feature ask a visitor to sign in; without this list, none does. */
  openTiles?: readonly string[];
  /** The portal's pages whose tile reads the rest of their path: `{ events: 'corvanta_main_events_tile' }` for "/events/corporate". */
  sections?: { readonly [path: string]: string };
  /** Joins the menu of the app. */
  menu?: readonly AppMenuItem[];
  /** Settings that the feature brings along, such as its `defaultTile`. Those of the hosting page win. */
  config?: Partial<Config>;
  /** Runs once, after the session is restored and before the first tile starts. */
  start?(): unknown;
  /** Takes the feature's own push notifications. Runs once in the app, after the first screen, or when that takes long. */
  followPushes?(): Promise<void>;
}

export interface Feature extends FeatureDefinition {
  name: string;
  start(): Promise<unknown>;
  tileTypes: { [slug: string]: TileType };
  /** The bus that the tiles of this feature share. */
  vent: Emitter;
  /** The same bus as pages and the operator's features ask for it. */
  channel: { name: string; vent: Emitter };
  logger: Logger;
  getChannel(): Feature['channel'];
}

/** Makes a feature. All that its definition holds besides is published with it, as `VESKA.Core.Model` is. */
export function feature<Own extends object>(name: string, definition: FeatureDefinition & Own): Feature & Own {
  const vent = new Emitter();
  const channel = { name: `VESKA.${name}.channel${random(100_000, 999_999)}`, vent };
  const made = {
    ...definition,
    name,
    tileTypes: {} as Feature['tileTypes'],
    vent,
    channel,
    getChannel: () => channel,
    logger: getLogger(`VESKA.${name}`),
    start: once(async () => definition.start?.()), // A page editor calls it again for each tile that it makes.
  };
  followEntities(name, entity => {
    if (!entity.tile) return;
    // A definition is shared with the server, which must not know what screens are.
    // Once, since each import is a task of its own: thirty tiles of one kind would be laid out one by one.
    const load = once(entity.tile.load as TileType['load']);
    made.tileTypes[entity.tile.slug] = { slug: entity.tile.slug, feature: made, entity, load };
    const twin = `${entity.tile.slug}_admin`;
    made.tileTypes[twin] = { slug: twin, feature: made, entity, load: () => loadAdministration!(entity) };
  });
  for (const [slug, load] of Object.entries(definition.tiles ?? {})) made.tileTypes[slug] = { slug, feature: made, load };
  return made;
}

/** All features, in the order of their registration. */
export const features: Feature[] = [];

export function register(added: Feature) {
  features.push(added);
  configure(added.config ?? {});
}

/** Resolves when every definition is known. Whoever finds a record or a tile by a name in data waits for it. */
export const loadLateDefinitions = () => Promise.all(features.map(({ lateDefinitions }) => lateDefinitions?.()));

/**
 * Fetches what a first screen did without, once that screen has had the line for its own requests. A failure is reported to whoever
 * needs it later.
 */
export function prefetchTheRest() {
  const fetchSaving = () => void Promise.allSettled([loadWriting(), import('./during-save')]);
  // Whoever begins to enter something will save it, and may have lost the line by then.
  for (const press of ['pointerdown', 'keydown']) window.addEventListener(press, fetchSaving, { once: true, capture: true });
  setTimeout(() => {
    fetchSaving();
    void Promise.allSettled([loadLateDefinitions(), publishTheRest()]);
  }, 1000);
}

/** Hosting pages and the operator's other features find all their names once this is done. They wait for them, also past a lost line. */
const publishTheRest = (): Promise<unknown> =>
  Promise.all([
    import('./published').then(names => Object.assign(window.VESKA, names)),
    ...features.map(async feature => Object.assign(feature, await feature.published?.())),
  ]).catch(() => window.addEventListener('online', publishTheRest, { once: true }));

/** Starts every feature. One that fails to start leaves the others running. */
export async function startFeatures() {
  for (const { logger, start } of features) {
    logger.trace('Module onStart begin');
    await start().catch(reportError);
    logger.trace('Module onStart end');
  }
}

let loadAdministration: ((of: Entity) => ReturnType<TileType['load']>) | undefined;

/** Every tile that has a record has a twin for the page editor, under its slug with "_admin". It runs only where this was called. */
export const administerTilesWith = (load: typeof loadAdministration) => {
  loadAdministration = load;
};

/** The first feature that knows the slug wins. */
export function tileTypeOf(slug: string): TileType | undefined {
  if (slug.endsWith('_admin') && !loadAdministration) return;
  return features.find(({ tileTypes }) => Object.hasOwn(tileTypes, slug))?.tileTypes[slug];
}

/** Fetches a tile's code when a press on its link begins, before the finger is up. If that fails, the tile says so once opened. */
export const preloadTile = (slug: string) => Promise.allSettled([tileTypeOf(slug)?.load()]);

/** A tile type too, once the late definitions are there. When they do not arrive: a tile that fails to open, and says so in its place. */
export const lateTileTypeOf = (slug: string): Promise<TileType | undefined> =>
  loadLateDefinitions().then(
    () => tileTypeOf(slug),
    problem => tileTypeOf(slug) ?? { slug, feature: features[0]!, load: () => Promise.reject(problem) },
  );
