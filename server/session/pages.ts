import type { Context } from 'hono';
import { html } from 'hono/html';
import { documentOf, jsonScript, type Markup } from '../pages/document';
import type { Server } from '../server';
import { closeSessionOf } from './caller';

const loginPages = {
  '/login': { title: 'Login' },
  '/forgotten': { title: 'Forgotten Password', defaultView: 'forgotten' },
  '/reset_password': { title: 'Reset Password' },
};

/** The portal's door is the same tile as the app's. */
export function serveLoginPages(server: Server) {
  for (const [path, { title, ...options }] of Object.entries(loginPages)) {
    server.app.get(path, c =>
      barePage(
        c,
        server,
        title,
        html`
      <div class="veska-tile login-page" data-tile-type="${loginTile(c, server)}" data-page-tile-id="Login">
        ${jsonScript(options)}
        <div id="veskaTileInnerLogin"></div>
      </div>`,
      ),
    );
  }

  server.app.post('/logout', c => {
    closeSessionOf(c, server.database);
    return c.redirect('/login', 303);
  });
}

/** Without the portal's bar. Its address may hold the hash of a reset link, which no other site is to learn. */
export async function barePage(c: Context, server: Server, title: string, content: Markup) {
  const page = await documentOf(server, c, 'portal', { title, body: html`<main>${content}</main>` });
  return c.html(page, 200, { 'referrer-policy': 'same-origin', 'x-frame-options': 'DENY' });
}

function loginTile(c: Context, server: Server): string {
  return Object.assign({}, ...server.features.map(feature => feature.config?.(c, server, 'portal'))).loginTile ?? 'core_login_tile';
}
