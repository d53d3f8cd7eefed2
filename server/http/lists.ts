import { pipeline, Readable } from 'node:stream';
import type { Context } from 'hono';
import type { Row } from '../database';
import { encodingOf, packers } from './answers';

const shortList = 40;
const pieceSize = 131_072;

/** Thousands of rows as one text would be megabytes to copy and collect, so they travel in pieces. The rows are used up. */
export function sendList(c: Context, rows: readonly Row[]) {
  if (rows.length <= shortList) return c.json(rows);
  const [encoding, pieces] = [encodingOf(c), Readable.from(piecesOf(rows))];
  // The only way to fail is a caller who has hung up, and nobody is left to tell.
  const body = encoding ? pipeline(pieces, packers[encoding](), () => {}) : pieces;
  const headers = { 'content-type': 'application/json', ...encoding && { 'content-encoding': encoding, vary: 'accept-encoding' } };
  return c.body(Readable.toWeb(body) as ReadableStream, 200, headers); // Node's stream is the web's under another type.
}

function* piecesOf(rows: readonly Row[]) {
  const takeShared = sharedPartsOf(rows);
  let [piece, used] = [Buffer.allocUnsafe(pieceSize), 0];
  for (const [index, row] of rows.entries()) {
    const shared = takeShared(row);
    const own = JSON.stringify(row);
    const most = 3 * own.length + shared.reduce((sum, { length }) => sum + length, 2);
    if (used + most > piece.length) {
      yield piece.subarray(0, used);
      [piece, used] = [Buffer.allocUnsafe(Math.max(pieceSize, most)), 0];
    }
    used += piece.write(index ? ',' : '[', used);
    used += piece.write(own, used) - 1; // Its closing brace comes after what it shares.
    for (const part of shared) used += part.copy(piece, used);
    used += piece.write('}', used);
  }
  yield Buffer.concat([piece.subarray(0, used), Buffer.from(']')]);
}

/** The property of 5,000 residents is half of their answer. It is written once, and its bytes are taken in its place. */
function sharedPartsOf(rows: readonly Row[]) {
  const isShared = (key: string) => key.startsWith('_') && new Set(rows.map(row => row[key])).size < rows.length / 4;
  const shared = Object.keys(rows[0]!).filter(isShared).map(key => ({ key, written: new Map<unknown, Buffer>() }));
  return (row: Row) => shared.filter(({ key }) => row[key] !== undefined).map(({ key, written }) => {
    const part = row[key];
    row[key] = undefined;
    if (!written.has(part)) written.set(part, Buffer.from(`,${JSON.stringify(key)}:${JSON.stringify(part)}`));
    return written.get(part)!;
  });
}
