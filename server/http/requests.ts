import { isUtf8 } from 'node:buffer';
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
/**
 * Reading a body takes its time by the value, however short each is, and nobody else is served meanwhile. Commas and brackets stand for them,
 * and a drawing that was pasted into a text has a hundred thousand.
 */
const mostValues = 500_000;
/** A large form is one that brings files, with a type as browsers write it. Its reader takes as long as a long boundary is. */
const formOfFiles = /^multipart\/form-data; ?boundary=[\w-]{1,70}$/;

/** Records bring their files along. */
const takesFiles = /\/api(\/\w+)?$|\/(import_students|upload\w*|processBusinessCard)$/;
/** The address itself was given only to somebody who is signed in. */
const isSigned = /\/put(Image|File)\/\w+$/;

/**
 * Reads the body before anybody asks who is calling: they may lose their rights while it is on its way.
 * A large one is let in only where files are taken, and from nobody who is unknown.
 */
export const takeBody =
  (server: Server): MiddlewareHandler =>
  async (c, next) => {
    const read = async () => {
      await c.req.arrayBuffer().catch(refuse); // Hono keeps it for whoever asks next.
    };
    if (c.req.raw.body) await limitOf(c, server)(c, read);
    return next();
  };

function limitOf(c: Context, server: Server) {
  if (Number(c.req.header('content-length')) <= usualSize) return small;
  if (isSigned.test(c.req.path)) return file;
  return takesFiles.test(c.req.path) && server.identityOf(c) ? records : small;
}

/** The fields that a request carries, as JSON or as a form. */
export async function bodyOf(c: Context): Promise<Row> {
  const type = c.req.header('content-type') ?? '';
  if (!type.includes('form')) return recordIn((await jsonOf(c)) ?? {});
  const sent = Buffer.from(await c.req.arrayBuffer());
  const bringsFiles = formOfFiles.test(type);
  if (type.includes('multipart') && !bringsFiles) refuse();
  if (sent.length > (bringsFiles ? largestForm : usualSize)) refuseSize();
  refuseManyValues(sent, ['%22', '\r\n']); // What its parts say of themselves is read letter by letter.
  return readable(await c.req.parseBody().catch(refuse));
}

export const recordIn = (body: unknown) => (isRecord(body) ? body : refuse());

export async function jsonOf(c: Context): Promise<unknown> {
  const sent = Buffer.from(await c.req.arrayBuffer());
  if (!isUtf8(sent)) refuse();
  const text = await inTurn(() => new TextDecoder().decode(sent));
  return text ? inTurn(() => jsonIn(text)) : undefined;
}

/** What a text of JSON says that somebody has sent. */
export function jsonIn(text: string): unknown {
  refuseManyValues(text);
  try {
    return readable(JSON.parse(text));
  } catch {
    return refuse();
  }
}

export function refuseManyValues(sent: Buffer | string, marks: readonly string[] = [',', '[', '{']) {
  for (const mark of marks) {
    for (let at = sent.indexOf(mark), count = 1; at >= 0; at = sent.indexOf(mark, at + 1), count++) {
      if (count > mostValues) throw new Problem(413, 'This holds too many values to be read at once.');
    }
  }
}

/** Records that come along are saved by recursion, which must not use up the stack in the middle of a statement. */
const deepestBody = 40;

/** Refuses a sent value that could not be worked with. */
export const readable = <Value>(value: Value) => (isReadable(value) ? value : refuse());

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
