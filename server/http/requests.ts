import { isUtf8 } from 'node:buffer';
import { MIMEType } from 'node:util';
import type { Context, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Row } from '../database';
import { largestUpload } from '../files/store';
import { Problem } from '../problem';
import type { Server } from '../server';
import { inTurn } from '../turns';

const usualSize = 1_000_000;
/** The most bytes of a form with files: taking it apart copies all of it several times. */
const largestForm = 3 * largestUpload;
const upTo = (maxSize: number) => bodyLimit({ maxSize, onError: refuseSize });
const [small, file, records] = [upTo(usualSize), upTo(largestUpload), upTo(5 * largestUpload)];
/** Reading a body takes its time by the value, however short each is, and nobody else is served meanwhile. */
const mostValues = 50_000;
/** A field of a form takes longer. */
const mostFields = 5000;

/** Records bring their files along. */
const takesFiles = /\/api(\/\w+)?$|\/(import_students|upload\w*|processBusinessCard)$/;
/** The address itself was given only to somebody who is signed in. */
const isSigned = /\/put(Image|File)\/\w+$/;

/** Lets a large body in only where files are taken, and from nobody who is unknown. */
export const limitBody =
  (server: Server): MiddlewareHandler =>
  (c, next) => {
    const isSmall = !c.req.raw.body || Number(c.req.header('content-length')) <= usualSize;
    if (isSmall) return small(c, next);
    if (isSigned.test(c.req.path)) return file(c, next);
    return (takesFiles.test(c.req.path) && server.personOf(c) ? records : small)(c, next);
  };

/** The fields that a request carries, as JSON or as a form. */
export async function bodyOf(c: Context): Promise<Row> {
  const type = c.req.header('content-type') ?? '';
  if (!type.includes('form')) return recordIn((await jsonOf(c)) ?? {});
  const sent = Buffer.from(await c.req.arrayBuffer());
  const boundary = boundaryIn(c);
  refuseManyValues(sent, [boundary ? `--${boundary}` : '&'], mostFields);
  if (sent.length > (boundary ? largestForm : usualSize)) refuseSize(); // Only a form in parts brings files.
  if (boundary) refuseLongHeads(sent, `--${boundary}`);
  const body = await c.req.parseBody().catch(refuse);
  return isReadable(body) ? body : refuse();
}

/** As the standard has it. The time of a search for a long one grows with its length. */
const longestBoundary = 70;

/** Hands the form's reader the type as it is understood here: of several types or boundaries it would take another one, whose parts were not counted. */
function boundaryIn({ req }: Context) {
  try {
    const type = new MIMEType(req.header('content-type')!);
    req.raw.headers.set('content-type', String(type));
    const { essence, params } = type;
    const boundary = essence === 'multipart/form-data' ? params.get('boundary') : undefined;
    return boundary && boundary.length > longestBoundary ? refuse() : boundary;
  } catch {
    return refuse();
  }
}

const recordIn = (body: unknown) => (isRecord(body) ? body : refuse());

export async function jsonOf(c: Context): Promise<unknown> {
  const sent = Buffer.from(await c.req.arrayBuffer());
  if (!isUtf8(sent)) refuse();
  refuseManyValues(sent, [',', '[', '{']);
  const text = await inTurn(() => new TextDecoder().decode(sent));
  try {
    const body: unknown = text ? await inTurn(() => JSON.parse(text)) : undefined;
    return isReadable(body) ? body : refuse();
  } catch {
    return refuse();
  }
}

function refuseManyValues(body: Buffer, marks: readonly string[], most = mostValues) {
  for (const mark of marks) {
    for (let at = body.indexOf(mark), count = 1; at >= 0; at = body.indexOf(mark, at + 1), count++) {
      if (count > most) throw new Problem(413, 'This holds too many values to be read at once.');
    }
  }
}

/** What a part says of itself is read letter by letter, and so it is of all parts together. */
const [longestHead, longestHeads] = [10_000, 1_000_000];

/** Looks for a head's end only where it may be: with one search to the end of the body for each part, a small form takes minutes. */
function refuseLongHeads(body: Buffer, mark: string) {
  for (let at = body.indexOf(mark), all = 0; at >= 0; at = body.indexOf(mark, at + 1)) {
    const isLast = body.toString('latin1', at + mark.length, at + mark.length + 2) === '--';
    if (isLast) continue;
    const length = body.subarray(at, at + longestHead).indexOf('\r\n\r\n');
    all += length;
    if (length < 0 || all > longestHeads) refuseSize();
  }
}

/** Records that come along are saved by recursion, which must not use up the stack in the middle of a statement. */
const deepestBody = 40;

function isReadable(value: unknown, room = deepestBody): boolean {
  // The database cuts a text at a NUL, so it would look up or store another text than the one that was checked.
  if (typeof value === 'string') return !value.includes('\0');
  if (typeof value !== 'object' || !value) return true;
  // An object with a "toString" of its own throws wherever it is read as a text.
  return room > 0 && !Object.hasOwn(value, 'toString') && Object.values(value).every(inner => isReadable(inner, room - 1));
}

/** Refuses a NUL in the address, as `bodyOf` does in the body. */
export const checkAddress: MiddlewareHandler = async (c, next) => {
  const { pathname, search } = new URL(c.req.url);
  if (pathname.includes('%00')) return c.notFound();
  return search.includes('%00') ? refuse() : next();
};

export const isRecord = (value: unknown): value is Row => typeof value === 'object' && value !== null && !Array.isArray(value);

function refuseSize(): never {
  throw new Problem(413, 'This is too large to be sent.');
}

function refuse(): never {
  throw new Problem(400, 'The request could not be read.');
}
