/*
 * Settles who may hold a value of which the table allows one owner. A changed record is checked
 * against the rows that already hold its claims, and a clash ends in a 422 on the claim's field; a
 * duty is instead taken from its other owners at once. Both exported functions find owners by the
 * same query and refuse in the same way.
 */
import { claimsOf, dutiesOf, isSame, textOf, type Claim, type Entity } from '../../src/lib/entity';
import { Problem } from '../problem';
import { allOf, column, sql, tableOf } from '../sql';
import type { Caller } from './caller';
import type { Change } from './rules';
import { updateRow } from './stored';

/** Refuses what another record has and only one may have, and names that record. What one must always have changes hands. */
export function refuseClaimed(caller: Caller, entity: Entity, { values, before }: Change) {
  const after = { ...before, ...values };
  // Values sent again unchanged are left out; a new record has no `before` to compare with.
  const changed = Object.keys(values).filter(key => !isSame(values[key], before?.[key]));
  const othersWith = (claim: Claim) => ownersOf(caller, entity, claim).filter(id => id !== before?.id);
  for (const claim of claimsOf(entity, after, changed)) {
    const [owner] = othersWith(claim);
    if (owner) refuse(caller, entity, claim, owner);
  }
  for (const duty of dutiesOf(entity)) {
    // Giving a duty up is refused only where this record is its sole owner.
    if (!after[duty.key]) refuseLoss(caller, entity, [before?.id], [duty]);
    else for (const other of othersWith(duty)) updateRow(caller.database, entity, other, { [duty.key]: 0 });
  }
}

/** Refuses to leave nobody with what one record must always have, as it would be without these. */
export function refuseLoss(caller: Caller, entity: Entity, ids: readonly number[], duties = dutiesOf(entity)) {
  for (const duty of duties) {
    const owners = ownersOf(caller, entity, duty);
    // `every` holds for an empty list, so the first owner is checked too. With owners 4 and 7,
    // losing 4 passes, losing both is refused and names 4.
    if (owners[0] && owners.every(id => ids.includes(id))) refuse(caller, entity, duty, owners[0]);
  }
}

function ownersOf({ database }: Caller, entity: Entity, { where }: Claim) {
  // NOCASE makes "Anna" and "ANNA" one claim.
  const conditions = Object.entries(where).map(([name, value]) => sql`${column(name)} = ${value} COLLATE NOCASE`);
  return database.column<number>(sql`SELECT id FROM ${tableOf(entity)} WHERE ${allOf(conditions)}`);
}

function refuse({ server }: Caller, entity: Entity, { key, refusal }: Claim, owner: number): never {
  const { display = 'id' } = entity;
  const message = refusal(textOf(entity.fields[display], server.records(entity.name).get(owner)[display]));
  throw new Problem(422, message, { errors: { [key]: message } });
}
