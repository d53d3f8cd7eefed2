import { respond } from '../../data';
import { getLogger } from '../../log';
import type { Tables } from '../remote';

/** For a developer who is looking into a report: runs a dump, one statement after the other. One that fails is passed over. */
export async function importDatabase(dumpUrl: string, tables: Tables) {
  const log = getLogger('VESKA.Database');
  log.info('Loading database...');
  const isOurServer = /^\/[^/\\]/.test(dumpUrl);
  const statements = statementsOf(await (await respond('GET', dumpUrl, undefined, { anonymous: !isOurServer })).text());
  log.info(`Total queries: ${statements.length}`);
  for (const [position, statement] of statements.entries()) {
    // By its number: the statement itself holds somebody's records.
    await tables.runSql(statement).catch(problem => log.warn(`Query error in ${position + 1} of ${statements.length}`, problem));
  }
  log.info('Done importing!');
}

/** A ";" inside a text ends nothing. Each statement is a transaction of its own, and reaches no other file. */
function statementsOf(dump: string) {
  const statements = dump.match(/(?:'[^']*'|"[^"]*"|--.*|[^;'"])+/g) ?? [];
  return statements
    .map(statement => statement.replace(/^(\s*--.*)*\s*/, '').trimEnd())
    .filter(statement => /^(INSERT|REPLACE|UPDATE|DELETE|CREATE|ALTER|DROP)\b/i.test(statement));
}
