import { existsSync, readFileSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';
import { brotliCompressSync, constants, gzipSync } from 'node:zlib';
import type { Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { encodingOf } from './answers';

/** Where the pages and scripts of the client come from: the build, or Vite while developing. */
export interface Client {
  /** The markup of "portal.html", "app.html" or "gallery.html"; nothing when there is none. */
  page(name: string): Promise<string | undefined> | string | undefined;
  asset?(c: Context): Response | undefined;
}

const packers = {
  br: (content: Buffer) => brotliCompressSync(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: (content: Buffer) => gzipSync(content),
};

export function builtClient(folder: string): Client {
  const packed = new Map<string, Buffer>();

  function asset(c: Context) {
    const file = join(folder, c.req.path);
    const found = file.startsWith(folder + sep) && !/\0|\.html$/.test(file) && existsSync(file) && statSync(file);
    if (!found || !found.isFile()) return;
    const type = getMimeType(file) ?? 'application/octet-stream';
    const etag = `W/"${found.size}-${found.mtimeMs}"`;
    // The build puts a hash of the content into these names.
    const keeping = c.req.path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache';
    const headers = { 'content-type': type, 'cache-control': keeping, etag, vary: 'accept-encoding' };
    if (c.req.header('if-none-match') === etag) return new Response(null, { status: 304, headers });

    const encoding = encodingOf(c);
    if (!encoding || !/text|script|json|svg|wasm/.test(type)) return new Response(readFileSync(file), { headers });
    const key = `${encoding} ${etag} ${file}`;
    if (!packed.has(key)) packed.set(key, packers[encoding](readFileSync(file)));
    return new Response(new Uint8Array(packed.get(key)!), { headers: { ...headers, 'content-encoding': encoding } });
  }

  return { asset, page: name => (existsSync(join(folder, name)) ? readFileSync(join(folder, name), 'utf8') : undefined) };
}
