import { entityOf, type Entity, type Field } from '../../src/lib/entity';
import { Problem } from '../problem';
import { column, joined, sql, tableOf } from '../sql';
import type { Caller } from './caller';
import { columnsOf } from './fields';
import { isOneLine } from './limits';
import { tiesOf } from './reader';

/** How many characters of long texts a reading may still bring. Nobody else is served meanwhile. */
export interface Room {
  left: number;
}

/** A record is read together with its parts, however many requests have brought them. Three drawings on photos must fit in. */
const longestRecord = 23_000_000;
/** One record must fit in twice, as its answers and as their markup. */
const mostAtOnce = 2 * longestRecord + 1_000_000;

export class NoRoom extends Problem {
  constructor() {
    super(413, 'This holds too much text to be read at once. Please ask for less.');
  }
}

/** The server's own work has no limit. */
export const usualRoom = ({ isRequest }: Caller): Room | undefined => (isRequest ? { left: mostAtOnce } : undefined);

export function take(room: Room, characters: number) {
  room.left -= characters;
  if (room.left < 0) throw new NoRoom();
}

export function refuseLongRecord(caller: Caller, entity: Entity, id: number) {
  const lists = entity.relations.filter(({ field }) => field.owned && field.kind === 'many' && longKeysOf(entityOf(field.to)).length);
  if (!caller.isRequest || !lists.length) return;
  const partsIn = (key: string) => tiesOf(caller, entity, key, [id]).map(([, part]) => part!);
  const lengths = lists.map(({ key, field }) => longTextsIn(caller, entityOf(field.to), partsIn(key)));
  if (lengths.reduce((sum, length) => sum + length, longTextsIn(caller, entity, [id])) > longestRecord)
    throw new Problem(413, 'These texts and drawings are too long to be kept in one record.');
}

/** The bytes of all texts without a limit that these records hold. SQLite knows them without reading the texts. */
export function longTextsIn({ database }: Caller, entity: Entity, ids: readonly number[]) {
  const bytes = longKeysOf(entity).map(key => sql`coalesce(octet_length(${column(key)}), 0)`);
  if (!bytes.length) return 0;
  return database.column(sql`SELECT total(${joined(bytes, ' + ')}) FROM ${tableOf(entity)} WHERE id IN ${ids}`)[0]!;
}

const longKeysOf = (entity: Entity) => columnsOf(entity).filter(key => isLong(entity.fields[key]!));
const isLong = (field: Field) => ['text', 'richText', 'json'].includes(field.kind) && !field.length && !isOneLine(field);
