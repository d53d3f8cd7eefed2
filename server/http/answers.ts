import { Readable } from 'node:stream';
import type { Context, MiddlewareHandler } from 'hono';
import { inTurn, takingTurns } from '../turns';

export const finishAnswers: MiddlewareHandler = async (c, next) => {
  // Of before the records are read: a device that asks for what has changed since must miss nothing.
  const date = new Date().toUTCString();
  await next();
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

/** JSON in pieces that are sent one by one. */
export function sendPieces(c: Context, given: Iterable<Buffer>) {
  const pieces = Readable.from(takingTurns(given), { highWaterMark: 1 });
  return c.body(Readable.toWeb(pieces) as ReadableStream, 200, json); // Node's stream is the web's under another type.
}
