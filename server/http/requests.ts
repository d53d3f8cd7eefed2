import type { Context } from 'hono';
import type { Row } from '../database';
import { Problem } from '../problem';

/** The fields that a request carries, as JSON or as a form. */
export async function bodyOf(c: Context): Promise<Row> {
  const isForm = /form/.test(c.req.header('content-type') ?? '');
  const body = isForm ? await c.req.parseBody().catch(refuse) : ((await jsonOf(c)) ?? {});
  return isRecord(body) ? body : refuse();
}

export async function jsonOf(c: Context): Promise<unknown> {
  const text = await c.req.text();
  try {
    const body: unknown = text ? JSON.parse(text) : undefined;
    return isShallow(body, deepestBody) ? body : refuse();
  } catch {
    return refuse();
  }
}

/** Records that come along are saved by recursion, which must not use up the stack in the middle of a statement. */
const deepestBody = 40;

const isShallow = (value: unknown, room: number): boolean =>
  typeof value !== 'object' || !value || (room > 0 && Object.values(value).every(inner => isShallow(inner, room - 1)));

export const isRecord = (value: unknown): value is Row => typeof value === 'object' && value !== null && !Array.isArray(value);

function refuse(): never {
  throw new Problem(400, 'The request could not be read.');
}
