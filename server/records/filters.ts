import { entityOf, isSearched, relationOf, timestampOf, type Entity, type Relation } from '../../src/lib/entity';
import { Problem } from '../problem';
import { allOf, always, anyOf, column, contains, never, raw, sql, tableOf, type Sql } from '../sql';
import type { Caller } from './caller';
import { expressionOf, referenceOf, type Reference } from './expressions';
import { fieldOf } from './fields';
import { pairsOf, pointsAt } from './pairs';
import { storedForm } from './values';

/** They say how to answer, not what. */
const notFilters = new Set(['expand', 'page', 'per_page', 'sort', 'direction', 'limit', 'date_flag', 'action']);
const longestFilter = 20_000;

type Comparison = 'part' | 'exact' | '>' | '<';

/** The condition on the rows that the caller asks for and may read. A lookup wants the one record that matches exactly. */
export function matching(caller: Caller, entity: Entity, query: URLSearchParams, { isLookup = false } = {}) {
  const conditions = [...query].filter(([name]) => !notFilters.has(name)).map(([name, value]) => {
    if (value.length > longestFilter) throw new Problem(400, `The filter "${name}" is too long.`);
    // A lookup by a member that is not known yet must not find somebody else's record.
    if (!value.replaceAll('|', '')) return isLookup ? never : always;
    if (name === 'last_sync') return sql`modified >= ${timestampOf(new Date(Number(value) || 0))}`;
    const reference = referenceOf(entity, name === 'ids' ? 'id' : name);
    const condition = filter(caller, reference.entity, reference.key, value, isLookup ? 'exact' : comparisonOf(reference, name, query));
    if (!condition) throw new Problem(400, `Unknown filter "${name}".`);
    return along(caller, entity, reference.path, condition);
  });
  return allOf([caller.reads(entity), ...conditions]);
}

function comparisonOf({ path, entity, key }: Reference, name: string, query: URLSearchParams): Comparison {
  if (name === key) return 'exact'; // Search forms put an entity's name in front.
  // Loading more names the last value that was shown, as a filter on the field that is sorted by.
  const goesOn = (query.has('limit') || query.has('date_flag')) && !path.length && key === query.get('sort');
  if (!goesOn) return isSearched(entity, key) || (path.length && fieldOf(entity, key)?.kind === 'text') ? 'part' : 'exact';
  const isBackwards = query.has('date_flag') ? query.get('date_flag') === 'less' : /desc/i.test(query.get('direction') ?? '');
  return isBackwards ? '<' : '>';
}

/** Every filter holds only where its field may be read: otherwise asking would tell what the answer hides. */
function filter(caller: Caller, entity: Entity, key: string, value: string, comparison: Comparison) {
  const { filters: { [key]: custom }, computed: { [key]: computed } } = caller.server.rulesOf(entity);
  if (custom) {
    const { reads, where } = typeof custom === 'function' ? { reads: 'all' as const, where: custom } : custom;
    const condition = where(value, caller);
    return condition ? allOf([caller.reads(entity, reads), raw(condition)]) : always;
  }
  const relation = relationOf(entity, key) ?? entity.relations.find(({ filter }) => filter === key);
  if (relation) return allOf([caller.reads(entity, [relation.key]), tied(caller, entity, relation, value)]);
  if (typeof computed === 'object') {
    const target = entityOf(relationOf(entity, computed.of)!.field.to);
    const condition = compared(target, computed.field, expressionOf(caller, target, computed.field)!, value, comparison);
    return allOf([caller.reads(entity, [key]), pointsAt(entity, computed.of, sql`(SELECT id FROM ${tableOf(target)} WHERE ${condition})`)]);
  }
  const expression = expressionOf(caller, entity, key);
  return expression && allOf([caller.reads(entity, [key]), compared(entity, key, expression, value, comparison)]);
}

function compared(entity: Entity, key: string, expression: Sql, value: string, comparison: Comparison) {
  if (value === 'ISNULL') return sql`${expression} IS NULL`;
  const field = fieldOf(entity, key);
  const stored = (text: string) => field && field.kind !== 'json' ? storedForm(field, text) : text;
  if (comparison === '>' || comparison === '<') return sql`${expression} ${raw(comparison)} ${stored(value)}`;
  if (comparison === 'part') return contains(expression, value);
  if (field?.kind === 'datetime' && value.length === 10) return sql`date(${expression}) = date(${stored(value)})`;
  const wanted = value.split('|').filter(Boolean).map(stored);
  return wanted.length === 1 ? sql`${expression} = ${wanted[0]}` : sql`${expression} IN ${wanted}`;
}

/** A list shows only the related records that the caller may see, so only those can be asked about. */
function tied(caller: Caller, entity: Entity, { key, field }: Relation, value: string) {
  const ids = value.split('|').map(Number).filter(id => id > 0);
  const wantsNone = value.split('|').some(id => id === 'ISNULL' || id === '0');
  if (pairsOf(entity, key).place === 'here') {
    const among = ids.length === 1 ? sql`${column(key)} = ${ids[0]}` : pointsAt(entity, key, ids);
    return anyOf([among, wantsNone ? sql`${column(key)} IS NULL` : never]);
  }
  const seen = sql`SELECT id FROM ${tableOf(field.to)} WHERE ${field.owned ? always : caller.reads(field.to)}`;
  const none = sql`NOT coalesce(${pointsAt(entity, key, sql`(${seen})`)}, FALSE)`;
  return anyOf([pointsAt(entity, key, sql`(${seen} AND id IN ${ids})`), wantsNone ? none : never]);
}

/** Brings a condition on the last entity of a path back to the first. */
function along(caller: Caller, entity: Entity, [key, ...rest]: string[], condition: Sql): Sql {
  if (!key) return condition;
  const target = entityOf(relationOf(entity, key)!.field.to);
  const related = sql`(SELECT id FROM ${tableOf(target)} WHERE ${along(caller, target, rest, condition)})`;
  return allOf([caller.reads(entity, [key]), pointsAt(entity, key, related)]);
}
