/*
 * Keeps a record of the properties a guardian belongs to, apart from the residents they are linked
 * to. Before a guardian's residents change, or a resident lets go of them, the properties of the
 * present residents are written down, replacing the earlier ones. Deletion is refused while a
 * resident whom the caller may not read still points at the guardian.
 */
import { Problem } from '../../problem';
import { insertPair, keepReserved, pairsOf, pointsAt, type Caller, type EntityRules } from '../../records';
import { column, raw, sql, tableOf } from '../../sql';

/** A guardian without residents belongs to the properties where they were written down, or last had one. */
export const guardianRules: EntityRules = {
  beforeSave(change, caller) {
    const { values, before } = change;
    const { staff, corporateManager, properties } = caller.person ?? {};
    keepReserved(['propertys'], change, caller);
    if (!before && staff && !corporateManager && !caller.mayDoAnything) values.propertys = properties;
    // The old links are still stored at this point; after the save they could no longer be read.
    if (before && values.students) noteProperties(caller, before.id);
  },
  beforeDelete({ id, guardian_name }, caller) {
    // A condition that yields NULL counts as not readable. Without the coalesce, NOT NULL would
    // stay NULL and that resident would be overlooked.
    const isOthers = sql`${pointsAt('Corvanta.Student', 'guardians', [id])} AND NOT coalesce(${caller.reads('Corvanta.Student')}, FALSE)`;
    if (!caller.database.get(sql`SELECT 1 FROM ${tableOf('Corvanta.Student')} WHERE ${isOthers}`)) return;
    throw new Problem(409, `${guardian_name} also stands for residents of other properties, and cannot be deleted here.`);
  },
};

/** Notes where the guardians of a resident belong, before the resident lets go of them. */
export function keepGuardiansOf(caller: Caller, resident: number) {
  const theirs = sql`SELECT id FROM ${tableOf('Corvanta.Guardian')} WHERE ${pointsAt('Corvanta.Guardian', 'students', [resident])}`;
  for (const guardian of caller.database.column(theirs)) noteProperties(caller, guardian);
}

function noteProperties({ database }: Caller, guardian: number) {
  const properties = database.column(sql`
    SELECT DISTINCT property_id FROM ${tableOf('Corvanta.Student')}
    WHERE property_id IS NOT NULL AND ${pointsAt('Corvanta.Student', 'guardians', [guardian])}`);
  // With no residents left, the properties noted last stay.
  if (!properties.length) return;
  const pairs = pairsOf('Corvanta.Guardian', 'propertys');
  database.run(sql`DELETE FROM ${raw(pairs.table)} WHERE ${column(pairs.own)} = ${guardian}`);
  for (const property of properties) insertPair(database, pairs, guardian, property);
}
