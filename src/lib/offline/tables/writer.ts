import { Failure, type Value } from '../../../platform/database';
import { generateUuid, isUuid, timestampOf, uuids, type Id, type Row } from '../../entity';
import { columnsOf, type Table, type Unsent } from './layout';
import { afterSave, editsIn, mergedLinks } from './parts';
import { Reader } from './reader';

/** What is changed on the device. Each operation happens as a whole or not at all. */
export class Writer extends Reader {
  private readonly writes = new Map<string, string>();

  override read(name: string, path: string, search: string) {
    return super.read(name, this.renewed(path), this.renewed(search));
  }

  /** Takes only what was changed on a screen: all else may be newer here than there. Answers the record. */
  save(name: string, changes: string) {
    return this.database.transaction(() => {
      const [table, given]: [Table, Row] = [this.tableOf(name), JSON.parse(this.renewed(changes))];
      // A record that was offered to the server first keeps the name under which the server may have it already.
      const id = given.id || given.cid || generateUuid();
      // Who saves a record wants it to be there, also after a deletion that was not sent yet.
      this.change(table, id, valuesOf(table, given), null, given.created);
      return JSON.stringify(withListsAsGiven(table, JSON.parse(this.read(name, `/${id}`, '')), given));
    });
  }

  /** The row is only marked: the server has to hear of it. */
  remove(name: string, ids: readonly Id[]) {
    this.database.transaction(() => {
      for (const id of ids) this.change(this.tableOf(name), this.renewed(String(id)), {}, timestampOf());
    });
  }

  /** A screen may still hold the ids that its records had before they were sent. */
  renewed(text: string) {
    return text.replace(uuids, id => String(this.recall(id) ?? id));
  }

  /** What the device notes beside its records. */
  recall(name: string) {
    return this.database.value('SELECT value FROM device WHERE name = ?', name);
  }
  remember(name: string, value: Value) {
    this.database.value('INSERT OR REPLACE INTO device VALUES (?, ?)', name, value);
  }

  /** The stored row, also one that is marked as deleted. */
  protected find(table: Table, id: Id): Row | undefined {
    const pairs = columnsOf(table).map(({ name, isJson }) => `'${name}', ${isJson ? `json("${name}")` : `"${name}"`}`);
    const row = this.database.value(`SELECT json_object(${pairs}) FROM ${table.table} WHERE id = ?`, id);
    return row ? JSON.parse(row as string) : undefined;
  }

  /** Writes the columns that are given and leaves the others. SQLite takes them out of one text: quicker than one by one. */
  protected write(table: Table, row: Row) {
    const given = Object.keys(row);
    const key = `${table.name} ${given}`;
    if (!this.writes.has(key)) this.writes.set(key, writing(table, given));
    this.database.value(this.writes.get(key)!, JSON.stringify(row));
  }

  protected markUnsent(table: Table, id: Id, unsent: Unsent) {
    this.write(table, { id, ...marksOf(unsent) });
  }

  /** The number grows with each change, whatever the clock does, and also on a phone that was restored from an old copy. */
  protected numbered(fields: readonly string[]): Unsent {
    const number = Math.max(Number(this.recall('change') ?? 0) + 1, Date.now());
    this.remember('change', number);
    return Object.fromEntries(fields.map(field => [field, number]));
  }

  private change(table: Table, id: Id, values: Row, destroyed: string | null, created?: string | null) {
    const known = this.find(table, id);
    const { destroyed: _, ...unsent }: Unsent = known?.unsent ?? {};
    // Saving what is gone has to reach the server even when no field was changed.
    const fields = destroyed ? ['destroyed'] : [...Object.keys(values), ...(!known || known.destroyed ? ['id'] : [])];
    if (!fields.length) return;
    const cid = known?.cid ?? (isUuid(id) ? id : generateUuid());
    const [numbers, now] = [this.numbered(fields), timestampOf()];
    // Of a record that has never left the device the server need not hear that it is gone.
    const isNobodysBusiness = destroyed && isUuid(id) && !this.recall(`sent ${id}`);
    // All at once: each further write would store the photos in the row anew.
    this.write(table, {
      ...values,
      ...editedLists(table, id, values, known, numbers),
      ...marksOf(isNobodysBusiness ? {} : { ...unsent, ...numbers }),
      id,
      cid,
      created: created || known?.created || now,
      modified: now,
      destroyed,
    });
  }
}

function marksOf(unsent: Unsent) {
  const isDirty = Object.keys(unsent).length > 0;
  return { dirty: Number(isDirty), unsent: isDirty ? unsent : null };
}

function valuesOf({ columns, links, label }: Table, given: Row) {
  const values: Row = {};
  for (const { name, isComputed } of columns) if (name in given && !isComputed) values[name] = given[name];
  for (const { held, isOwned } of links) {
    if (!given[held]) continue;
    if (!isOwned) throw new Failure(422, `This ${label.toLowerCase()} points at something that has not been saved yet. Save that first.`);
    if (Array.isArray(given[held])) values[held] = given[held];
  }
  return values;
}

function editedLists(table: Table, id: Id, values: Row, known: Row | undefined, numbers: Unsent) {
  const lists: Row = {};
  for (const link of mergedLinks(table).filter(({ held }) => values[held])) {
    const list = known?.[link.held] ?? (isUuid(id) ? [] : null);
    Object.assign(lists, afterSave(link, list, editsIn(known, link), values[link.held], numbers[link.held]!));
  }
  return lists;
}

/** A list that the device has never loaded is not the screen's to lose. */
function withListsAsGiven({ links }: Table, saved: Row, given: Row) {
  for (const { key, held, isOwned } of links.filter(({ isMany }) => isMany)) {
    if (!isOwned) saved[key] = given[key] ?? saved[key];
    else if (!saved[held]) for (const unknown of [key, held]) delete saved[unknown];
  }
  return saved;
}

/** A row that says nothing new is not written: that of a drawing has megabytes, and comes with every list. */
function writing(table: Table, given: readonly string[]) {
  const columns = columnsOf(table).filter(({ name }) => given.includes(name));
  const names = columns.map(({ name }) => `"${name}"`);
  const values = columns.map(({ name, isJson }) => (isJson ? `nullif(?1 -> '${name}', 'null')` : `?1 ->> '${name}'`));
  return `INSERT INTO ${table.table} (${names}) VALUES (${values})
    ON CONFLICT (id) DO UPDATE SET ${names.map(name => `${name} = excluded.${name}`)}
    WHERE (${names}) IS NOT (${names.map(name => `excluded.${name}`)})`;
}
