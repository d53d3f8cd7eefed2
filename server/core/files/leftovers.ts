import { entityOf } from '../../../src/lib/entity';
import { erase, pairsOf, relationsTo, type Caller } from '../../records';
import type { Server } from '../../server';
import { column, joined, raw, sql } from '../../sql';

export type Upload = 'Core.Image' | 'Core.File';

/** The uploads that came as part of another record. Those of an administrator belong to the library, and stay. */
export const attachmentsTable = 'CREATE TABLE IF NOT EXISTS attachments (kind TEXT, id INTEGER, PRIMARY KEY (kind, id))';

export function noteAttachment(caller: Caller, name: Upload, id: number) {
  const canStandAlone = caller.grants(name, 'write').length > 0;
  if (!canStandAlone) caller.database.run(sql`INSERT INTO attachments VALUES (${name}, ${id})`);
}

/** Deletes some of the attachments that were replaced or whose record is gone, with their content. The others are left for the next minutes. */
export function removeLeftovers({ database, system }: Server) {
  for (const name of ['Core.Image', 'Core.File'] as const) {
    const left = database.column(sql`SELECT id FROM attachments WHERE kind = ${name} AND id NOT IN (${idsInUse(name)}) LIMIT 200`);
    for (const id of left) erase(system, name, id);
    database.run(sql`DELETE FROM attachments WHERE kind = ${name} AND id IN ${left}`);
  }
}

function idsInUse(name: Upload) {
  const ways = relationsTo(entityOf(name));
  const selects = ways.map(({ owner, key }) => {
    const { table, own, other } = pairsOf(owner, key);
    return sql`SELECT ${column(other)} FROM ${raw(table)} WHERE ${column(own)} IS NOT NULL AND ${column(other)} IS NOT NULL`;
  });
  return joined(selects, ' UNION ');
}
