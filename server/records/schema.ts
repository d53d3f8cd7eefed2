import { createHash } from 'node:crypto';
import { checkDefinitions, relationOf, type Entity, type Field, type Kind } from '../../src/lib/entity';
import type { Database } from '../database';
import type { Server } from '../server';
import { scopesOf } from './caller';
import { columnsOf, indexedKeysOf, storedEntities } from './fields';
import { pairsOf } from './pairs';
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
    for (const entity of storedEntities()) makeTable(database, entity);
    for (const entity of storedEntities()) makePairs(database, entity);
    for (const entity of storedEntities()) {
      const indexes = [...indexedKeysOf(entity).map(key => `"${key}"`), ...server.rulesOf(entity).all('indexes').flat()];
      for (const index of indexes) makeIndex(database, entity.table, index);
    }
  });
}

function makeTable(database: Database, entity: Entity) {
  const columns = columnsOf(entity).map(key => [key, typeOf(entity.fields[key]!)] as const);
  const all = [...columns, ['created', 'TEXT'], ['modified', 'TEXT']].map(([key, type]) => `"${key}" ${type}`);
  // An id is never given out twice: old links and copies on devices would name another record.
  database.script(`CREATE TABLE IF NOT EXISTS ${entity.table} (id INTEGER PRIMARY KEY AUTOINCREMENT, ${all})`);
  for (const [key] of addColumns(database, entity.table, columns)) {
    database.run(`UPDATE ${entity.table} SET "${key}" = ?`, [toColumn(entity.fields[key]!, entity.initial[key])]);
  }
}

const typeOf = ({ kind, choices }: Field) => (typeof choices?.[0]?.value === 'number' ? 'NUMERIC' : (columnTypes[kind] ?? textType));

function makePairs(database: Database, entity: Entity) {
  for (const { key } of entity.relations) {
    const { place, table, own, other, position } = pairsOf(entity, key);
    if (place === 'between') {
      database.script(`CREATE TABLE IF NOT EXISTS ${table} ("${own}" INTEGER, "${other}" INTEGER, UNIQUE ("${own}", "${other}"))`);
      makeIndex(database, table, `"${other}", "${own}"`);
    }
    if (position) addColumns(database, table, [[position, 'INTEGER']]);
  }
}

function addColumns(database: Database, table: string, columns: readonly (readonly [string, string])[]) {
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
