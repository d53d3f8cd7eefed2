import { countOf, entityOf, type EntityName } from '../../../src/lib/entity';
import type { Database } from '../../database';
import { Problem } from '../../problem';
import type { EntityRules } from '../../records';
import { sql, tableOf, type Sql } from '../../sql';

/** Rules for the submissions in some content areas, each of which is about one record: nobody makes one about a record that is closed to them. */
export const submissionsAbout = (name: EntityName, areas: () => Sql): EntityRules => ({
  afterSave({ id }, caller) {
    if (caller.mayDoAnything) return;
    const closed = sql`SELECT id FROM ${tableOf(name)} WHERE NOT coalesce(${caller.reads(name)}, FALSE)`;
    const isAboutOne = sql`
      SELECT 1 FROM ${tableOf('Core.Submission')} WHERE id = ${id} AND content_area_id IN (${areas()}) AND entity_id IN (${closed})`;
    if (caller.database.get(isAboutOne)) caller.refuse('use', name);
  },
});

/** Submissions are read and exported through their form or document. It stays while one of its content areas has any. */
export function refuseWhileAnswered(database: Database, name: string, areas: Sql) {
  const [count = 0] = database.column<number>(sql`SELECT count(*) FROM ${tableOf('Core.Submission')} WHERE content_area_id IN (${areas})`);
  if (count) throw new Problem(409, `${name} cannot be deleted while it has ${countOf(count, entityOf('Core.Submission'))}.`);
}
