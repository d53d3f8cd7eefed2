import { entityOf, filterNameOf, isEmpty, relationOf, type Entity, type Id } from '../entity';

type Wanted = Id | boolean | readonly Id[] | null | undefined;
export interface Parameters {
  readonly [name: string]: Wanted;
}

export interface AnyQuery {
  /** Filters, by field. One without a value lets everything through. */
  where?: Parameters;
  /** Relations to bring along, by key; "has_images.image" goes on through a relation. */
  expand?: readonly string[];
  sort?: string;
  direction?: 'ASC' | 'DESC';
  /** What the server understands beside the fields, by its own names. */
  params?: Parameters;
  /** True gives an empty list without a request. For a filter whose value is missing: an empty one would find everything, and 0 may. */
  matchesNothing?: boolean;
}

/** The query string for a query, with the server's names in place of the fields' keys. */
export function searchOf(entity: Entity, { where = {}, expand = [], sort, direction, params }: AnyQuery = {}, { keepsEmpty = false } = {}) {
  const filters = Object.fromEntries(Object.entries(where).map(([key, wanted]) => [filterNameOf(entity, key), wanted]));
  const names = [...expand.map(path => expandName(entity, path)), ...[params?.expand ?? []].flat().map(String)];
  const kept = keepsEmpty ? Object.keys({ ...filters, ...params }) : [];
  return parseQueryParams({ ...filters, sort, direction, ...params, expand: names }, kept);
}

/** "?a=1&b=2|3", or nothing. Empty values are left out unless they are named in `kept`. */
export function parseQueryParams(params: Parameters, kept: readonly string[] = []) {
  const pairs = Object.entries(params)
    .filter(([name, wanted]) => !isEmpty(wanted) || kept.includes(name))
    .map(([name, wanted]) => `${encodeURIComponent(name)}=${[wanted].flat().map(encoded).join('|')}`);
  return pairs.length ? `?${pairs.join('&')}` : '';
}

const encoded = (value: unknown) => encodeURIComponent(String(typeof value === 'boolean' ? Number(value) : (value ?? '')));

function expandName(entity: Entity, path: string): string {
  const [key = '', ...further] = path.split('.');
  const relation = relationOf(entity, key);
  if (!relation) return entity.fields[key]?.expand ?? path;
  return further.length ? `${relation.expand}.${expandName(entityOf(relation.field.to), further.join('.'))}` : relation.expand;
}
