import {
  entityOf,
  inUseText,
  isRequired,
  lastStaysText,
  mirrorOf,
  pluralOf,
  relationsTo as findRelationsTo,
  siteMarkOf,
  type Entity,
  type EntityName,
} from '../../src/lib/entity';
import type { Database, Row } from '../database';
import { Problem } from '../problem';
import { column, raw, sql, tableOf, type Sql } from '../sql';
import type { Caller } from './caller';
import { isColumn } from './fields';
import { pairsOf } from './pairs';
import { tiesOf } from './reader';
import { firstWith, missing, nameOf, rightsTo, storedRow, updateRow, whereToLook } from './stored';

export function remove(caller: Caller, entity: Entity, ids: readonly number[]) {
  const { database } = caller;
  const exceptions = caller.person ? caller.server.rulesOf(entity).all('mayDelete') : [];
  if (!caller.grants(entity, 'write').length && !exceptions.length) caller.refuse('delete', entity);
  const wanted = new Set(ids).size;
  if (database.column(sql`SELECT count(*) FROM ${tableOf(entity)} WHERE id IN ${ids}`)[0] !== wanted) throw missing(entity);
  // Asked for all of them first: one may take another along.
  const mayDelete = (id: number) =>
    rightsTo(caller, entity, id) === 'all' || exceptions.some(allows => allows(storedRow(database, entity, id)!, caller));
  if (!ids.every(mayDelete)) caller.refuse('delete', entity);
  if (leavesNone(database, entity, ids)) throw new Problem(409, lastStaysText(entity));
  for (const id of ids) {
    const row = storedRow(database, entity, id); // One that was deleted before may have taken it along.
    const mark = row && siteMarkOf(entity, row);
    if (mark) throw new Problem(409, inUseText(entity, nameOf(entity, row), mark));
    erase(caller, entity, id);
  }
}

/** Whether somebody who relies on one of these records would be left without. */
function leavesNone(database: Database, entity: Entity, ids: readonly number[]) {
  const { lastStays } = entity;
  if (!lastStays) return false;
  const owner = lastStays === true ? sql`1` : column(lastStays);
  const ownersOf = (rows: Sql) => sql`SELECT ${owner} FROM ${tableOf(entity)} WHERE ${owner} IS NOT NULL AND ${rows}`;
  return database.column(sql`${ownersOf(sql`id IN ${ids}`)} EXCEPT ${ownersOf(sql`id NOT IN ${ids}`)}`).length > 0;
}

/** A stack that is used up in the middle of a statement breaks the database until the next start. */
const deepest = 200;
let depth = 0;

/** Deletes a record with its parts and ties, past the rights. Nothing points at it afterwards. */
export function erase(caller: Caller, entity: Entity | EntityName, id: number) {
  if (depth === deepest) throw new Problem(413, 'These records stand too deep in one another to be deleted at once.');
  depth++;
  try {
    eraseOne(caller, entityOf(entity), id);
  } finally {
    depth--;
  }
}

function eraseOne(caller: Caller, entity: Entity, id: number) {
  const { database, server } = caller;
  const row = storedRow(database, entity, id);
  if (!row) return;
  for (const hook of server.rulesOf(entity).all('beforeDelete')) hook(row, caller);
  const parts = entity.relations
    .filter(({ field }) => field.owned && !field.attached)
    .flatMap(({ key, field }) =>
      tiesOf(caller, entity, key, [id]).map(([, part]) => ({ target: entityOf(field.to), part: part!, place: pairsOf(entity, key).place })),
    );

  database.run(sql`DELETE FROM ${tableOf(entity)} WHERE id = ${id}`);
  for (const { target, part, place } of parts) if (place === 'there' && !server.rulesOf(target).outlivesOwner) erase(caller, target, part);
  const holding = relationsHolding(caller, entity, id);
  dropPairs(caller, entity, id, holding);
  settleReferences(caller, entity, row, holding);
  for (const { target, part } of parts) release(caller, target, part);
  for (const hook of server.rulesOf(entity).all('afterDelete')) hook(row, caller);
}

/** A part goes when its last owner has let go of it. */
export function release(caller: Caller, entity: Entity, id: number) {
  if (caller.server.rulesOf(entity).outlivesOwner) return;
  if (!relationsHolding(caller, entity, id).some(({ field }) => field.owned)) erase(caller, entity, id);
}

function dropPairs(caller: Caller, entity: Entity, id: number, holding: readonly Holding[]) {
  const ends = [
    ...entity.relations.map(relation => ({ ...relation, owner: entity, end: 'own' as const })),
    ...holding.map(relation => ({ ...relation, end: 'other' as const })),
  ];
  for (const { owner, key, field, end } of ends) {
    const pairs = pairsOf(owner, key);
    const rows = sql`FROM ${raw(pairs.table)} WHERE ${column(pairs[end])} = ${id}`;
    if (pairs.place === 'between') caller.database.run(sql`DELETE ${rows}`);
    if (pairs.place !== 'through') continue;
    for (const pair of caller.database.column(sql`SELECT id ${rows}`)) erase(caller, entityOf(field.through!), pair);
  }
}

/** Whoever points at a deleted record goes along, keeps it from being deleted, or lets go of it. */
function settleReferences(caller: Caller, entity: Entity, row: Row, holding: readonly Holding[]) {
  const references = holding.filter(({ field }) => isColumn(field) && !field.snapshot);
  for (const { owner, ...relation } of references) {
    const { key, field } = relation;
    const far = mirrorOf(relation);
    const rules = caller.server.rulesOf(owner);
    const goesAlong = rules.all('goesWith').flat().includes(key);
    const owners = owner.tile ? 'pages' : pluralOf(owner).toLowerCase();
    const reason = field.keeps ?? (field.attached ? `${owners} show it` : isRequired(field, {}) && `${owners} use it`);
    for (const holder of caller.database.column(sql`SELECT id FROM ${tableOf(owner)} WHERE ${column(key)} = ${row.id}`)) {
      if (goesAlong) erase(caller, owner, holder);
      else if (reason) throw new Problem(409, inUseText(entity, nameOf(entity, row), reason, whereToLook(caller.database, owner, holder)));
      else setReference(caller.database, owner, holder, key, far ? firstWith(caller.database, entity, far, holder) : null);
    }
  }
}

/** Leaves `modified` alone: old posts are no news because their author has left. Devices, though, fetch only what has been modified. */
function setReference(database: Database, owner: Entity, id: number, key: string, other: number | null) {
  if (owner.local) updateRow(database, owner, id, { [key]: other });
  else database.run(sql`UPDATE ${tableOf(owner)} SET ${column(key)} = ${other} WHERE id = ${id}`);
}

/** The relations in which some record holds this one. A single statement asks them all: a placed tile may stand in a hundred. */
function relationsHolding({ database }: Caller, entity: Entity, id: number) {
  const relations = relationsTo(entity);
  const questions = relations.map(({ owner, key }, index) => {
    const { table, own, other } = pairsOf(owner, key);
    return `SELECT ${index} WHERE EXISTS (SELECT 1 FROM ${table} WHERE "${other}" = ?1 AND "${own}" IS NOT NULL)`;
  });
  return questions.length ? database.column(questions.join(' UNION ALL '), [id]).map(index => relations[index]!) : [];
}

type Holding = ReturnType<typeof findRelationsTo>[number];
const leading = new WeakMap<Entity, Holding[]>();

/** Every deleted record asks for them. */
export function relationsTo(entity: Entity) {
  if (!leading.has(entity)) leading.set(entity, findRelationsTo(entity));
  return leading.get(entity)!;
}
