import { pipeline, Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';
import type { Context, MiddlewareHandler } from 'hono';

const worthPacking = 1400;
const rowsAtOnce = 40;

// The quickest settings: answers repeat their keys, so they shrink to a tenth all the same.
const packers = {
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

/** Thousands of rows as one text would be megabytes to copy and collect. In pieces, the first travel while the rest are written. */
export function sendList(c: Context, rows: readonly object[]) {
  if (rows.length <= rowsAtOnce) return c.json(rows);
  const [encoding, pieces] = [encodingOf(c), Readable.from(piecesOf(rows))];
  // The only way to fail is a caller who has hung up, and nobody is left to tell.
  const body = encoding ? pipeline(pieces, packers[encoding](), () => {}) : pieces;
  const headers = { 'content-type': 'application/json', ...encoding && { 'content-encoding': encoding, vary: 'accept-encoding' } };
  return c.body(Readable.toWeb(body) as ReadableStream, 200, headers); // Node's stream is the web's under another type.
}

function* piecesOf(rows: readonly object[]) {
  for (let start = 0; start < rows.length; start += rowsAtOnce) {
    const piece = Buffer.from(JSON.stringify(rows.slice(start, start + rowsAtOnce)));
    if (start) piece.write(','); // In place of its opening bracket.
    yield start + rowsAtOnce < rows.length ? piece.subarray(0, -1) : piece;
  }
}

async function pack(c: Context) {
  const encoding = encodingOf(c);
  if (!encoding) return;
  const content = new Uint8Array(await c.res.arrayBuffer());
  const isPacked = content.length > worthPacking;
  c.res = new Response(isPacked ? new Uint8Array(await buffer(packers[encoding]().end(content))) : content, c.res);
  c.res.headers.set('vary', 'accept-encoding');
  if (isPacked) c.res.headers.set('content-encoding', encoding);
}
