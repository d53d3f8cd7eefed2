import { entityOf, farSideOf, relationOf, type Entity, type EntityName, type Relation } from '../../src/lib/entity';
import { column, raw, sql, type Sql } from '../sql';

/** Where the ids of a relation stand: as `other` beside `own` in this table. */
export interface Pairs {
  /** The record's own row, the rows of the other entity, the records of a third one, or a table of nothing but pairs. */
  place: 'here' | 'there' | 'through' | 'between';
  table: string;
  own: string;
  other: string;
  /** The column that keeps the order in which the list was saved. */
  position?: string;
}

const known = new WeakMap<Relation, Pairs>();

export function pairsOf(kind: Entity | EntityName, key: string): Pairs {
  const entity = entityOf(kind);
  const relation = relationOf(entity, key);
  if (!relation) throw new Error(`${entity.name} has no relation "${key}"`);
  if (!known.has(relation)) known.set(relation, findPairs(entity, relation));
  return known.get(relation)!;
}

/** The condition on rows whose relation holds one of these ids: a list, or a SELECT in brackets. */
export function pointsAt(entity: Entity | EntityName, key: string, ids: Sql | readonly unknown[]) {
  const { place, table, own, other } = pairsOf(entity, key);
  if (place === 'here') return sql`${column(other)} IN ${ids}`;
  // A request may ask for dozens of them in one statement, and each may go through all the ties there are.
  return sql`id IN (SELECT ${column(own)} FROM ${raw(table)} WHERE (SELECT in_time()) AND ${column(other)} IN ${ids})`;
}

function findPairs(entity: Entity, { key, field }: Relation): Pairs {
  if (field.kind === 'one') return { place: 'here', table: entity.table, own: 'id', other: key };
  const target = entityOf(field.to);
  if (field.through) {
    const pairs = entityOf(field.through);
    return { place: 'through', table: pairs.table, own: keyTo(pairs, entity), other: keyTo(pairs, target) };
  }
  const far = farSideOf(entity, key);
  if (far?.field.kind === 'one') {
    return { place: 'there', table: target.table, own: far.key, other: 'id', position: field.owned ? `${far.key}_position` : undefined };
  }
  const [own, other] = [`${entity.prefix}_${key}`, far ? `${target.prefix}_${far.key}` : target.prefix];
  return { place: 'between', table: [own, other].sort().join('__').toLowerCase(), own, other, position: `${own}_position` };
}

function keyTo(pairs: Entity, to: Entity) {
  const relation = pairs.relations.find(({ field }) => field.kind === 'one' && field.to === to.name);
  if (!relation) throw new Error(`${pairs.name} is named as "through" but has no relation to one ${to.name}`);
  return relation.key;
}
