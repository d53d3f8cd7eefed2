import type { Entity } from '../../src/lib/entity';
import { sql } from '../sql';
import type { Caller } from './caller';
import type { EntityRules } from './rules';

/** The table of what has come under a `cid`. Kept by person, so that nobody can use up or read the `cid`s of somebody else's device. */
export const receiptsTable = `CREATE TABLE IF NOT EXISTS receipts (
    user INTEGER, entity TEXT, cid TEXT, change INTEGER, record INTEGER, was_made INTEGER, PRIMARY KEY (user, entity, cid));
  CREATE INDEX IF NOT EXISTS receipts_made ON receipts (user, entity, record) WHERE was_made`;

/** What has been heard under a device's name for a record. */
export interface Receipt {
  /** The highest number among its changes. */
  change: number;
  record?: number;
  /** The device has made the record, and may not have learnt its id. */
  wasMade?: boolean;
}

export function receiptOf({ database, person }: Caller, entity: Entity, cid: string): Receipt {
  const row = database.get(sql`SELECT * FROM receipts WHERE user = ${person!.user} AND entity = ${entity.name} AND cid = ${cid}`);
  return { change: row?.change ?? 0, record: row?.record ?? undefined, wasMade: !!row?.was_made };
}

export function keepReceipt({ database, person }: Caller, entity: Entity, cid: string, { change, record, wasMade }: Receipt) {
  database.run(sql`INSERT OR REPLACE INTO receipts
    VALUES (${person!.user}, ${entity.name}, ${cid}, ${change}, ${record}, ${wasMade ? 1 : 0})`);
}

/** By its `cid` a device knows its own record in any answer, also when the one to its request was lost. */
export const receiptRules = (entity: Entity): EntityRules => ({
  answer(rows, { database, person }) {
    if (!person) return;
    const made = database.all(sql`SELECT record, cid FROM receipts
      WHERE user = ${person.user} AND entity = ${entity.name} AND was_made AND record IN ${rows.map(({ id }) => id)}`);
    const names = new Map(made.map(({ record, cid }) => [record, cid]));
    for (const row of rows) if (names.has(row.id)) row.cid = names.get(row.id);
  },
});
