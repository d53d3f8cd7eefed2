/*
 * Serves the administration's pages for editing what stands on pages and layouts, and the
 * addresses by which tiles are read and moved. An editor page finds the content area of its page
 * or layout, makes one if there is none, and hands its id to the hosted editor tile. Reading an
 * area gives a flat list of tiles with their places; writing takes such a list back, stores the
 * places that differ and numbers the cells again. Both go through `tilesOf`, which refuses an area
 * that nothing uses any more.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { allEntities, entityOf, type Entity, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { bodyOf, isRecord } from '../../http/requests';
import { cellOf, documentOf, PlacedTiles, type Cell } from '../../pages';
import { Problem } from '../../problem';
import { relationsTo, type Caller } from '../../records';
import type { Server } from '../../server';
import { adminPage, hostedTile } from '../site/administration';
import { numberTiles } from './content';

const kinds = [
  { entity: 'Core.Page', path: 'page', heading: 'Pages' },
  { entity: 'Core.Layout', path: 'layout', heading: 'Layouts' },
] as const;
type Kind = (typeof kinds)[number];

/** Stands in for the operator's page editor: a page for each page and layout, and where the tiles of a content area stand. */
export function servePageEditor(server: Server) {
  const { app } = server;
  app.get('/admin/pages', c => adminPage(server, c, 'Page editor', overview(server)));
  for (const kind of kinds) app.get(`/admin/pages/${kind.path}/:id`, c => editorPage(server, c, kind));

  for (const entity of allEntities()) if (entity.tile?.isFramed) serveFrame(server, entity);

  app.get('/admin/pages/tiles/:area', c => c.json(described(tilesOf(server, c))));

  app.put('/admin/pages/tiles/:area', async c => {
    const { tiles } = await bodyOf(c);
    if (!Array.isArray(tiles) || !tiles.every(isRecord)) throw new Problem(400, 'A list of tiles was expected.');
    // A problem thrown on the way takes back the moves already stored. The numbering has to come
    // last, since a tile that left a cell leaves a gap and one that arrived may double an order.
    server.database.transaction(() => {
      move(server.callerOf(c), tilesOf(server, c).all, tiles);
      numberTiles(server.database, Number(c.req.param('area')));
    });
    return c.json({ success: true });
  });
}

/** The page of a tile administration that runs in a frame. */
function serveFrame(server: Server, { featureName, prefix, label, tile }: Entity) {
  server.app.get(`/frontend/${featureName}/${prefix}/index/*`.toLowerCase(), async c => {
    // Stands before anything is rendered, so that others are turned away without the page being
    // built.
    server.admitOnlyAdministrators(c);
    const body = html`<main class="lightbox-content framed-page">${hostedTile(`${tile!.slug}_admin`, {})}</main>`;
    return c.html(await documentOf(server, c, 'portal', { title: label, body, config: { isBackend: true, isAdmin: true } }));
  });
}

/**
 * Two records with the same name would look alike in the list, so their slugs are added: "Rooms,
 * rooms" and "Rooms, es/rooms". A kind without records gets no section, and the button for the
 * menus appears only if there is a page with that slug.
 */
function overview(server: Server) {
  return html`
    <header class="page-title">
      <h1>Page editor</h1>
      <div class="button-group end">
        <a class="button small secondary" href="/admin/core_page">List of pages</a>
        ${server.records('Core.Page').first({ slug: 'menus' }) && html`<a class="button small secondary" href="/menus">Menus</a>`}
      </div>
    </header>
    ${kinds.map(({ entity, path, heading }) => {
      const links = server
        .records(entity)
        .list({ sort: 'name', limit: 1000 }) // The list of pages has all.
        .map((row, _, all) => {
          const hasNamesake = all.some(({ id, name }) => id !== row.id && name === row.name);
          return html`
        <li><a href="/admin/pages/${path}/${row.id}">${nameOf(row)}${hasNamesake && row.slug && `, ${row.slug}`}</a></li>`;
        });
      return links.length > 0 && html`<section class="card directory"><h2>${heading}</h2><ul>${links}</ul></section>`;
    })}`;
}

function editorPage(server: Server, c: Context, { entity, path }: Kind) {
  const row = server.records(entity).get(c.req.param('id'));
  // Opening the editor can write: a record without a content area gets one with its own name. The
  // path makes the key that ties it to its record, so a page with id 7 gives `page_id: 7`.
  const area = row.content_area_id ?? server.records('Core.ContentArea').save({ name: row.name, [`${path}_id`]: row.id }).id;
  const settings = `/admin/core_${path}#edit/${row.id}`;
  // The edited page has this area as well and is taken out by its slug. A layout's area is looked
  // up among the pages too.
  const others = server
    .records('Core.Page')
    .list({ content_area_id: area })
    .filter(({ slug }) => slug !== row.slug);
  return areaEditorPage(server, c, { title: nameOf(row), area, slug: row.slug, settings, others, isLayout: path === 'layout' });
}

interface EditedArea {
  title: string;
  area: number;
  slug?: string;
  /** Where the form of what is edited stands. */
  settings?: string;
  /** Further pages with the same content area: its author may take them for copies. */
  others?: Row[];
  isLayout?: boolean;
  /** The record that the questions in the area belong to. */
  owner?: { entity: EntityName; id: number };
}

/**
 * Whatever is left out of the optional values leaves out its button or warning. Slashes at the
 * start of a slug are cut before one is put there: "/menus" and "menus" both lead to "/menus".
 */
export function areaEditorPage(
  server: Server,
  c: Context,
  { title, area, slug, settings, others = [], isLayout = false, owner }: EditedArea,
) {
  return adminPage(
    server,
    c,
    title,
    html`
    <header class="page-title">
      <h1>${title}</h1>
      <div class="button-group end">
        ${settings && html`<a class="button small secondary" href="${settings}">Settings</a>`}
        ${slug && html`<a class="button small secondary" href="/${encodeURI(slug.replace(/^\/+/, ''))}">View page</a>`}
      </div>
    </header>
    ${others.length > 0 && html`<p><b>These tiles also stand on ${others.map(nameOf).join(', ')}.</b> What you change here changes there.</p>`}
    ${hostedTile('core_page_editor', { area, isLayout, owner })}`,
  );
}

/**
 * Reading and moving both start here, so either one answers 409 once the area is abandoned.
 */
function tilesOf(server: Server, c: Context) {
  const area = server.records('Core.ContentArea').get(c.req.param('area'));
  refuseAbandoned(server, area);
  return new PlacedTiles(server.callerOf(c), area.id);
}

/** Whoever edits a page that a colleague has deleted would go on building what nobody sees. Another page can take its area. */
function refuseAbandoned(server: Server, { id, name }: Row) {
  // Looks through the relations to content areas whose field is marked `keeps`. A single record
  // that still refers to the area is enough to go on.
  const users = relationsTo(entityOf('Core.ContentArea')).filter(({ field }) => field.keeps);
  if (users.some(({ owner, key }) => server.records(owner.name).count({ [key]: id }))) return;
  const wayBack = `Its tiles are kept in the content area "${name}", which another page can show.`;
  throw new Problem(409, `Somebody has deleted what you are editing. ${wayBack}`);
}

/** Each tile with its place and its element. A builder's element is empty: its tiles follow it, each by itself. */
function described(tiles: PlacedTiles, parent_id = 0, cells?: Cell[][]): Row[] {
  // Goes down through builders: one with id 5 that holds 6 and 7 gives 5, 6, 7, the last two with
  // `parent_id` 5. Tiles inside any other tile get no entry of their own; they are part of its
  // element.
  return tiles.childrenOf(parent_id).flatMap(placement => {
    const { id, order } = placement;
    // Inside a builder the place is worked out from the builder's cells; elsewhere the stored row
    // and column count.
    const { row, column } = cells ? cellOf(placement, cells) : placement;
    const place = { id, parent_id, row: row ?? 0, column: column ?? 0, order };
    const tile = tiles.tileOf(placement);
    // A placement whose tile is not found also ends here, as an entry that is no question.
    if (!tile?.entity.tile!.isBuilder) return { ...place, html: String(tiles.element(placement)), isQuestion: !!tile?.entity.question };
    const builder = { name: tile.record.name, cells: tile.cells };
    return [{ ...place, html: String(tiles.element(placement, [])), builder }, ...described(tiles, id, tile.cells)];
  });
}

/**
 * Stores the places that differ from the stored ones. Tiles that `wanted` leaves out stay where
 * they are. A tile or parent that is not in this area stops everything with a 409; the caller's
 * transaction then undoes what was stored before it.
 */
function move(caller: Caller, placements: readonly Row[], wanted: readonly Row[]) {
  const stored = new Map(placements.map(placement => [placement.id, placement]));
  for (const { id, parent_id, row, column, order } of wanted) {
    const placement = stored.get(id);
    if (!placement || (parent_id && !stored.has(parent_id))) throw new Problem(409, 'Somebody else has changed this page meanwhile.');
    // `described` gives 0 as the parent of a tile at the top, the placement has null. Without this
    // step such a tile would count as moved each time.
    const place = { parent_id: parent_id || null, row, column, order };
    if (Object.entries(place).some(([key, value]) => placement[key] !== value)) caller.records('Core.PageTile').store(place, id);
  }
}

/**
 * An empty name counts as none. With neither name nor slug, the record with id 12 is called "No
 * name (12)".
 */
const nameOf = ({ name, slug, id }: Row): string => name || slug || `No name (${id})`;
