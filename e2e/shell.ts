import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

const root = fileURLToPath(new URL('../dist/app', import.meta.url));

/** Stands in for the native shell: it hands out the files of the packed app from an origin of its own, and knows no server. */
export async function startShell() {
  const shipped = readFileSync(`${root}/settings.js`, 'utf8');
  const asked: string[] = [];
  const missing: string[] = [];
  const settings = {};
  const app = new Hono()
    .use((c, next) => {
      asked.push(c.req.path);
      return next();
    })
    .get('/settings.js', c =>
      c.body(`${shipped}Object.assign(veskaSettings, ${JSON.stringify(settings)});`, 200, { 'content-type': 'text/javascript' }),
    )
    .use(serveStatic({ root }))
    .notFound(c => {
      missing.push(c.req.path);
      return c.body(null, 404);
    });
  const server = serve({ fetch: app.fetch, hostname: '127.0.0.1', port: 0, overrideGlobalObjects: false });
  await once(server, 'listening');
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Laid over the shipped ones at the next start. */
    settings,
    asked,
    missing,
    stop: () => server.close(),
  };
}
