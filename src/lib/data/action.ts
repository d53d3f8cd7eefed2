import type { EntityName } from '../entity';
import { parseQueryParams, type Parameters } from './query';
import { noteWrite } from './resource';
import { send, type RequestOptions } from './transport';

interface ActionDefinition extends RequestOptions {
  /** ":id" is filled from the value of that name, which then is not sent again. */
  path: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** The values go as a form, nested ones as "order[total]". Otherwise they are JSON, or with GET the query. */
  isForm?: boolean;
  /** The records that it changes on the server. An answer that brings them, and was asked for before, would undo that on screen. */
  changes?: readonly EntityName[];
}

/** A call to the server that is no entity: `const leave = action<{ id: Id }>({ path: '/custom/…/leaveEvent/:id' })`. */
/* @__NO_SIDE_EFFECTS__ */
export function action<Given extends object | void = void, Answer = unknown>({
  path,
  method = 'POST',
  isForm,
  changes = [],
  ...usual
}: ActionDefinition) {
  return async (given: Given, own?: RequestOptions): Promise<Answer> => {
    const values = new Map(Object.entries(given ?? {}));
    const options = { ...usual, ...own };
    const address = path.replace(/:(\w+)/g, (_, name) => encodeURIComponent(String(take(values, name))));
    const rest: Parameters = Object.fromEntries(values);
    if (method === 'GET') return send(method, address + parseQueryParams(rest), undefined, options);
    try {
      return await send(method, address, isForm ? new URLSearchParams(formPairs(rest)) : values.size ? rest : undefined, options);
    } finally {
      changes.forEach(noteWrite); // Also without an answer: the server may have done it all the same.
    }
  };
}

function take(values: Map<string, unknown>, name: string) {
  const value = values.get(name);
  values.delete(name);
  return value;
}

const formPairs = (values: object, outer?: string): string[][] =>
  Object.entries(values).flatMap(([key, value]) => {
    const name = outer ? `${outer}[${key}]` : key;
    return value && typeof value === 'object' ? formPairs(value, name) : [[name, String(value ?? '')]];
  });
