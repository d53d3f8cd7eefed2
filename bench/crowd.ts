/*
 * Fills a copy of the seeded data with many more records and starts a site on it. The SQL snippets
 * upTo and word are put into larger statements: the first supplies numbered rows, the second a
 * random name for each. siteWith runs the caller's fill before the site starts, and the caller has
 * to stop the site.
 */
import { join } from 'node:path';
import { Site } from '../e2e/fixtures';
import { Database } from '../server/database';

/**
 * A count of 3 gives the rows 1, 2 and 3. The first row has no condition, so a count of 0 still
 * gives one.
 */
export const upTo = (count: number) => `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`;
export const word = `upper(char(97 + abs(random()) % 26)) || lower(hex(randomblob(4)))`;

/** Copies of a seeded resident, each with a member of their own, until the property of the seeded staff has so many. */
export function addResidents(database: Database, count: number, property: number) {
  // These columns get values of their own; all others are copied from one seeded resident.
  const own = ['id', 'member_id', 'property_id'];
  const columns = database
    .column<string>(`SELECT name FROM pragma_table_info('plugin_corvanta_students')`)
    .filter(name => !own.includes(name));
  // Both inserts compute the member's id from this number, which ties each resident to their
  // member. If the last id is 50, the first new one is 1051.
  const [last] = database.column('SELECT max(id) FROM plugin_core_members');
  database.script(`
    ${upTo(count)} INSERT INTO plugin_core_members (id, firstname, lastname, email, phone, active, created, modified)
    SELECT ${last} + 1000 + n, ${word}, ${word}, 'resident' || n || '@example.org', '0400 000 000', 1, datetime(), datetime() FROM numbers;
    ${upTo(count)} INSERT INTO plugin_corvanta_students (member_id, property_id, ${columns})
    SELECT ${last} + 1000 + n, ${property}, ${columns} FROM numbers, (SELECT * FROM plugin_corvanta_students LIMIT 1)`);
}

export async function siteWith(fill: (database: Database) => void) {
  const folder = Site.copyOfData();
  const database = new Database(join(folder, 'site.db'));
  database.transaction(() => fill(database));
  // Gathers statistics on the filled tables, so that SQLite plans its queries for the new sizes
  // and not for the seeded ones.
  database.script('ANALYZE');
  database.close();
  return Site.start({ DATA: folder });
}
