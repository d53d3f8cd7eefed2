import type { Database } from '../../../platform/database';
import { columnsOf, type Table } from './layout';

/** The table that lists every table of records ever made here, also by an earlier app. */
export const registry = 'plugin_core_app_mappings';

/** Makes the tables, columns and indexes that are missing. Nothing is ever dropped. */
export function makeTables(database: Database, tables: readonly Table[]) {
  database.transaction(() => {
    database.rows('CREATE TABLE IF NOT EXISTS device (name TEXT PRIMARY KEY, value) WITHOUT ROWID');
    database.rows(`CREATE TABLE IF NOT EXISTS ${registry} (table_name TEXT UNIQUE, model_name TEXT, sequence INTEGER, version TEXT)`);
    for (const table of tables) {
      const layout = JSON.stringify(table);
      if (database.value('SELECT value FROM device WHERE name = ?', `layout ${table.name}`) === layout) continue;
      makeTable(database, table);
      database.value('INSERT OR REPLACE INTO device VALUES (?, ?)', `layout ${table.name}`, layout);
    }
  });
}

function makeTable(database: Database, layout: Table) {
  const { name, table, modelName, sequence, version, links, display, uniqueConstraints = [], afterCreateTable = [] } = layout;
  const columns = columnsOf(layout);
  if (!database.value('SELECT 1 FROM sqlite_master WHERE name = ?', table)) {
    const constraints = uniqueConstraints.map(set => `CONSTRAINT un_${set.replaceAll(' ', '_').replaceAll(',', '')} UNIQUE (${set})`);
    database.rows(`CREATE TABLE ${table} (${[...columns.map(column => `"${column.name}" ${column.type}`), ...constraints].join(', ')})`);
    for (const statement of afterCreateTable) database.rows(statement);
  }
  database.value(`INSERT OR REPLACE INTO ${registry} VALUES (?, ?, ?, ?)`, table, modelName, sequence ?? null, String(version));

  const present = database.rows('SELECT name FROM pragma_table_info(?)', table).map(row => row.name);
  for (const column of columns.filter(wanted => !present.includes(wanted.name))) {
    database.rows(`ALTER TABLE ${table} ADD COLUMN "${column.name}" ${column.type}`);
    database.value('DELETE FROM device WHERE name = ?', `last_sync ${name}`); // The rows lack its values: they are all fetched again.
  }

  if (sequence === undefined) return; // A plain copy of answers stays small.
  database.rows(`CREATE INDEX IF NOT EXISTS ${table}_dirty ON ${table} (dirty) WHERE dirty = 1`);
  database.rows(`CREATE INDEX IF NOT EXISTS ${table}_destroyed ON ${table} (destroyed) WHERE destroyed IS NOT NULL`);
  // What belongs to a record is counted, and found in its usual order, without a look at the rows.
  const order = columns.some(column => column.name === display) ? `"${display}", id` : 'id';
  for (const { key } of links.filter(link => !link.isMany)) {
    database.rows(`CREATE INDEX IF NOT EXISTS ${table}_${key} ON ${table} ("${key}", destroyed, ${order}) WHERE "${key}" IS NOT NULL`);
  }
}
