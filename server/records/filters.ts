import { entityOf, isSearched, relationOf, timestampOf, type Entity, type Relation } from '../../src/lib/entity';
import { Problem } from '../problem';
import { allOf, always, anyOf, column, contains, never, raw, sql, tableOf, type Sql } from '../sql';
import type { Caller } from './caller';
import { expressionOf, referenceOf, type Reference } from './expressions';
import { fieldOf } from './fields';
import { pairsOf, pointsAt } from './pairs';
import type { Fields } from './rules';
import { storedForm } from './values';

/** Parameters that shape the response and filter nothing. */
const notFilters = new Set(['expand', 'page', 'per_page', 'sort', 'direction', 'limit', 'date_flag', 'action']);

type Comparison = 'part' | 'exact' | '>' | '<';

/** The condition on the rows that the caller asks for and may read. A lookup wants the one record that matches exactly. */
export function matching(caller: Caller, entity: Entity, query: URLSearchParams, { isLookup = false } = {}) {
  const filters = [...query].filter(([name]) => !notFilters.has(name));
  const conditions = filters.map(([name, value]) => {
    // A lookup by a member that is not known yet must not find somebody else's record.
    if (!value.replaceAll('|', '')) return isLookup ? never : always;
    if (name === 'last_sync') return allOf([caller.alsoReads(entity, ['modified']), sql`modified >= ${stampAt(value)}`]);
    const isOwnRule = name in caller.server.rulesOf(entity).filters;
    const reference = isOwnRule ? { path: [], entity, key: name } : referenceOf(entity, name === 'ids' ? 'id' : name);
    const question = questionOf(caller, reference, value, isLookup ? 'exact' : comparisonOf(reference, name, query));
    if (!question) throw new Problem(400, `Unknown filter "${name}".`);
    return permitted(caller, entity, reference.path, question);
  });
  return allOf([caller.reads(entity), ...conditions]);
}

/** The moment of a `last_sync` as records are stamped. Where the clocks go back within an hour, what changes then is stamped earlier. */
export function stampAt(milliseconds: string) {
  const moment = new Date(Number(milliseconds) || 0);
  const minutesBack = new Date(+moment + 3_600_000).getTimezoneOffset() - moment.getTimezoneOffset();
  return timestampOf(new Date(+moment - Math.max(minutesBack, 0) * 60_000));
}

function comparisonOf({ path, entity, key }: Reference, name: string, query: URLSearchParams): Comparison {
  if (name === key) return 'exact'; // Search forms put an entity's name in front.
  // Loading more names the last value that was shown, as a filter on the field that is sorted by.
  const goesOn = (query.has('limit') || query.has('date_flag')) && !path.length && key === query.get('sort');
  if (!goesOn) return isSearched(entity, key) || (path.length && fieldOf(entity, key)?.kind === 'text') ? 'part' : 'exact';
  const isBackwards = query.has('date_flag') ? query.get('date_flag') === 'less' : /desc/i.test(query.get('direction') ?? '');
  return isBackwards ? '<' : '>';
}

/** A condition, and the fields that it tells about. */
interface Question {
  condition: Sql;
  reads: Fields;
}

function questionOf(caller: Caller, { entity, key }: Reference, value: string, comparison: Comparison): Question | undefined {
  const { filters, computed } = caller.server.rulesOf(entity);
  const [custom, rule] = [filters[key], computed[key]];
  if (custom) {
    const { reads, where } = typeof custom === 'function' ? { reads: 'all' as const, where: custom } : custom;
    const condition = where(value, caller);
    return condition ? { condition: raw(condition), reads } : { condition: always, reads: [] };
  }
  // A control that searches leaves out what is chosen already.
  if (key === 'excluded_ids') return { condition: sql`id NOT IN ${idsIn(value)}`, reads: ['id'] };
  const relation = relationOf(entity, key) ?? entity.relations.find(({ filter }) => filter === key);
  if (relation) return { condition: tied(caller, entity, relation, value), reads: [relation.key] };

  if (typeof rule === 'object') {
    const target = entityOf(relationOf(entity, rule.of)!.field.to);
    const condition = compared(target, rule.field, expressionOf(caller, target, rule.field)!, value, comparison);
    return { condition: pointsAt(entity, rule.of, idsOf(target, condition)), reads: [key] };
  }
  const expression = expressionOf(caller, entity, key);
  return expression && { condition: compared(entity, key, expression, value, comparison), reads: [key] };
}

/** Brings a question back along its path. It holds only where its fields may be read: otherwise asking would tell what answers hide. */
function permitted(caller: Caller, entity: Entity, [key, ...rest]: string[], question: Question): Sql {
  if (!key) return allOf([caller.alsoReads(entity, question.reads), question.condition]);
  const { field } = relationOf(entity, key)!;
  const target = entityOf(field.to);
  const via = (fields: Fields, condition: Sql) =>
    allOf([caller.alsoReads(entity, fields), pointsAt(entity, key, idsOf(target, condition))]);

  const byOwnRights = via([key], allOf([caller.reads(target), permitted(caller, target, rest, question)]));
  if (!field.owned || rest.length) return byOwnRights;
  const asPart = via('all', question.condition);
  return caller.alsoReads(entity, 'all') === always ? asPart : anyOf([asPart, byOwnRights]);
}

/** The ids of the rows that meet a condition, to stand behind IN: SQLite gathers them twice as fast when they come ascending. */
const idsOf = (entity: Entity, condition: Sql) => sql`(SELECT id FROM ${tableOf(entity)} WHERE ${condition} ORDER BY id)`;

function compared(entity: Entity, key: string, expression: Sql, value: string, comparison: Comparison) {
  if (value === 'ISNULL') return sql`${expression} IS NULL`;
  const field = fieldOf(entity, key);
  const stored = (text: string) => (field && field.kind !== 'json' ? storedForm(field, text) : text);
  if (comparison === '>' || comparison === '<') return sql`${expression} ${raw(comparison)} ${stored(value)}`;
  if (comparison === 'part' && !value.includes('|')) return contains(expression, value);
  if (field?.kind === 'datetime' && value.length === 10) return sql`date(${expression}) = date(${stored(value)})`;
  const wanted = value.split('|').filter(Boolean).map(stored);
  return wanted.length === 1 ? sql`${expression} = ${wanted[0]}` : sql`${expression} IN ${wanted}`;
}

/** The ids in a filter, which stand side by side: "1|2". */
export const idsIn = (value: string) =>
  value
    .split('|')
    .map(Number)
    .filter(id => id > 0);

/** The condition on rows that are tied to these ids. Only records that the caller may see can be asked about: lists show no others. */
function tied(caller: Caller, entity: Entity, { key, field }: Relation, value: string) {
  const ids = idsIn(value);
  const wantsNone = value.split('|').some(id => id === 'ISNULL' || id === '0');
  if (field.computed && field.kind === 'one') return sql`${expressionOf(caller, entity, key)} IN ${ids}`;
  if (pairsOf(entity, key).place === 'here') {
    const among = ids.length === 1 ? sql`${column(key)} = ${ids[0]}` : pointsAt(entity, key, ids);
    return anyOf([among, wantsNone ? sql`${column(key)} IS NULL` : never]);
  }
  const seen = sql`SELECT id FROM ${tableOf(field.to)} WHERE ${field.owned ? always : caller.findsListed(entityOf(field.to))}`;
  const none = sql`NOT coalesce(${pointsAt(entity, key, sql`(${seen})`)}, FALSE)`;
  return anyOf([pointsAt(entity, key, sql`(${seen} AND id IN ${ids})`), wantsNone ? none : never]);
}
