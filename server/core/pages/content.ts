import { tryDecodeURI } from 'hono/utils/url';
import { allEntities, kindOfTile, timestampOf, type Entity } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { audiencesOf, contentAreaMarkup, tileMarkup } from '../../pages';
import { faultAt, Problem } from '../../problem';
import { pointsAt, relationsTo, storedValue, updateRow, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { contains, joined, sql, tableOf, type Sql } from '../../sql';
import { moveLinks } from './page-links';

/** Pages and plugins: a content area of their own, drawn when "html" is asked for. */
export const drawnRules: EntityRules = {
  expands: {
    html: (rows, caller) =>
      rows.forEach(row => {
        row.html = String(contentAreaMarkup(caller, row.content_area_id));
      }),
  },
};

export const pageRules: EntityRules = {
  ...drawnRules,
  indexes: ['slug'],
  beforeDelete(page, { server }) {
    const reason = reasonToStay(page, server);
    if (reason) throw new Problem(409, reason);
  },
  beforeSave({ values, before }, { person, server }) {
    values.slug &&= slugIn(values.slug);
    const page = { ...before, ...values };
    if (before) refuseLosing(page, before, server);
    refuseClosedHome(page);
    if (person && values.slug && values.slug !== before?.slug) refuseOwnAddress(server, values.slug);
    if (person && values.security_scheme !== before?.security_scheme) refuseUnknownAudience(server, values.security_scheme);
  },
  afterSave({ id, values: { name, slug, content_area_id }, before }, caller) {
    if (slug && before?.slug && slug !== before.slug) moveLinks(caller, before.slug, slug);
    const areas = caller.server.records('Core.ContentArea');
    if (!before && !content_area_id) areas.save({ name, page_id: id });
    // Its area is called after it, unless somebody has given that a name of its own.
    if (name && before && name !== before.name)
      for (const area of areas.list({ page_id: id, name: before.name })) areas.store({ name }, area.id);
  },
};

/**
 * The slug in what somebody has entered. Old addresses are copied from a browser: whole, and with codes for accents and spaces.
 * Links are made of it: with a slash in front, they would lead to another host.
 */
const slugIn = (entered: string) => tryDecodeURI(entered.replace(/^https?:\/\/[^/]+(?=\/.)/i, '')).replace(/^\/+(?=.)|(?<=.)\/+$/g, '');

/** Nobody would see a page where the system answers by itself, as at "/login". */
function refuseOwnAddress({ app }: Server, slug: string) {
  const [routes] = app.router.match('GET', `/${slug}`);
  if (routes.every(([[, { path }]]) => path === '/*')) return;
  throw faultAt('slug', `The system itself answers at /${slug}. Please enter another address.`);
}

/** Why this page has to stay where people are led to it, if it has to. */
function reasonToStay({ id, name, system }: Row, server: Server) {
  if (system) return `The system itself leads people to ${name}. If it no longer does, switch "System" off first.`;
  if (id !== server.settings().site_privacy_policy) return;
  return `${name} is the privacy policy, which everybody has to be able to read. Please enter another page for that in the settings first.`;
}

const isOpenToAll = ({ security_scheme }: Row) => ['', 'public'].includes(security_scheme ?? '');

export const settingRules: EntityRules = {
  beforeSave({ values: { site_privacy_policy: id }, before }, { server }) {
    const page = id !== before?.site_privacy_policy && server.records('Core.Page').first({ id });
    if (page && !(page.is_active && isOpenToAll(page)))
      throw faultAt('site_privacy_policy', 'Everybody has to be able to read the privacy policy. Please enter a page that is open to all.');
  },
};

function refuseLosing(page: Row, before: Row, server: Server) {
  const lost = [
    page.system && page.slug !== before.slug && 'slug', // The privacy policy is found at any address.
    !page.is_active && before.is_active && 'is_active',
    !isOpenToAll(page) && page.security_scheme !== before.security_scheme && 'security_scheme',
  ].find(Boolean);
  const reason = lost && reasonToStay(page, server);
  if (reason) throw faultAt(lost, reason);
}

/** Every page leads to it, also the one that says "You may not see this page". */
function refuseClosedHome(page: Row) {
  if (!page.home_page || isOpenToAll(page) || page.security_scheme === 'members') return;
  throw faultAt('security_scheme', 'Everybody is led to the home page, so it has to be open to the public or to all members.');
}

/** It would close the page to everybody but the administrator who has just tried it. */
function refuseUnknownAudience(server: Server, scheme?: string) {
  const known = ['public', ...audiencesOf(server).map(([name]) => name)];
  if (!scheme || known.includes(scheme)) return;
  throw faultAt('security_scheme', `Security scheme must be one of these: ${known.join(', ')}`);
}

export const placementRules: EntityRules = {
  goesWith: ['parent_id', 'content_area_id'],
  filters: { displayType: () => undefined }, // Lists are always flat; `children` nests them.

  beforeSave({ values, before }, { database }) {
    // A page shows what stands in its tiles only where it is the page's own.
    const parent = values.parent_id === undefined ? before?.parent_id : values.parent_id;
    if (parent) values.content_area_id = storedValue(database, 'Core.PageTile', parent, 'content_area_id');
    if (before) return refuseVanishing(values, before);
    values.order = values.order > 0 ? values.order - 0.5 : 1e9; // Before the one that has this place now, or last.
  },
  afterSave({ id, values: { content_area_id }, before }, caller) {
    if (!before) numberTiles(caller.database, content_area_id);
    touchPages(caller, [content_area_id, before?.content_area_id]);
    if (!before || !content_area_id || content_area_id === before.content_area_id) return;
    // What stands in a tile goes with it to another page, which would not show it otherwise.
    const tiles = caller.server.records('Core.PageTile');
    for (const inner of tiles.list({ parent_id: id })) tiles.store({ content_area_id }, inner.id);
  },
  afterDelete({ content_area_id }, caller) {
    numberTiles(caller.database, content_area_id);
    touchPages(caller, [content_area_id]);
  },
};

/** "Unselect All" in the form of a type or a content area would otherwise take tiles off their pages, and nothing would say where they were. */
function refuseVanishing({ content_area_id: area, tile_type_id: type }: Row, before: Row) {
  const lost = [
    before.content_area_id && area === null && 'content_area_id',
    before.tile_type_id && before.foreign_id && ![undefined, before.tile_type_id].includes(type) && 'tile_type_id',
  ].find(Boolean);
  if (lost) throw faultAt(lost, 'Tiles stay on their page, and of their type. To delete one, open its page.');
}

/** The administration finds a placement by the record that holds its settings. */
export const administeredPlacementRules: EntityRules = {
  ...placementRules,
  /** Whoever enters another place there does not see which tiles have it. */
  afterSave(change, caller) {
    placementRules.afterSave!(change, caller);
    for (const area of [change.values.content_area_id, change.before?.content_area_id]) if (area) numberTiles(caller.database, area);
  },
  filters: {
    foreign_entity_id: id => sql`foreign_id = ${id}`,
    foreign_entity_type: type => sql`tile_type_id IN (SELECT id FROM ${tableOf('Core.TileType')} WHERE ${contains(sql`type`, type)})`,
  },
};

export const tileRules = (entity: Entity): EntityRules | undefined =>
  entity.tile && {
    goesWith: ['page_tile_id'],
    // The page editor puts it in place without loading the page again.
    answerMade(row, caller) {
      if (!row.page_tile_id) return;
      const children = caller.server.records('Core.PageTile').count({ parent_id: row.page_tile_id }) > 0;
      Object.assign(row, { html: String(tileMarkup(caller, row.page_tile_id)), module: true, children });
    },

    afterSave({ id, values, before }, caller) {
      const placement = values.page_tile_id ?? before?.page_tile_id;
      if (!placement) return;
      const tile_type_id = tileTypeOf(caller.server, entity).id;
      updateRow(caller.database, 'Core.PageTile', placement, { foreign_id: id, tile_type_id });
      touchPagesWith(caller, sql`${placement}`);
    },
  };

export const tileTypeRules: EntityRules = {
  beforeSave({ values, before }) {
    const lost =
      before && kindOfTile(before) && ['type', 'plugin', 'extends'].find(key => values[key] !== undefined && values[key] !== before[key]);
    if (lost)
      throw faultAt(lost, 'By this the pages find these tiles, and would lose them all. To offer no more of them, switch "Add" off.');
  },
};

/** Plugins and tile types follow the code: a tile that was added since the last start can be placed. */
export function registerFeatures(server: Server) {
  for (const name of new Set(allEntities().map(({ featureName }) => featureName))) pluginOf(server, name);
  for (const entity of allEntities()) if (entity.tile) tileTypeOf(server, entity);
}

function pluginOf(server: Server, name: string) {
  const plugins = server.records('Core.Plugin');
  const said = server.features.find(({ plugin }) => plugin?.name === name)?.plugin;
  const usual = { name, plugin: name, path: name.toLowerCase(), version: '1.0.0', model_version: 1, status: 1 };
  return plugins.first({ plugin: name }) ?? plugins.save({ ...usual, ...said });
}

/** One that somebody has deleted is made anew: its tile can still be placed. */
function tileTypeOf(server: Server, entity: Entity) {
  const types = server.records('Core.TileType');
  return types.first({ type: entity.prefix }) ?? types.save(describeTile(entity, pluginOf(server, entity.featureName)));
}

const describeTile = ({ prefix, label, entityName, featureName, question }: Entity, plugin: Row) => ({
  plugin_id: plugin.id,
  type: prefix,
  name: label,
  plugin: featureName,
  extends: entityName,
  add: 1,
  edit: 1,
  delete: 1,
  tile: 1,
  question: question ? 1 : 0,
});

/** Counts the tiles of each cell from 1: the page editor finds a tile's place in its list by its `order`. */
export function numberTiles(database: Caller['database'], area: number | null) {
  const cell = sql`coalesce(parent_id, 0), coalesce("row", 0), coalesce("column", 0)`;
  database.run(sql`
    UPDATE ${tableOf('Core.PageTile')} SET "order" = place, modified = ${timestampOf()} FROM (
      SELECT id AS tile, row_number() OVER (PARTITION BY ${cell} ORDER BY "order", id) AS place
      FROM ${tableOf('Core.PageTile')} WHERE content_area_id IS ${area})
    WHERE id = tile AND "order" IS NOT place`);
}

/** Devices fetch the pages that have changed, and a page changes with its tiles. */
export function touchPages({ database }: Caller, areas: readonly (number | null | undefined)[]) {
  database.run(sql`UPDATE ${tableOf('Core.Page')} SET modified = ${timestampOf()} WHERE content_area_id IN ${areas.filter(Boolean)}`);
}

/** The same for pages with these placements. */
export const touchPagesWith = (caller: Caller, placements: Sql) =>
  touchPages(caller, caller.database.column(sql`SELECT content_area_id FROM ${tableOf('Core.PageTile')} WHERE id IN (${placements})`));

/** For a kind of record that tiles can name: the SELECT of the placements of those that name one of them. */
export function placementsNaming(entity: Entity) {
  // Each tile names its own placement, too. That has the rules above.
  const ways = relationsTo(entity).filter(({ owner, key }) => owner.tile && key !== 'page_tile_id');
  if (!ways.length) return;
  return (id: number) => {
    const naming = ways.map(({ owner, key }) => sql`SELECT page_tile_id FROM ${tableOf(owner)} WHERE ${pointsAt(owner, key, [id])}`);
    return joined(naming, ' UNION ');
  };
}

/** A page is drawn with what its tiles name, such as pictures and areas, and changes with that. */
export function namedByTilesRules(entity: Entity): EntityRules | undefined {
  const placements = placementsNaming(entity);
  if (!placements) return;
  const touch = ({ id }: Row, caller: Caller) => touchPagesWith(caller, placements(id));
  return { afterSave: touch, beforeDelete: touch };
}
