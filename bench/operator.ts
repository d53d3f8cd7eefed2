import type { Database } from '../server/database';
import { pairsOf } from '../server/records/pairs';
import '../src/entities';
import { entityOf, type EntityName } from '../src/lib/entity';
import { word } from './crowd';

const people: EntityName[] = ['Core.Member', 'Corvanta.Student', 'Corvanta.Guardian'];
const places: EntityName[] = [
  'Corvanta.Property',
  'Corvanta.Event',
  'Corvanta.EventSharePostImage',
  'Corvanta.StudentEvent',
  'Corvanta.Post',
];

/** Makes an operator of the seeded firm: 7,700 residents, 2,900 events with 54,000 bookings, 60 properties and 2,100 posts. */
export function growFirm(database: Database) {
  for (const copy of [1, 2]) copySeeded(database, [...people, ...places], copy);
  for (const copy of [3, 4]) copySeeded(database, places, copy);
  for (const copy of [5, 6, 7, 8, 9]) copySeeded(database, ['Corvanta.Post'], copy);
  // Side by side in a list, people who have all in common would travel as one.
  database.script(`UPDATE plugin_core_members SET lastname = ${word} WHERE id > ${apart}`);
}

/** More than any id that the seed gives. */
const apart = 100_000;

/** Copies the seeded records of these kinds. Where two belong together, so do their copies; what is not copied has the copies as well. */
function copySeeded(database: Database, names: readonly EntityName[], copy: number) {
  const isCopied = (name: EntityName) => names.includes(name);
  for (const { name, table, relations } of names.map(entityOf)) {
    const leading = relations.filter(({ field }) => field.kind === 'one' && isCopied(field.to));
    copyRows(database, table, copy, ['id'], ['id', ...leading.map(({ key }) => key)]);
    for (const { key, field } of relations) {
      const { place, table: pairs, own, other } = pairsOf(name, key);
      const moved = isCopied(field.to) ? [own, other] : [own];
      if (place === 'between') copyRows(database, pairs, copy, moved, moved);
    }
  }
}

/** `ids` tell what was seeded; all that is `moved` names the copies. */
function copyRows(database: Database, table: string, copy: number, ids: readonly string[], moved: readonly string[]) {
  const columns = database.column<string>('SELECT name FROM pragma_table_info(?)', [table]);
  const values = columns.map(column => `"${column}"${moved.includes(column) ? ` + ${copy * apart}` : ''}`);
  const areSeeded = ids.map(id => `"${id}" < ${apart}`).join(' AND ');
  // Two entities may share a table of pairs.
  database.script(`
    INSERT OR IGNORE INTO ${table} (${columns.map(column => `"${column}"`)})
    SELECT ${values} FROM ${table} WHERE ${areSeeded}`);
}
