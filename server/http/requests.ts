import type { Context, MiddlewareHandler } from 'hono';
import type { Row } from '../database';
import { Problem } from '../problem';

/** The fields that a request carries, as JSON or as a form. */
export async function bodyOf(c: Context): Promise<Row> {
  const isForm = /form/.test(c.req.header('content-type') ?? '');
  const body = isForm ? await c.req.parseBody().catch(refuse) : ((await jsonOf(c)) ?? {});
  return isRecord(body) && (!isForm || isReadable(body)) ? body : refuse();
}

export async function jsonOf(c: Context): Promise<unknown> {
  const text = await c.req.text();
  try {
    const body: unknown = text ? JSON.parse(text) : undefined;
    return isReadable(body) ? body : refuse();
  } catch {
    return refuse();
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

function refuse(): never {
  throw new Problem(400, 'The request could not be read.');
}
