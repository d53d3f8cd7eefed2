import { pipeline, Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { constants, createBrotliCompress, createGzip } from 'node:zlib';
import type { Context, MiddlewareHandler } from 'hono';
import { inTurn, takingTurns } from '../turns';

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
  if (!c.res.headers.has('content-encoding') && /json|html/.test(c.res.headers.get('content-type') ?? '')) await pack(c);
  const { headers } = c.res;
  headers.set('date', date);
  headers.set('x-content-type-options', 'nosniff');
  if (!headers.has('x-frame-options')) headers.set('x-frame-options', 'SAMEORIGIN');
  // Answers depend on who asks, and must not outlive their session in a cache.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
};

const longestPiece = 1_000_000;
const json = { 'content-type': 'application/json' };

/** JSON, sent as bytes: a response that is made from a text first looks through every character of it. */
export async function sendJson(c: Context, answer: unknown) {
  const text = await inTurn(() => JSON.stringify(answer));
  const bytes = await inTurn(() => Buffer.from(text));
  return bytes.length > longestPiece ? sendPieces(c, piecesOf(bytes)) : c.body(bytes, 200, json);
}

function* piecesOf(bytes: Buffer) {
  for (let at = 0; at < bytes.length; at += longestPiece) yield bytes.subarray(at, at + longestPiece);
}

/** JSON in pieces that are packed and sent one by one. */
export function sendPieces(c: Context, given: Iterable<Buffer>) {
  const [encoding, pieces] = [encodingOf(c), Readable.from(takingTurns(given), { highWaterMark: 1 })];
  // A failure breaks the answer off, which is all that the caller can still be told.
  const body = encoding ? pipeline(pieces, packers[encoding](), () => {}) : pieces;
  const headers = { ...json, ...(encoding && { 'content-encoding': encoding, vary: 'accept-encoding' }) };
  return c.body(Readable.toWeb(body) as ReadableStream, 200, headers); // Node's stream is the web's under another type.
}

async function pack(c: Context) {
  const encoding = encodingOf(c);
  if (!encoding) return;
  // Copied before the body is read: Node's adapter then forgets the headers that were set on the response after it was made.
  const [status, headers] = [c.res.status, new Headers(c.res.headers)];
  const content = new Uint8Array(await c.res.arrayBuffer());
  const isPacked = content.length > worthPacking;
  headers.set('vary', 'accept-encoding');
  if (isPacked) headers.set('content-encoding', encoding);
  c.res = undefined;
  c.res = new Response(isPacked ? new Uint8Array(await buffer(packers[encoding]().end(content))) : content, { status, headers });
}
