import { isParent, type Entity, type EntityName } from '../../src/lib/entity';
import type { Database } from '../database';
import { faultAt, Problem } from '../problem';
import { sql, tableOf } from '../sql';
import type { Change } from './rules';

/** For records that point at their parent by `parent_id`: the ids of this one and of all above it. */
export const lineageOf = (database: Database, entity: EntityName | Entity, id: number): number[] =>
  database.column(sql`
    WITH RECURSIVE lineage(id) AS (SELECT ${id} UNION SELECT parent_id FROM ${tableOf(entity)} JOIN lineage USING (id) WHERE parent_id IS NOT NULL)
    SELECT id FROM lineage`);

/** Trees are read and deleted by recursion, which must not use up the stack in the middle of a statement. */
const deepest = 40;

/** A record that stood inside itself would be cut off from the tree, with all that is in it. */
export function refuseLoop(database: Database, entity: Entity, { values: { parent_id }, before }: Change) {
  if (!parent_id || parent_id === before?.parent_id || !isParent(entity, 'parent_id')) return;
  const lineage = lineageOf(database, entity, parent_id);
  const name = entity.label.toLowerCase();
  if (lineage.length > deepest) throw new Problem(422, `This ${name} cannot be put so deep.`);
  if (!lineage.includes(before?.id)) return;
  throw faultAt('parent_id', `This ${name} cannot be put inside itself.`);
}
