import { relationOf, timestampOf, type Entity } from '../../src/lib/entity';
import { stampAt, type Caller, type EntityRules } from '../records';
import { always, sql, tableOf } from '../sql';

/** The table of deleted records' ids, which devices have to hear of. */
export const deletionsTable = `CREATE TABLE IF NOT EXISTS deletions (
  entity TEXT, id INTEGER, user_id INTEGER, destroyed TEXT, PRIMARY KEY (entity, id))`;

export const deletionRules = (entity: Entity): EntityRules => ({
  afterDelete({ id, user_id }, { database }) {
    database.run(sql`INSERT OR REPLACE INTO deletions VALUES (${entity.name}, ${id}, ${user_id}, ${timestampOf()})`);
  },
  afterSave({ id, before }, { database }) {
    if (!before) database.run(sql`DELETE FROM deletions WHERE entity = ${entity.name} AND id = ${id}`);
  },
});

/** What was deleted, or has changed so that the caller may no longer see it. Nothing is told of it but its id. */
export function goneSince(caller: Caller, entity: Entity, milliseconds: string) {
  const [since, isTheirs] = [stampAt(milliseconds), concerning(caller, entity)];
  return caller.database.all(sql`
    SELECT id, destroyed FROM deletions WHERE entity = ${entity.name} AND destroyed >= ${since} AND ${isTheirs}
    UNION ALL SELECT id, modified FROM ${tableOf(entity)}
    WHERE modified >= ${since} AND ${isTheirs} AND NOT coalesce(${caller.reads(entity)}, FALSE)`);
}

export const wasDeleted = (caller: Caller, entity: Entity, id: unknown) =>
  Number.isSafeInteger(Number(id)) &&
  !!caller.database.get(
    sql`SELECT 1 FROM deletions WHERE entity = ${entity.name} AND id = ${Number(id)} AND ${concerning(caller, entity)}`,
  );

/** What belongs to a person is nobody else's business, not even that it was there. */
const concerning = ({ mayDoAnything, person }: Caller, entity: Entity) =>
  mayDoAnything || !relationOf(entity, 'user_id') ? always : sql`user_id = ${person?.user}`;
