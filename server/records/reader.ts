import { entityOf, travelling, type Entity, type EntityName, type Relation } from '../../src/lib/entity';
import type { Row } from '../database';
import { allOf, always, column, raw, sql, tableOf, type Sql } from '../sql';
import { covers, everything, unionOf, type Caller, type Grant } from './caller';
import { expressionOf } from './expressions';
import { refuseLongAnswer } from './limits';
import { pairsOf } from './pairs';
import type { Fields } from './rules';
import { asJson } from './values';

const deepestExpand = 3;

export interface Reading {
  /** "a|b|b.c" */
  expand?: string | null;
  /** Whether the records are parts of one that may be read whole. No rights of their own are asked then. */
  areParts?: boolean;
  /** Whether the records stand in a list of another record. */
  areListed?: boolean;
  /** Whether one record was asked for by its id. */
  isAlone?: boolean;
  /** The entities that were passed on the way here. */
  path?: readonly Entity[];
}

/** The records with these ids as the caller may see them, in the same order. */
export function read(caller: Caller, entity: Entity, ids: readonly number[], reading: Reading = {}) {
  const rows = readRows(caller, entity, ids, reading);
  if (caller.isRequest && reading.expand) refuseLongAnswer(rows);
  return rows;
}

/** One statement a relation, however many rows. */
function readRows(
  caller: Caller,
  entity: Entity,
  ids: readonly number[],
  { expand, areParts, areListed, isAlone, path = [] }: Reading,
): Row[] {
  if (!ids.length) return [];
  const rules = caller.server.rulesOf(entity);
  const own = caller.grants(entity, 'read').filter(({ fields }) => fields === 'all' || !(areListed && rules.isPrivate));
  const grants = areParts ? everything : own;
  const names = expand?.split('|').filter(Boolean) ?? [];
  const expanded = relationsAsked(entity, names, path);
  const coming = expanded.flatMap(({ relation: { key, held, field } }) => (field.kind === 'one' ? held : [key, held]));
  const { rows, limits } = select(caller, entity, ids, grants, { keys: keysOf(caller, entity, names), coming });
  const showing = (fields: Fields) => (limits.size ? rows.filter(row => covers(limits.get(row) ?? 'all', fields)) : rows);

  for (const { relation, inner } of expanded) {
    const isOpenPart = relation.field.owned && !rules.all('guardedParts').flat().includes(relation.key);
    const bringsParts = (row: Row) => Boolean(relation.field.attached || (isOpenPart && !limits.has(row)));
    for (const areParts of [true, false]) {
      const owners = showing([relation.key]).filter(row => bringsParts(row) === areParts);
      attach(caller, entity, relation, owners, {
        expand: inner,
        areParts,
        areListed: relation.field.kind === 'many',
        path: [...path, entity],
      });
    }
  }
  for (const name of new Set(names)) rules.expands[name]?.(showing([keyExpandedAs(entity, name)]), caller);
  for (const answer of rules.all('answer')) answer(rows, caller);
  if (caller.isRequest) letDatesTravel(entity, rows, isAlone);
  return rows;
}

/** The relations to expand. A list that leads back is left out: every resident would bring all the residents of their property. */
function relationsAsked(entity: Entity, names: readonly string[], path: readonly Entity[]) {
  if (path.length >= deepestExpand) return [];
  return entity.relations.flatMap(relation => {
    const { kind, to } = relation.field;
    const inner = innerExpand(entity, relation, names);
    const leadsBack = kind === 'many' && to !== entity.name && path.includes(entityOf(to));
    return inner === undefined || leadsBack ? [] : { relation, inner };
  });
}

/** A computed field with a name for `expand` is answered only when asked for. */
function keysOf(caller: Caller, entity: Entity, expands: readonly string[]) {
  const keys = new Set(['id', ...Object.keys({ ...entity.fields, ...caller.server.rulesOf(entity).computed }), 'created', 'modified']);
  return [...keys].filter(key => {
    const { computed, expand } = entity.fields[key] ?? {};
    return (!computed || !expand || expands.includes(expand)) && expressionOf(caller, entity, key);
  });
}

const keyExpandedAs = ({ fields }: Entity, name: string) => Object.keys(fields).find(key => fields[key]!.expand === name) ?? name;

function letDatesTravel({ fields }: Entity, rows: readonly Row[], isAlone?: boolean) {
  for (const [key, field] of Object.entries(fields)) {
    if (field.dayFirst) for (const row of rows) row[key] = travelling(field, row[key], isAlone);
  }
}

/** The keys that are read, and those that expanding will add. */
interface Shape {
  keys: readonly string[];
  coming: readonly string[];
}

/** Each row holds the fields of the scopes that let it in; `limits` has those that are not whole. */
function select(caller: Caller, entity: Entity, ids: readonly number[], grants: readonly Grant[], shape: Shape) {
  const { keys } = shape;
  const expressions = keys.map(key => asJson(entity.fields[key], expressionOf(caller, entity, key)!));
  const isOpen = grants.some(({ where, fields }) => where === always && fields === 'all');
  const tests: Sql[] = isOpen ? [] : grants.map(({ where }) => where);
  // Asked for each row: some hold megabytes.
  const tuples = caller.database.tuples([...expressions, ...tests], sql`FROM ${tableOf(entity)} WHERE id IN ${ids} AND in_time()`);

  const make = rowMaker(shape);
  const wholeTests = grants.flatMap(({ fields }, index) => (fields === 'all' ? keys.length + index : []));
  const [found, limits] = [new Map<number, Row>(), new Map<Row, Fields>()];
  const partly = (tuple: unknown[]) => {
    const passed = grants.filter((_, index) => tuple[keys.length + index]);
    if (!passed.length) return;
    const fields = unionOf(passed.map(grant => grant.fields));
    const row = only(make(tuple), fields);
    if (caller.server.rulesOf(entity).isPrivate) delete row.modified;
    limits.set(row, fields);
    return row;
  };
  for (const tuple of tuples) {
    const isWhole = isOpen || wholeTests.some(index => tuple[index]);
    const row = isWhole ? make(tuple) : partly(tuple);
    if (row) found.set(row.id, row);
  }
  return { rows: ids.map(id => found.get(id)).filter(row => row !== undefined), limits };
}

const makers = new Map<string, (values: unknown[]) => Row>();

/** Rows from an object literal share one shape; built key by key they cost several times as much. The keys are the definition's. */
function rowMaker({ keys, coming }: Shape) {
  const entries = [...keys.map((key, index) => [key, `values[${index}]`]), ...coming.map(key => [key, 'null'])];
  const source = `return { ${entries.map(([key, value]) => `${JSON.stringify(key)}: ${value}`)} }`;
  if (makers.size > 1000) makers.clear();
  if (!makers.has(source)) makers.set(source, new Function('values', source) as () => Row);
  return makers.get(source)!;
}

const only = (row: Row, fields: Fields): Row => Object.fromEntries(Object.entries(row).filter(([key]) => covers(fields, [key])));

/** What to expand inside a relation; nothing when it is not asked for. "a.b" and "a_b" both mean b inside a. */
function innerExpand(entity: Entity, { key, expand, field }: Relation, names: readonly string[]) {
  const isOwnName = (name: string) => entity.relations.some(other => other.key === name || other.expand === name);
  const isAsked = names.includes(expand) || names.includes(key) || (names.includes('all') && (field.owned || field.kind === 'one'));
  const starts = [`${expand}.`, `${key}.`, ...(isAsked ? [`${expand}_`, `${key}_`] : [])];
  const inner = names
    .filter(name => !isOwnName(name))
    .flatMap(name => starts.filter(start => name.startsWith(start)).map(start => name.slice(start.length)));
  if (names.includes('all') && field.owned)
    inner.push(...entityOf(field.to).relations.flatMap(part => (part.field.snapshot ? part.key : [])));
  return isAsked || inner.length ? [...new Set(inner)].join('|') : undefined;
}

function attach(caller: Caller, entity: Entity, { key, held, field }: Relation, rows: readonly Row[], reading: Reading) {
  if (!rows.length) return;
  const own = rows.map(({ id }) => id);
  const pairs = field.kind === 'one' ? rows.filter(row => row[key]).map(row => [row.id, row[key]]) : tiesOf(caller, entity, key, own);
  const ids = new Set(pairs.map(([, other]) => other!));
  const others = new Map(readRows(caller, entityOf(field.to), [...ids], reading).map(row => [row.id, row]));
  if (field.kind === 'one')
    return rows.forEach(row => {
      row[held] = others.get(row[key]) ?? null;
    });

  const lists = new Map(rows.map(({ id }) => [id, new Set<Row>()]));
  for (const [own, other] of pairs) if (others.has(other)) lists.get(own)!.add(others.get(other)!);
  for (const row of rows) {
    row[held] = [...lists.get(row.id)!];
    row[key] = row[held].map(({ id }: Row) => id);
  }
}

/** Pairs of an own id and a related one, whoever may see them. */
export function tiesOf({ database }: Caller, entity: Entity | EntityName, key: string, ids: readonly number[]): number[][] {
  const { table, own, other, position } = pairsOf(entity, key);
  const where = allOf([sql`${column(own)} IN ${ids}`, sql`${column(other)} IS NOT NULL`]);
  const order = position ? sql`${column(position)} NULLS LAST, rowid` : raw('rowid');
  return database.tuples([column(own), column(other)], sql`FROM ${raw(table)} WHERE ${where} ORDER BY ${order}`);
}

/** The ids in one record's list, in its order, whoever may see them. */
export const idsTiedTo = (caller: Caller, entity: Entity | EntityName, key: string, id: number) =>
  tiesOf(caller, entity, key, [id]).map(([, other]) => other!);
