import type { Database } from '../../database';
import { Problem } from '../../problem';
import type { RulesByEntity } from '../../records';
import { sql, tableOf, type Sql } from '../../sql';
import { idsOf } from '../conditions';

const properties = tableOf('Corvanta.Property');

/** Properties name their site of the outside housing system by its subdomain. Their residents come from there, and find their portal there. */
export const starrezRules: RulesByEntity = {
  'Corvanta.StarrezDatabase': {
    afterSave({ values: { subdomain }, before }, { database }) {
      if (before && subdomain)
        database.run(sql`UPDATE ${properties} SET starrez_domain = ${subdomain} WHERE starrez_domain = ${before.subdomain}`);
    },
    beforeDelete({ subdomain }, { database }) {
      const isUsed = sql`(sync_with_starrez = 1 OR show_starrez_section = 1)`;
      const [name] = database.column(sql`SELECT name FROM ${properties} WHERE starrez_domain = ${subdomain} AND ${isUsed}`);
      if (name) throw new Problem(409, `Properties rely on ${subdomain}, such as ${name}. Please change their StarRez settings first.`);
    },
  },
  'Corvanta.Property': {
    afterSave({ id, before }, { database }) {
      if (before?.sync_with_starrez) releaseFromStarrez(database, sql`property_id = ${id}`);
    },
  },
};

/** StarRez manages a resident as long as it does their property: after that nobody could activate, deactivate or invite them. */
export function releaseFromStarrez(database: Database, residents: Sql) {
  const isElsewhere = sql`property_id IN ${idsOf('Corvanta.Property', sql`sync_with_starrez IS NOT 1`)}`;
  database.run(sql`UPDATE ${tableOf('Corvanta.Student')} SET synced_with_starrez = NULL WHERE ${residents} AND ${isElsewhere}`);
}
