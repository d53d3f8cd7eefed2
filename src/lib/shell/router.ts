import { parseQueryString, stringifyQuery, type Query } from '../text';
import { addressHistory } from './history';
import { queryOf } from './routes';

export interface NavigateOptions {
  /** Shows what the address names; without it only the address changes. */
  trigger?: boolean;
  /** Back skips the address that was there before. */
  replace?: boolean;
}

/** Goes to a whole address. Between its own routes a tile has `tile.navigate`. */
export function navigate(address: string, { trigger = false, replace = false }: NavigateOptions = {}) {
  if (trigger) return addressHistory.go(address, { replace });
  addressHistory.visit(address, { replace });
  addressHistory.trigger('pass', address);
}

/** Without a text: the parameters of the page, and over them those of the address after its "#". */
export function parseQuery(query?: string): Query {
  if (query !== undefined) return parseQueryString(query);
  return { ...parseQueryString(location.search.slice(1)), ...queryOf(addressHistory.address) };
}

/** Changes some parameters of the present address and keeps the others. */
export function updateQuery(parameters: { [key: string]: unknown }, options?: NavigateOptions) {
  const { address } = addressHistory;
  const merged = Object.entries({ ...queryOf(address), ...parameters }).filter(([, value]) => value !== undefined);
  navigate(`${address.split('?')[0]}?${stringifyQuery(Object.fromEntries(merged))}`, options);
}
