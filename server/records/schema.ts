import { createHash } from 'node:crypto';
import { checkDefinitions, relationOf, type Entity, type Field, type Kind } from '../../src/lib/entity';
import type { Database } from '../database';
import type { Server } from '../server';
import { scopesOf } from './caller';
import { columnsOf, indexedKeysOf, storedEntities } from './fields';
import { pairsOf, type Pairs } from './pairs';
import { toColumn } from './values';

const columnTypes: { [K in Kind]?: string } = { number: 'NUMERIC', flag: 'INTEGER', one: 'INTEGER', json: 'TEXT' };
/** Texts compare whatever their case: people expect "de Silva" among the Ds, and to find an address however they type it. */
const textType = 'TEXT COLLATE NOCASE';

/** Makes the tables, columns and indexes that the definitions ask for and the database lacks. Nothing is ever dropped. */
export function migrate(server: Server) {
  const { database } = server;
  checkDefinitions();
  database.transaction(() => {
    for (const entity of storedEntities()) {
      refuseUnknownScopes(entity, server);
      refuseUnknownRelations(entity, server);
    }
    const lists = storedEntities().flatMap(entity => entity.relations.map(({ key }) => pairsOf(entity, key)));
    const ordered = lists.filter(({ position }) => position);
    const positionsIn = (table: string) => {
      const names = ordered.filter(list => list.table === table).map(({ position }) => position!);
      return [...new Set(names)].map((name): Column => [name, 'INTEGER']);
    };
    for (const entity of storedEntities()) makeTable(database, entity, positionsIn(entity.table));
    for (const pairs of lists) if (pairs.place === 'between') makePairs(database, pairs, positionsIn(pairs.table));
    for (const entity of storedEntities()) {
      const indexes = [...indexedKeysOf(entity).map(key => `"${key}"`), ...server.rulesOf(entity).all('indexes').flat()];
      for (const index of indexes) makeIndex(database, entity.table, index);
    }
  });
}

/** A column's name and type. A new table gets all at once: for each that is added later, SQLite reads the whole schema again. */
type Column = readonly [string, string];

function makeTable(database: Database, entity: Entity, positions: readonly Column[]) {
  const columns = columnsOf(entity).map((key): Column => [key, typeOf(entity.fields[key]!)]);
  const all = [...columns, ['created', 'TEXT'], ['modified', 'TEXT'], ...positions].map(([key, type]) => `"${key}" ${type}`);
  // An id is never given out twice: old links and copies on devices would name another record.
  database.script(`CREATE TABLE IF NOT EXISTS ${entity.table} (id INTEGER PRIMARY KEY AUTOINCREMENT, ${all})`);
  for (const [key] of addColumns(database, entity.table, columns)) {
    database.run(`UPDATE ${entity.table} SET "${key}" = ?`, [toColumn(entity.fields[key]!, entity.initial[key])]);
  }
  addColumns(database, entity.table, positions);
}

const typeOf = ({ kind, choices }: Field) => (typeof choices?.[0]?.value === 'number' ? 'NUMERIC' : (columnTypes[kind] ?? textType));

function makePairs(database: Database, { table, own, other }: Pairs, positions: readonly Column[]) {
  const all = [own, other, ...positions.map(([key]) => key)].map(key => `"${key}" INTEGER`);
  database.script(`CREATE TABLE IF NOT EXISTS ${table} (${all}, UNIQUE ("${own}", "${other}"))`);
  addColumns(database, table, positions);
  makeIndex(database, table, `"${other}", "${own}"`);
}

function addColumns(database: Database, table: string, columns: readonly Column[]) {
  const present = database.column<string>('SELECT name FROM pragma_table_info(?)', [table]);
  const missing = columns.filter(([key]) => !present.includes(key));
  for (const [key, type] of missing) database.script(`ALTER TABLE ${table} ADD COLUMN "${key}" ${type}`);
  return missing;
}

function makeIndex(database: Database, table: string, columns: string) {
  const name = `${table}_${createHash('sha1').update(columns).digest('hex').slice(0, 8)}`;
  database.script(`CREATE INDEX IF NOT EXISTS ${name} ON ${table} (${columns})`);
}

function refuseUnknownScopes(entity: Entity, server: Server) {
  if (!server.features.some(({ plugin }) => plugin?.name === entity.featureName)) return; // Without a side here, it is the administrators'.
  const known = [...new Set(server.features.flatMap(({ scopes, publicScopes }) => Object.keys({ ...scopes, ...publicScopes })))];
  for (const [name] of [...scopesOf(entity, 'read', server), ...scopesOf(entity, 'write', server)]) {
    if (!known.includes(name)) throw new Error(`${entity.name} asks for the unknown scope "${name}". Known: ${known.join(', ')}`);
  }
}

function refuseUnknownRelations(entity: Entity, server: Server) {
  const named = server.rulesOf(entity).all('goesWith').flat();
  const unknown = named.find(key => !relationOf(entity, key));
  if (unknown) throw new Error(`The rules of ${entity.name} say that it goes with "${unknown}", which is no relation of it`);
}
