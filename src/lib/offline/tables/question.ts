import { Failure, type Value } from '../../../platform/database';
import { columnsOf, type Link, type Table } from './layout';

export interface Condition {
  text: string;
  values: Value[];
}

/** Parameters that shape the response and filter nothing. */
const notFilters = new Set(['expand', 'columns', 'page', 'per_page', 'sort', 'direction', 'limit', 'date_flag', 'action', 'last_sync']);

/** Filters mean here what they mean to the server. A lookup wants the one record that matches exactly. */
export function matching(table: Table, query: URLSearchParams, isLookup: boolean): Condition {
  const conditions = [...query]
    .filter(([name]) => !notFilters.has(name))
    .map(([name, value]) => {
      // A lookup by something that is not known yet must not find another record.
      if (!value.replaceAll('|', '')) return { text: isLookup ? 'FALSE' : 'TRUE', values: [] };
      return conditionOf(table, name, value, isLookup ? undefined : query);
    });
  return {
    text: ['destroyed IS NULL', ...conditions.map(({ text }) => `(${text})`)].join(' AND '),
    values: conditions.flatMap(({ values }) => values),
  };
}

/** The newest come first, unless a list says otherwise. A key that is unknown here leaves the order of the ids. */
export function orderOf(table: Table, query: URLSearchParams, isLookup: boolean) {
  const key = query.get('sort')?.replace(`${table.prefix}.`, '') || table.display || 'id';
  const isByTime = key === 'created' || key === 'modified';
  const asked = isByTime && isLookup ? null : query.get('direction');
  const direction = (asked ? /^desc$/i.test(asked) : isByTime) ? 'DESC' : 'ASC';
  const expression = columnOf(table, key) ? `"${key}"` : (own(table.customSorting, key) ?? 'id');
  return `${expression} ${direction}, id ${direction}`;
}

/** A question without its paging, and without the filters that only the server understands. */
export function withKnownFilters(table: Table, query: URLSearchParams) {
  const isKnown = (key: string) => own(table.customFilters, key) ?? columnOf(table, linkOf(table, key)?.key ?? key);
  return new URLSearchParams([...query].filter(([name]) => ['expand', 'sort', 'direction'].includes(name) || isKnown(keyOf(table, name))));
}

const keyOf = ({ prefix }: Table, name: string) => (name === 'ids' ? 'id' : name.replace(new RegExp(`^${prefix}_`), ''));
const linkOf = ({ links }: Table, key: string) => links.find(link => link.key === key || link.filter === key);

function conditionOf(table: Table, name: string, value: string, list?: URLSearchParams): Condition {
  const isPrefixed = name.startsWith(`${table.prefix}_`);
  const key = keyOf(table, name);
  const custom = own(table.customFilters, key);
  if (custom) return { text: custom, values: [value] };

  const link = linkOf(table, key);
  const column = columnOf(table, link?.key ?? key);
  if (!column) throw new Failure(400, `Unknown filter "${name}".`);
  if (link?.isMany) return holding(link, value);
  const quoted = `"${column.name}"`;
  if (value === 'ISNULL' || (link && value === '0')) return { text: `${quoted} IS NULL`, values: [] };
  if (list && isPrefixed && key === list.get('sort') && (list.has('limit') || list.has('date_flag'))) return after(quoted, value, list);
  if (value.includes('|')) return { text: `${quoted} IN (SELECT value FROM json_each(?))`, values: [JSON.stringify(value.split('|'))] };
  if (list && isPrefixed && column.isSearched) return { text: `instr(lower(${quoted}), lower(?))`, values: [value] };
  return { text: `${quoted} = ?`, values: [value] };
}

/** The condition for more rows: a filter on the field that is sorted by names the last value that was shown. */
function after(column: string, value: string, list: URLSearchParams): Condition {
  const isBackwards = list.has('date_flag') ? list.get('date_flag') === 'less' : /^desc$/i.test(list.get('direction') ?? '');
  return { text: `${column} ${isBackwards ? '<' : '>'} ?`, values: [value] };
}

const holding = ({ key }: Link, ids: string): Condition => ({
  text: `EXISTS (SELECT 1 FROM json_each("${key}") WHERE CAST(value AS TEXT) IN (SELECT value FROM json_each(?)))`,
  values: [JSON.stringify(ids.split('|'))],
});

/** Only what is a column here ever gets into a statement. */
const columnOf = (table: Table, name: string) => columnsOf(table).find(column => column.name === name);

const own = (said: { readonly [name: string]: string } = {}, name: string) => (Object.hasOwn(said, name) ? said[name] : undefined);
