import type { Context } from 'hono';
import { html } from 'hono/html';
import { allEntities, isAdministered, pluralOf, type Entity } from '../../../src/lib/entity';
import { portalPage } from '../../pages';
import { jsonScript, type Markup } from '../../pages/document';
import type { Server } from '../../server';

/** "/admin" names every kind of record, and each has a page on which a CRUD tile shows its administration. */
export function serveAdministration(server: Server) {
  const entities = allEntities()
    .filter(isAdministered)
    .toSorted((a, b) => a.label.localeCompare(b.label));
  server.app.get('/admin', c => adminPage(server, c, 'Administration', overview(entities)));
  for (const entity of entities) server.app.get(addressOf(entity), c => adminPage(server, c, pluralOf(entity), crudTile(entity)));
}

export function adminPage(server: Server, c: Context, title: string, content: Markup) {
  const menu = html`
    <nav aria-label="Administration">
      <a href="/admin" aria-current="${c.req.path === '/admin' ? 'page' : 'false'}">Administration</a>
      <a href="/admin/pages" aria-current="${c.req.path.startsWith('/admin/pages') ? 'page' : 'false'}">Page editor</a>
    </nav>`;
  return portalPage(server, c, { title, content, menu, className: 'narrow', config: { isBackend: true, isAdmin: true } });
}

/** A tile that no page has placed. */
export const hostedTile = (slug: string, settings: object) => html`
  <div class="veska-tile" id="veskaTile0" data-tile-type="${slug}" data-page-tile-id="0">
    ${jsonScript(settings)}
    <div id="veskaTileInner0"></div>
  </div>`;

const addressOf = ({ featureName, snakeName }: Entity) => `/admin/${featureName.toLowerCase()}_${snakeName}`;

function overview(entities: readonly Entity[]) {
  const features = [...new Set(entities.map(({ featureName }) => featureName))].sort().reverse();
  return html`
    <h1>Administration</h1>
    ${features.map(
      feature => html`
      <section class="card directory">
        <h2>${feature}</h2>
        <ul>${entities
          .filter(({ featureName }) => featureName === feature)
          .map(
            entity => html`
          <li><a href="${addressOf(entity)}">${pluralOf(entity)}</a></li>`,
          )}</ul>
      </section>`,
    )}`;
}

const crudTile = ({ featureName, entityName }: Entity) =>
  hostedTile('core_crud_tile', { model: { plugin: featureName, entity: entityName } });
