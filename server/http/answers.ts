import { buffer } from 'node:stream/consumers';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';
import type { Context, MiddlewareHandler } from 'hono';

const worthPacking = 1400;

// The quickest settings: answers repeat their keys, so they shrink to a tenth all the same.
export const packers = {
  br: () => createBrotliCompress({ chunkSize: 65_536, params: { [constants.BROTLI_PARAM_QUALITY]: 1 } }),
  gzip: () => createGzip({ chunkSize: 65_536, level: 1 }),
};

export const encodingOf = (c: Context) => (['br', 'gzip'] as const).find(name => c.req.header('accept-encoding')?.includes(name));

export const finishAnswers: MiddlewareHandler = async (c, next) => {
  // Of before the records are read: a device that asks for what has changed since must miss nothing.
  const date = new Date().toUTCString();
  await next();
  const { headers } = c.res;
  headers.set('date', date);
  headers.set('x-content-type-options', 'nosniff');
  // Answers depend on who asks, and must not outlive their session in a cache.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
  if (!headers.has('content-encoding') && /json|html/.test(headers.get('content-type') ?? '')) await pack(c);
};

async function pack(c: Context) {
  const encoding = encodingOf(c);
  if (!encoding) return;
  const content = new Uint8Array(await c.res.arrayBuffer());
  const isPacked = content.length > worthPacking;
  c.res = new Response(isPacked ? new Uint8Array(await buffer(packers[encoding]().end(content))) : content, c.res);
  c.res.headers.set('vary', 'accept-encoding');
  if (isPacked) c.res.headers.set('content-encoding', encoding);
}
