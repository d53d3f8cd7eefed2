import type { Row } from '../database';

// A thin layer that makes the development server a stranger: it does no more than a client may rely on, and speaks another dialect.

export interface Question {
  address: string;
  body?: string;
}

/** Of the expand names that lead through a relation, this is the only one that the client may count on. */
const isKnown = (expand: string) => !expand.includes('.') || expand === 'has_images.image';

/** The request as the stranger hears it: without `cid`, `changes` and the expand names that it does not know. */
export function heardByStranger({ address, body }: Question): Question {
  const [path, search] = address.split('?');
  const query = new URLSearchParams(search);
  for (const name of ['cid', 'change']) query.delete(name);
  const expands = query.get('expand')?.split('|');
  if (expands) query.set('expand', expands.filter(isKnown).join('|'));
  const isRecord = body?.startsWith('{');
  return { address: query.size ? `${path}?${query}` : path!, body: isRecord ? JSON.stringify(JSON.parse(body!), withoutNames) : body };
}

/**
 * An answer as the stranger gives it: every number is a text, ids and flags among them, and a "T" stands between day and time.
 * `stored` changes each record first.
 */
export function saidByStranger(answer: string, stored: (row: Row) => Row | void = () => {}) {
  return JSON.stringify(JSON.parse(answer), (key, value) => {
    if (key === 'cid') return;
    if (typeof value === 'number') return String(value);
    if (typeof value === 'string') return value.replace(/^(\d\d(\d\d)?-\d\d-\d\d(\d\d)?) (\d\d:\d\d:\d\d)$/, '$1T$4');
    return value?.id && !Array.isArray(value) ? { ...value, ...stored(value) } : value;
  });
}

/** Another origin shows a page neither the server's time nor any header of ours. */
export const isShownByStranger = (header: string) => !/^(date|veska-rights|content-length|content-encoding)$/i.test(header);

const withoutNames = (key: string, value: unknown) => (key === 'cid' || key === 'changes' ? undefined : value);
