import type { Entity, Field } from '../../src/lib/entity';
import { Problem } from '../problem';
import { column, joined, sql, tableOf } from '../sql';
import type { Caller } from './caller';
import { columnsOf } from './fields';
import { isOneLine } from './limits';

/** How many characters of long texts a reading may still bring. */
export interface Room {
  left: number;
}

export class NoRoom extends Error {}

export function take(room: Room, characters: number) {
  room.left -= characters;
  if (room.left < 0) throw new NoRoom();
}

/** A record is read together with its parts, however many requests have brought them. */
const longestParts = 30_000_000;

export function refuseLongParts(caller: Caller, entity: Entity, ids: readonly number[]) {
  if (caller.isRequest && longTextsIn(caller, entity, ids) > longestParts)
    throw new Problem(413, 'These texts and drawings are too long to be kept in one record.');
}

/** The bytes of all texts without a limit that these records hold. SQLite knows them without reading the texts. */
export function longTextsIn({ database }: Caller, entity: Entity, ids: readonly number[]) {
  const long = columnsOf(entity).filter(key => isLong(entity.fields[key]!));
  if (!long.length) return 0;
  const bytes = long.map(key => sql`coalesce(octet_length(${column(key)}), 0)`);
  return database.column(sql`SELECT total(${joined(bytes, ' + ')}) FROM ${tableOf(entity)} WHERE id IN ${ids}`)[0]!;
}

const isLong = (field: Field) => ['text', 'richText', 'json'].includes(field.kind) && !field.length && !isOneLine(field);
