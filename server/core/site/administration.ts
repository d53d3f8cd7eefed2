/*
 * Serves an overview at /admin and one page for each administered entity. The entities are
 * filtered, given a subject and sorted by label once, when serveAdministration runs, and that one
 * list feeds both the cards of the overview and the routes. Both kinds of page are framed by
 * adminPage. Routes and links take their path from addressOf, so they cannot drift apart.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { allEntities, isAdministered, pluralOf, sentence, words, type Entity } from '../../../src/lib/entity';
import { administrationMenu, portalPage } from '../../pages';
import { jsonScript, type Markup } from '../../pages/document';
import type { Server } from '../../server';

/** "/admin" names every kind of record, and each has a page on which a CRUD tile shows its administration. */
export function serveAdministration(server: Server) {
  // The spread makes a copy, so a subject found in a feature is not written into the shared
  // entity. A subject that the entity already has wins.
  const entities = allEntities()
    .filter(isAdministered)
    .map(entity => ({ ...entity, subject: entity.subject ?? subjectOf(server, entity) }))
    .toSorted((a, b) => a.label.localeCompare(b.label));
  server.app.get('/admin', c => adminPage(server, c, 'Administration', overview(entities)));
  for (const entity of entities) server.app.get(addressOf(entity), c => adminPage(server, c, pluralOf(entity), crudTile(entity)));
}

/**
 * Keys in config override isBackend and isAdmin, because they are spread last.
 */
export function adminPage(server: Server, c: Context, title: string, content: Markup, config?: object, className = 'narrow') {
  const menu = administrationMenu(c.req.path.startsWith('/admin/pages') ? 'Page editor' : 'Administration');
  return portalPage(server, c, { title, content, menu, className, config: { isBackend: true, isAdmin: true, ...config } });
}

/** A tile that no page has placed. */
export const hostedTile = (slug: string, settings: object) => html`
  <div class="veska-tile" id="veskaTile0" data-tile-type="${slug}" data-page-tile-id="0">
    ${jsonScript(settings)}
    <div id="veskaTileInner0"></div>
  </div>`;

/**
 * The first feature that lists the entity's name decides. Without one the subject stays undefined.
 */
function subjectOf({ features }: Server, { name }: Entity) {
  const subjects = features.flatMap(feature => Object.entries(feature.subjects ?? {}));
  return subjects.find(([, names]) => names.some(other => other === name))?.[0];
}

/**
 * A featureName of Core and a snakeName of page_tile give /admin/core_page_tile.
 */
const addressOf = ({ featureName, snakeName }: Entity) => `/admin/${featureName.toLowerCase()}_${snakeName}`;

/** One card a feature, and in it one row a subject. The product comes first. */
function overview(entities: readonly Entity[]) {
  const features = [...new Set(entities.map(({ featureName }) => featureName))].toSorted((a, b) => rankOf(a) - rankOf(b));
  return html`
    <h1>Administration</h1>
    ${features.map(feature =>
      featureSection(
        feature,
        entities.filter(({ featureName }) => featureName === feature),
      ),
    )}`;
}

/**
 * A feature outside this list ranks -1 and so comes before Core (0) and Examples (1). Features of
 * equal rank keep the order in which the entities, sorted by label, first mention them.
 */
const rankOf = (feature: string) => ['Core', 'Examples'].indexOf(feature);

function featureSection(feature: string, entities: readonly Entity[]) {
  // An entity without a subject must get the same default here and in links, or it would drop out
  // of the card.
  const subjects = [...new Set(entities.map(({ subject = '' }) => subject))].sort();
  const links = (subject: string) => entities.filter(entity => (entity.subject ?? '') === subject).map(linkTo);
  return html`
    <section class="card directory">
      <h2>${feature}</h2>
      ${subjects.map(
        subject => html`
        <div class="subject">${subject && html`<h3>${sentence(words(subject).toLowerCase())}</h3>`}<ul>${links(subject)}</ul></div>`,
      )}
    </section>`;
}

const linkTo = (entity: Entity) => html`<li><a href="${addressOf(entity)}">${pluralOf(entity)}</a></li>`;

/**
 * Entities other than pages and layouts have no entry in rowLinks and pass undefined. As rowLinks
 * is declared further down, this must not be called while the module is still loading.
 */
export const crudTile = ({ name, featureName, entityName }: Entity) =>
  hostedTile('core_crud_tile', { model: { plugin: featureName, entity: entityName }, rowLinks: rowLinks[name] });

/** From the lists of what has tiles to the page editor. */
const rowLinks: { [entity: string]: object[] } = {
  'Core.Page': [{ label: 'Tiles', address: '/admin/pages/page/:id' }],
  'Core.Layout': [{ label: 'Tiles', address: '/admin/pages/layout/:id' }],
};
