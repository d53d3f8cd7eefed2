import type { Context } from 'hono';
import { html } from 'hono/html';
import { tryDecodeURIComponent } from 'hono/utils/url';
import type { Row } from '../database';
import { Problem, signInFirst } from '../problem';
import type { Caller } from '../records';
import type { Server } from '../server';
import { documentOf, type Markup } from './document';
import { administrationMenu, layoutOf, portalPage } from './portal';
import { isInBar, marksPage, PlacedTiles } from './tiles';

/** Last of all routes: what nobody else has answered may be a page of the site. */
export function servePages(server: Server) {
  const { app } = server;

  app.get('/app', async c => (new URL(c.req.url).pathname === '/app' ? c.redirect('/app/') : c.html(await documentOf(server, c, 'app'))));

  app.get('/gallery', async c => {
    const page = await server.client?.page('gallery.html');
    return page ? c.html(page) : c.notFound();
  });

  app.get('*', c => {
    const page = pageAt(server, c);
    return page ? sitePage(server, c, page) : c.notFound();
  });
}

/** What follows a page's slug is for its tiles to read. Whoever makes a page looks at it before it is switched on. */
function pageAt(server: Server, c: Context) {
  const pages = server.records('Core.Page');
  const path = new URL(c.req.url).pathname;
  const open = server.callerOf(c).person?.isAdministrator ? {} : { is_active: 1 };
  // Part by part: what the framework has decoded still has the signs that mean something in an address, such as "%26".
  const parts = path.split('/').filter(Boolean).slice(0, 8).map(tryDecodeURIComponent);
  if (!parts.length) return pages.first({ home_page: 1, is_active: 1 });
  if (parts.some(part => part.includes('|'))) return;
  return parts.map((_, index) => pages.first({ slug: parts.slice(0, index + 1).join('/'), ...open })).findLast(Boolean);
}

function sitePage(server: Server, c: Context, page: Row) {
  const caller = server.callerOf(c);
  const isSeen = caller.records('Core.Page').first({ id: page.id });
  if (!isSeen) throw caller.person ? new Problem(403, 'You may not see this page.') : signInFirst();
  const layout = layoutOf(server, page);
  const tiles = new PlacedTiles(caller, page.content_area_id);
  const hidden = !page.is_active && html`<p class="quiet">This page is switched off: only administrators see it.</p>`;
  const content = html`${hidden}${tiles.markup()}`;
  const frame = layout ? frameOf(caller, layout, content) : { content, className: 'narrow' };
  const menu = caller.person?.isAdministrator && tiles.all.some(buildsMenus) ? { menu: administrationMenu('Page editor') } : {};
  return portalPage(server, c, { title: page.meta_title || page.name, description: page.meta_description, ...frame, ...menu });
}

/**
 * The first row of a layout stands in the bar. Its other tiles stand above and below the page where a content builder
 * among them marks the page's place, and beside it otherwise.
 */
function frameOf(caller: Caller, { content_area_id }: Row, content: Markup) {
  const tiles = new PlacedTiles(caller, content_area_id, content);
  const [bar, others] = [tiles.markup(isInBar), tiles.markup(placement => !isInBar(placement))];
  const menu = String(bar) ? bar : undefined;
  return tiles.all.some(marksPage) ? { menu, content: others, className: 'narrow site' } : { menu, content, aside: others, className: '' };
}

/** The page editor leads to the page on which menus are built. */
const buildsMenus = ({ _tile_type_id: type }: Row) => type?.type === 'CoreSupermenuBuilderTile';
