import type { Context } from 'hono';
import { html } from 'hono/html';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { Row } from '../database';
import type { Person } from '../person';
import type { Problem } from '../problem';
import type { Caller } from '../records';
import type { Server } from '../server';
import { sql, tableOf } from '../sql';
import { documentOf, imageAddress, type Markup } from './document';
import { publishedPages } from './published';
import { isInBar, PlacedTiles } from './tiles';

export interface PortalPage {
  title: string;
  description?: string;
  /** Written with `html` of "hono/html", which escapes what is put in. */
  content: Markup;
  /** The class of the main element; "narrow" keeps lines short. */
  className?: string;
  /** Markup for the bar, in place of the site's menu. */
  menu?: Markup;
  /** Beside the main element. */
  aside?: Markup;
  /** Over what the features say: `{ isBackend: true }`. */
  config?: object;
  status?: ContentfulStatusCode;
}

/** Whether the answer is shown as a page: the browser follows an address, or posts a form by itself. */
export const isPageRequest = (c: Context) => Boolean(c.req.header('accept')?.includes('text/html'));

export async function portalPage(server: Server, c: Context, page: PortalPage) {
  const caller = server.callerOf(c);
  const body = html`
    <div class="portal">
      <header class="portal-bar">
        ${brand(server)}
        ${page.menu ?? (page.aside ? pageLinks : siteMenu)(caller, c.req.path)}
        ${caller.person ? account(server, caller.person) : signIn(c)}
      </header>
      ${page.aside}
      <main class="portal-page ${page.className}">${page.content}</main>
    </div>`;
  return c.html(await documentOf(server, c, 'portal', { ...page, body }), page.status ?? 200);
}

export async function problemPage(server: Server, c: Context, { status, message }: Problem) {
  if (status === 401 && c.req.path !== '/login') return c.redirect(signInAddress(c));
  const title = { 403: 'Not allowed', 404: 'Page not found' }[status as number] ?? 'That did not work';
  const content = html`
    <div class="veska-empty">
      <h1>${title}</h1>
      <p>${message}</p>
      <a class="button secondary" href="/">Go to the home page</a>
    </div>`;
  // What went wrong may be just what a portal page needs.
  return portalPage(server, c, { title, content, status, className: 'narrow' }).catch(() => c.text(message, status));
}

/** The pages that the site's menus offer to this person. A longer name has no place in a menu. */
export const menuPages = (caller: Caller) =>
  caller.database.all(sql`
  SELECT id, substr(coalesce(nullif(menu, ''), name), 1, 100) AS name, slug, home_page FROM ${tableOf('Core.Page')}
  WHERE show = 1 AND disable_menu_link = 0 AND parent_id IS NULL AND slug != '' AND ${publishedPages(caller)} ORDER BY id`);

function brand(server: Server) {
  const { site_name, site_logo } = server.settings();
  const logo = imageAddress(server.records('Core.Image').first({ id: site_logo }));
  return html`<a class="brand" href="/">${logo && html`<img src="${logo}" alt="" width="28" height="28">`}${site_name}</a>`;
}

/** The frame of a page: its own layout, or else that of the site. */
export const layoutOf = (server: Server, page?: Row) =>
  server.records('Core.Layout').first({ id: page?.layout_id ?? server.settings().layout_id });

/** What the home page has in its bar, else links to the site's pages. A layout with a navigation beside the page does without. */
function siteMenu(caller: Caller, path: string) {
  const home = caller.server.records('Core.Page').first({ home_page: 1, is_active: 1 });
  const bar = new PlacedTiles(caller, layoutOf(caller.server, home)?.content_area_id).markup(isInBar);
  return String(bar).trim() ? bar : pageLinks(caller, path);
}

function pageLinks(caller: Caller, path: string) {
  const links = menuPages(caller).map(({ name, slug, home_page }) => ({ name, address: home_page ? '/' : `/${slug}` }));
  const isOpen = (address: string) => path === address || path.startsWith(`${address}/`);
  return html`
    <nav aria-label="Pages">
      ${links.map(({ name, address }) => html`<a href="${address}" aria-current="${isOpen(address) ? 'page' : 'false'}">${name}</a>`)}
    </nav>`;
}

const administration = { Administration: '/admin', 'Page editor': '/admin/pages' };

/** The bar's links on every page of the administration. */
export const administrationMenu = (open: keyof typeof administration) => html`
  <nav aria-label="Administration">
    ${Object.entries(administration).map(
      ([name, address]) => html`<a href="${address}" aria-current="${name === open ? 'page' : 'false'}">${name}</a>`,
    )}
  </nav>`;

function account(server: Server, { name, email, member, isAdministrator }: Person) {
  const picture = imageAddress(server.records('Core.Member').first({ id: member, expand: 'image' })?._image);
  const initials = name
    .split(/\s+/)
    .map(([letter]) => letter)
    .filter((_, index, all) => index === 0 || index === all.length - 1);
  return html`
    <button type="button" class="account" popovertarget="accountMenu">
      <span data-own-name>${name}</span>
      <i class="avatar" aria-hidden="true" data-own-picture>${initials.join('').toUpperCase()}${picture && html`<img src="${picture}" alt="">`}</i>
    </button>
    <div class="account-menu" id="accountMenu" popover>
      <p>${email}</p>
      ${isAdministrator && html`<a href="/admin">Administration</a>`}
      <a href="/app/">Phone app</a>
      ${(isAdministrator || !server.isExposed) && html`<a href="/outbox">Outbox</a>`}
      <form method="post" action="/logout" onsubmit="if (window.VESKA) event.preventDefault(), VESKA.logoutUser()"><button>Sign out</button></form>
    </div>`;
}

const signIn = (c: Context) => c.req.path !== '/login' && html`<a class="button small sign-in" href="${signInAddress(c)}">Sign in</a>`;

/** The login, and from there back: after a form that was posted, to the page that it stands on. */
function signInAddress(c: Context) {
  const { pathname, search } = new URL(c.req.method === 'GET' ? c.req.url : (c.req.header('referer') ?? '/'), c.req.url);
  return pathname === '/' ? '/login' : `/login?url=${encodeURIComponent(pathname + search)}`;
}
