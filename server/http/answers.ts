import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';

const worthPacking = 1400;

// The quickest settings: answers repeat their keys, so they shrink to a tenth all the same.
const packers = {
  br: (content: Uint8Array) => promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 1 } }),
  gzip: (content: Uint8Array) => promisify(gzip)(content, { level: 1 }),
};

export const finishAnswers: MiddlewareHandler = async (c, next) => {
  // Of before the records are read: a device that asks for what has changed since must miss nothing.
  const date = new Date().toUTCString();
  await next();
  c.header('date', date);
  c.header('x-content-type-options', 'nosniff');
  // Answers depend on who asks, and must not outlive their session in a cache.
  if (!c.res.headers.has('cache-control')) c.header('cache-control', 'no-store');

  const encoding = (['br', 'gzip'] as const).find(name => c.req.header('accept-encoding')?.includes(name));
  if (!encoding || !/json|html/.test(c.res.headers.get('content-type') ?? '')) return;
  const content = new Uint8Array(await c.res.arrayBuffer());
  const isPacked = content.length > worthPacking;
  c.res = new Response(isPacked ? new Uint8Array(await packers[encoding](content)) : content, c.res);
  c.header('vary', 'accept-encoding');
  if (isPacked) c.header('content-encoding', encoding);
};
