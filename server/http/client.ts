import { existsSync, readFileSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';
import type { Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';

/** Where the pages and scripts of the client come from: the build, or Vite while developing. */
export interface Client {
  /** The markup of "portal.html", "app.html" or "gallery.html"; nothing when there is none. */
  page(name: string): Promise<string | undefined> | string | undefined;
  asset?(c: Context): Response | undefined;
}

export function builtClient(folder: string): Client {
  function asset(c: Context) {
    const file = join(folder, c.req.path);
    const found = file.startsWith(folder + sep) && !/\0|\.html$/.test(file) && existsSync(file) && statSync(file);
    if (!found || !found.isFile()) return;
    const type = getMimeType(file) ?? 'application/octet-stream';
    const etag = `W/"${found.size}-${found.mtimeMs}"`;
    // The build puts a hash of the content into these names.
    const keeping = c.req.path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache';
    const headers = { 'content-type': type, 'cache-control': keeping, etag };
    const isKnown = c.req.header('if-none-match') === etag;
    return isKnown ? new Response(null, { status: 304, headers }) : new Response(readFileSync(file), { headers });
  }

  return { asset, page: name => (existsSync(join(folder, name)) ? readFileSync(join(folder, name), 'utf8') : undefined) };
}
