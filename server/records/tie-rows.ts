// How ties are written, wherever their ids stand. Which ties a save wants is decided in ties.ts.
import { entityOf, labelOf, mirrorOf, type Entity, type Relation } from '../../src/lib/entity';
import { faultAt } from '../problem';
import { column, raw, sql } from '../sql';
import { covers, type Caller } from './caller';
import { pairsOf } from './pairs';
import { erase, release } from './remover';
import { firstWith, insertPair, nameOf, rightsTo, storedRow, storedValue, updateRow } from './stored';
import { save } from './writer';

/** One relation of one stored record. */
export interface Side {
  entity: Entity;
  id: number;
  relation: Relation;
}

/** Adds a record to a list. */
export function tie(caller: Caller, { entity, id, relation: { key, field } }: Side, other: number) {
  const pairs = pairsOf(entity, key);
  const target = entityOf(field.to);
  if (pairs.place === 'through') {
    save(caller, entityOf(field.through!), {}, undefined, { isPart: true, fixed: { [pairs.own]: id, [pairs.other]: other } });
  } else if (pairs.place === 'between') {
    insertPair(caller.database, pairs, id, other);
  } else if (storedValue(caller.database, target, other, pairs.own) !== id) {
    repoint(caller, target, other, pairs.own, id);
  }
}

/** Takes a record out of a list. A part goes with its tie. */
export function untie(caller: Caller, { entity, id, relation: { key, field } }: Side, other: number) {
  const pairs = pairsOf(entity, key);
  const target = entityOf(field.to);
  const rows = sql`FROM ${raw(pairs.table)} WHERE ${column(pairs.own)} = ${id} AND ${column(pairs.other)} = ${other}`;
  if (pairs.place === 'through') {
    for (const pair of caller.database.column(sql`SELECT id ${rows}`)) erase(caller, entityOf(field.through!), pair);
  } else if (pairs.place === 'between') {
    caller.database.run(sql`DELETE ${rows}`);
    if (field.owned) release(caller, target, other);
  } else if (field.owned && !caller.server.rulesOf(target).outlivesOwner) {
    erase(caller, target, other);
  } else {
    repoint(caller, target, other, pairs.own, null);
  }
}

/** Numbers the ties of a list in the given order, if the list keeps one. */
export function keepOrder({ database }: Caller, { entity, id, relation }: Side, others: readonly number[]) {
  const { table, own, other, position } = pairsOf(entity, relation.key);
  if (!position) return;
  for (const [index, one] of others.entries()) {
    database.run(sql`UPDATE ${raw(table)} SET ${column(position)} = ${index} WHERE ${column(own)} = ${id} AND ${column(other)} = ${one}`);
  }
}

/** Brings the other side of a one-to-one up to date. A partner that another record has stays with it; a shared one names the first. */
export function mirror(
  { database }: Caller,
  { entity, id, relation }: Side,
  former: number | null,
  present: number | null,
  isPart: boolean,
) {
  const { key, field } = relation;
  const far = mirrorOf(relation);
  if (!far) return;
  const target = entityOf(field.to);
  if (former) updateRow(database, target, former, { [far]: firstWith(database, entity, key, former) });
  if (!present) return;
  const holder = storedValue(database, target, present, far) || id;
  // A part takes the place of the one before, which its owner lets go of next.
  if (holder !== id && !field.shared && !isPart) {
    const [partner, owner] = [nameOf(target, storedRow(database, target, present)!), nameOf(entity, storedRow(database, entity, holder)!)];
    throw faultAt(key, `${partner || labelOf(entity, key)} has another ${entity.label.toLowerCase()} already${owner && `: ${owner}`}.`);
  }
  updateRow(database, target, present, { [far]: holder });
}

/** Changes an id that stands in the other record. That is a save of that record, under its rights, rules and hooks. */
function repoint(caller: Caller, target: Entity, other: number, key: string, id: number | null) {
  if (!covers(rightsTo(caller, target, other) ?? [], [key])) caller.refuse('change', target);
  save(caller, target, {}, other, { fixed: { [key]: id } });
}
