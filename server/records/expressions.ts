import { entityOf, relationOf, type Entity } from '../../src/lib/entity';
import { column, raw, sql, tableOf, type Sql } from '../sql';
import type { Caller } from './caller';
import { fieldOf, isColumn } from './fields';

/** How a field is read in a statement on its entity's table; nothing for what cannot be asked about. */
export function expressionOf(caller: Caller, entity: Entity, key: string): Sql | undefined {
  const computed = caller.server.rulesOf(entity).computed[key];
  if (typeof computed === 'string') return sql`(${raw(computed)})`;
  if (typeof computed === 'function') return sql`(${raw(computed(caller))})`;
  if (computed) {
    const target = entityOf(relationOf(entity, computed.of)!.field.to);
    const value = expressionOf(caller, target, computed.field);
    return sql`(SELECT ${value} FROM ${tableOf(target)} WHERE id = ${tableOf(entity)}.${column(computed.of)})`;
  }
  const field = fieldOf(entity, key);
  return field && isColumn(field) && !field.secret ? column(key) : undefined;
}

/** A field as a request names it: the entity's own, or one at the end of relations to one. */
export interface Reference {
  path: string[];
  entity: Entity;
  key: string;
}

/**
 * "CorvantaRole_name", "CorvantaRole.name" and "name" are the entity's own.
 * "Member_lastname", "Member.lastname" and "CoreUser_email" lead to the nearest entity of that name, "member_id.lastname" along that key.
 */
export function referenceOf(entity: Entity, name: string): Reference {
  const [, word, key] = /^([A-Z][A-Za-z]*)[_.](.+)$/.exec(name) ?? [];
  const isMeant = ({ prefix, entityName }: Entity) => [prefix, entityName, `${entityName}s`].includes(word!);
  const [via, inner] = name.split('.');
  const near = neighboursOf({ path: [], entity });
  const found = [{ path: [], entity }, ...near, ...near.flatMap(neighboursOf)].find(way => isMeant(way.entity));
  const byKey = inner && near.find(({ path }) => path[0] === via);
  if (byKey) return { ...byKey, key: inner };
  return found && key ? { ...found, key } : { path: [], entity, key: name };
}

type Way = Omit<Reference, 'key'>;

const neighboursOf = ({ path, entity }: Way): Way[] =>
  entity.relations.filter(({ field }) => isColumn(field)).map(({ key, field }) => ({ path: [...path, key], entity: entityOf(field.to) }));
