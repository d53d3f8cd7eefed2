import { entityOf, textOf, timestampOf, type Entity, type EntityName, type Field } from '../../src/lib/entity';
import type { Database, Row } from '../database';
import { Problem } from '../problem';
import { column, sql, tableOf } from '../sql';
import { unionOf, type Caller } from './caller';
import { columnsOf, givenFields } from './fields';
import type { Pairs } from './pairs';
import type { Fields } from './rules';
import { asJson, toColumn } from './values';

export const missing = ({ label }: Entity) => new Problem(404, `This ${label.toLowerCase()} is not there. It may have been deleted.`);

export function idOf(given: unknown, entity: Entity) {
  if (typeof given === 'object' || !/^[1-9]\d{0,14}$/.test(String(given))) throw missing(entity);
  return Number(given);
}

/** The row as it is stored, without its secrets. */
export function storedRow(database: Database, kind: Entity | EntityName, id: number) {
  const entity = entityOf(kind);
  const keys = [...Object.keys(givenFields), ...columnsOf(entity).filter(key => !entity.fields[key]!.secret)];
  const columns = keys.map(key => asJson(entity.fields[key], column(key)));
  const [values] = database.tuples(columns, sql`FROM ${tableOf(entity)} WHERE id = ${id}`);
  return values && (Object.fromEntries(keys.map((key, index) => [key, values[index]])) as Row);
}

/** One column of a stored row; nothing when the row is not there. The others may hold megabytes. */
export const storedValue = (database: Database, entity: Entity | EntityName, id: number, key: string) =>
  database.column(sql`SELECT ${column(key)} FROM ${tableOf(entity)} WHERE id = ${id}`)[0];

/** The fields of this row that the caller may change; nothing when it is not theirs at all. */
export function rightsTo(caller: Caller, entity: Entity | EntityName, id: number): Fields | undefined {
  if (caller.mayDoAnything) return 'all';
  const held = caller
    .grants(entity, 'write')
    .filter(({ where }) => caller.database.get(sql`SELECT 1 FROM ${tableOf(entity)} WHERE id = ${id} AND ${where}`));
  return held.length ? unionOf(held.map(({ fields }) => fields)) : undefined;
}

/** Stores a new row, past rights, rules and hooks. What is not given takes its initial value. */
export function insertRow(database: Database, kind: Entity | EntityName, values: Row) {
  const entity = entityOf(kind);
  const [keys, now] = [columnsOf(entity), values.modified ?? values.created ?? timestampOf()];
  const stored = keys.map(key => bound(entity.fields[key]!, values[key] === undefined ? entity.initial[key] : values[key]));
  if (!inserts.has(entity)) {
    const all = [...keys, 'id', 'created', 'modified'];
    inserts.set(
      entity,
      `INSERT INTO ${entity.table} (${all.map(key => `"${key}"`)}) VALUES (${all.map(key => placeOf(entity.fields[key]))})`,
    );
  }
  return database.run(inserts.get(entity)!, [...stored, values.id ?? null, values.created ?? now, now]);
}
const inserts = new WeakMap<Entity, string>();

/** Changes a stored row, past rights, rules and hooks. */
export function updateRow(database: Database, kind: Entity | EntityName, id: number, values: Row = {}) {
  const entity = entityOf(kind);
  const keys = columnsOf(entity).filter(key => values[key] !== undefined);
  const stored = keys.map(key => bound(entity.fields[key]!, values[key]));
  database.run(`UPDATE ${entity.table} SET ${[...keys, 'modified'].map(key => `"${key}" = ${placeOf(entity.fields[key])}`)} WHERE id = ?`, [
    ...stored,
    timestampOf(),
    id,
  ]);
}

/** JSON crosses over as bytes, which is many times as quick as a text: a drawing has megabytes. */
const placeOf = (field?: Field) => (field?.kind === 'json' ? 'CAST(? AS TEXT)' : '?');
function bound(field: Field, value: unknown) {
  const stored = toColumn(field, value);
  return field.kind === 'json' && typeof stored === 'string' ? Buffer.from(stored) : stored;
}

/** The first record whose relation holds this id, if there is one. */
export const firstWith = (database: Database, entity: Entity, key: string, id: number) =>
  database.column<number | null>(sql`SELECT min(id) FROM ${tableOf(entity)} WHERE ${column(key)} = ${id}`)[0] ?? null;

export function insertPair(database: Database, { table, own, other }: Pairs, ownId: number, otherId: number) {
  database.run(`INSERT INTO ${table} ("${own}", "${other}") VALUES (?, ?)`, [ownId, otherId]);
}

/** What people call a stored record; nothing where it has no name of its own. */
export const nameOf = ({ fields, display = 'name' }: Entity, row: Row) => textOf(fields[display], row[display]);

/** By what people find a stored record. A tile has no name, but a page, after which its content area is called. */
export function whereToLook(database: Database, entity: Entity, id: number) {
  const row = storedRow(database, entity, id)!;
  if (!entity.tile) return nameOf(entity, row);
  const area = sql`SELECT content_area_id FROM ${tableOf('Core.PageTile')} WHERE id = ${row.page_tile_id}`;
  return database.column<string>(sql`SELECT name FROM ${tableOf('Core.ContentArea')} WHERE id = (${area})`)[0];
}

/** A stored row for the rules that screens apply to a record. */
export const asRecord = (row: Row) => ({ get: (key: string) => row[key] });
