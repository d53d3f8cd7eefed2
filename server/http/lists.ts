import type { Context } from 'hono';
import type { Row } from '../database';
import type { Batch } from '../records';
import { sendJson, sendPieces } from './answers';

/**
 * Thousands of rows at once would be megabytes to copy and collect, while everybody else waits. So each batch is read
 * when the one before is on its way, and is packed beside the reading of the next. The rows are used up.
 * With the `state` of its page the list stands in "items".
 */
export function sendList(c: Context, batch: Batch, state?: Row) {
  return batch.next ? sendPieces(c, piecesOf(batch, state)) : sendJson(c, state ? { state, items: batch.rows } : batch.rows);
}

const nothing = Buffer.alloc(0);

function* piecesOf(first: Batch, state?: Row) {
  if (state) yield Buffer.from(`{"state":${JSON.stringify(state)},"items":`);
  let opening = '[';
  for (let batch: Batch | undefined = first; batch; batch = batch.next?.()) {
    yield nothing; // Others are served between the reading of long records and their writing.
    if (!batch.rows.length) continue;
    yield bytesOf(batch.rows, opening);
    opening = ',';
  }
  yield Buffer.from((opening === '[' ? '[]' : ']') + (state ? '}' : ''));
}

function bytesOf(rows: readonly Row[], opening: string) {
  const takeShared = sharedPartsOf(rows);
  const written = rows.map(row => ({ shared: takeShared(row), own: JSON.stringify(row) }));
  const bytes = Buffer.allocUnsafe(written.reduce((sum, { own, shared }) => shared.reduce(addLength, sum + 1 + Buffer.byteLength(own)), 0));
  let used = 0;
  for (const { own, shared } of written) {
    used += bytes.write(used ? ',' : opening, used);
    used += bytes.write(own, used) - 1; // Its closing brace comes after what it shares.
    for (const part of shared) used += part.copy(bytes, used);
    used += bytes.write('}', used);
  }
  return bytes;
}

const addLength = (sum: number, { length }: Buffer) => sum + length;

/** The property of 5,000 residents is half of their answer. It is written once a batch, and its bytes are taken in its place. */
function sharedPartsOf(rows: readonly Row[]) {
  const isShared = (key: string) => key.startsWith('_') && new Set(rows.map(row => row[key])).size < rows.length / 4;
  const shared = Object.keys(rows[0]!)
    .filter(isShared)
    .map(key => ({ key, written: new Map<unknown, Buffer>() }));
  return (row: Row) =>
    shared
      .filter(({ key }) => row[key] !== undefined)
      .map(({ key, written }) => {
        const part = row[key];
        row[key] = undefined;
        if (!written.has(part)) written.set(part, Buffer.from(`,${JSON.stringify(key)}:${JSON.stringify(part)}`));
        return written.get(part)!;
      });
}
