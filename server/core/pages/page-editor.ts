import type { Context } from 'hono';
import { html } from 'hono/html';
import type { Row } from '../../database';
import { bodyOf, isRecord } from '../../http/requests';
import { tileMarkup } from '../../pages';
import { Problem } from '../../problem';
import type { Server } from '../../server';
import { adminPage, hostedTile } from '../site/administration';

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

  app.get('/admin/pages/tiles/:area', c =>
    c.json(
      placementsOf(server, c).map(({ id, row, column, order }) => ({
        id,
        row: row ?? 0,
        column: column ?? 0,
        order,
        html: String(tileMarkup(server.callerOf(c), id)),
      })),
    ),
  );

  app.put('/admin/pages/tiles/:area', async c => {
    const { tiles } = await bodyOf(c);
    if (!Array.isArray(tiles) || !tiles.every(isRecord)) throw new Problem(400, 'A list of tiles was expected.');
    server.database.transaction(() => move(server, placementsOf(server, c), tiles));
    return c.json({ success: true });
  });
}

function overview(server: Server) {
  return html`
    <h1>Page editor</h1>
    ${kinds.map(({ entity, path, heading }) => {
      const links = server
        .records(entity)
        .list({ sort: 'name' })
        .map(
          row => html`
        <li><a href="/admin/pages/${path}/${row.id}">${nameOf(row)}</a></li>`,
        );
      return links.length > 0 && html`<section class="card directory"><h2>${heading}</h2><ul>${links}</ul></section>`;
    })}`;
}

function editorPage(server: Server, c: Context, { entity, path }: Kind) {
  const row = server.records(entity).get(c.req.param('id'));
  const area = row.content_area_id ?? server.records('Core.ContentArea').save({ name: row.name, [`${path}_id`]: row.id }).id;
  return areaEditorPage(server, c, { title: nameOf(row), area, slug: row.slug, isLayout: path === 'layout' });
}

interface EditedArea {
  title: string;
  area: number;
  slug?: string;
  isLayout?: boolean;
}

export function areaEditorPage(server: Server, c: Context, { title, area, slug, isLayout = false }: EditedArea) {
  return adminPage(
    server,
    c,
    title,
    html`
    <header class="page-title">
      <h1>${title}</h1>
      ${slug && html`<a class="button small secondary end" href="/${encodeURI(slug.replace(/^\/+/, ''))}">View page</a>`}
    </header>
    ${hostedTile('core_page_editor', { area, isLayout })}`,
  );
}

/** Tiles inside another are drawn with that one. */
function placementsOf(server: Server, c: Context) {
  const { id } = server.records('Core.ContentArea').get(c.req.param('area'));
  return server
    .records('Core.PageTile')
    .list({ content_area_id: id, sort: 'order' })
    .filter(({ parent_id }) => !parent_id);
}

function move(server: Server, placements: readonly Row[], wanted: readonly Row[]) {
  for (const { id, row, column, order } of wanted) {
    if (!placements.some(placement => placement.id === id)) throw new Problem(409, 'Somebody else has changed this page meanwhile.');
    server.records('Core.PageTile').save({ row, column, order }, id);
  }
}

const nameOf = ({ name, slug, id }: Row): string => name || slug || `No name (${id})`;
