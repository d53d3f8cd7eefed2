import { castId, timestampOf, type Id, type Row } from '../../entity';
import type { Table, Unsent } from './layout';
import { afterAnswer, mergedLinks } from './parts';
import { Writer } from './writer';

/** A row that the server has not seen in its present form. */
export interface UnsentRow {
  table: Table;
  id: Id;
  cid: string;
  unsent: Unsent;
}

/**
 * The one place that decides what wins: what the server has not seen yet stands, all else is as the server says.
 * A record with unsent changes also stays when it was deleted elsewhere.
 */
function accepted({ cid: _cid, dirty: _dirty, unsent: _unsent, ...row }: Row, unsent?: Unsent): Row {
  if (!unsent) return Object.assign(row, { destroyed: row.destroyed || null });
  return Object.fromEntries(Object.entries(row).filter(([field]) => field === 'id' || !(field in unsent || field === 'destroyed')));
}

const week = 7 * 24 * 3_600_000;

/** What the server says, on its way into the tables. None of it ever counts as a change made here. */
export class Answers extends Writer {
  /** Until when this table knows what happened on the server, by the server's clock. */
  lastSync(name: string) {
    return Number(this.recall(`last_sync ${name}`)) || undefined;
  }

  /**
   * Takes over all that has changed there, and answers how many records that were. Without its time the next answer could leave a gap.
   * `rights` is the server's mark for what the person may see: under other rights also records that have not changed come and go.
   */
  pulled(name: string, answer: string, time: number, rights = '') {
    const [table, rows]: [Table, Row[]] = [this.tableOf(name), JSON.parse(answer) ?? []];
    this.database.transaction(() => {
      const isWhole = !this.lastSync(name);
      const leavesNoGap = isWhole || rights === this.recall(`rights ${name}`);
      if (isWhole)
        this.keepOnly(
          table,
          rows.map(({ id }) => castId(id)),
        );
      this.take(table, rows);
      this.remember(`last_sync ${name}`, (leavesNoGap && time) || null);
      this.remember(`rights ${name}`, rights);
      this.cleanOldSoftDestroyed(table);
    });
    return rows.length;
  }

  /** The answer to any other request. A late one may be older than what a sync has brought since it was asked for. */
  mirror(name: string, text: string, isLate: boolean) {
    const answer = JSON.parse(text);
    const rows = [answer?.items ?? answer].flat(); // Of a page, a whole list or a single record.
    this.database.transaction(() => this.take(this.tableOf(name), rows, isLate));
  }

  protected take(table: Table, given: readonly Row[], isLate = false) {
    const rows = given.filter(row => castId(row?.id) && (!isLate || this.isNews(table, row)));
    const ours = new Map(this.unsentRows(table).map(row => [row.id, row]));
    for (const row of rows) {
      row.id = castId(row.id);
      const own = ours.get(row.cid) ?? ours.get(row.id);
      if (own && own.id === row.cid) this.rename(table, own.id, row.id); // Made here, but its own answer never came.
      if (!row.destroyed) this.replace(table, Object.assign(accepted(row, own?.unsent), this.mergedLists(table, row)));
      else if (!own) this.markGone(table, row.id);
    }
    for (const { held, to } of table.links) {
      const related = to ? rows.flatMap(row => row[held] ?? []) : [];
      if (related.length) this.take(this.tableOf(to!), related, isLate);
    }
  }

  /** The rows with unsent changes, in the order in which they were changed. */
  protected unsentRows(table: Table): UnsentRow[] {
    if (table.sequence === undefined) return [];
    const rows = `SELECT json_group_array(json_object('id', id, 'cid', cid, 'unsent', json(unsent))) FROM ${table.table} WHERE dirty = 1`;
    const first = ({ unsent }: UnsentRow) => Math.min(...Object.values(unsent));
    const found: UnsentRow[] = JSON.parse(this.database.value(rows) as string);
    return found.map(row => ({ ...row, table })).sort((one, other) => first(one) - first(other));
  }

  /** The row stays for a while, since it may be open on a screen, and saved there. */
  protected markGone({ table }: Table, id: Id) {
    this.database.value(`UPDATE ${table} SET destroyed = ? WHERE id = ? AND destroyed IS NULL`, timestampOf(), id);
  }

  /** The server has given a new record its id. Only unsent rows can point at it, in a reference or anywhere in a text. */
  protected rename(renamed: Table, before: Id, id: Id) {
    this.remember(String(before), id);
    this.database.value('DELETE FROM device WHERE name = ?', `sent ${before}`);
    this.database.value(`UPDATE OR REPLACE ${renamed.table} SET id = ? WHERE id = ?`, id, before);
    for (const { table, columns } of this.tables.filter(({ sequence }) => sequence !== undefined)) {
      const values = columns.map(({ name }) => `"${name}" = iif(instr("${name}", ?1), replace("${name}", ?1, ?2), "${name}")`);
      const pointsAtIt = columns.map(({ name }) => `instr("${name}", ?1)`).join(' OR ');
      this.database.value(`UPDATE ${table} SET ${values} WHERE dirty = 1 AND (${pointsAtIt})`, before, String(id));
    }
  }

  /** Parts that did not come are not loaded, which is not the same as none. */
  private mergedLists(table: Table, row: Row) {
    const lists: Row = {};
    for (const link of mergedLinks(table).filter(({ held }) => held in row)) {
      const stored = this.find(table, row.id);
      const answered = row[link.held];
      Object.assign(lists, Array.isArray(answered) ? afterAnswer(link, answered, stored) : { [link.held]: stored?.[link.held] ?? null });
    }
    return lists;
  }

  /** Writes a row of the server's. It displaces a row that breaks a unique constraint with it, unless that one is unsent. */
  private replace(table: Table, row: Row) {
    for (const set of table.uniqueConstraints ?? []) {
      const values = set.split(',').map(name => `?1 ->> '${name.trim()}'`);
      this.database.value(
        `DELETE FROM ${table.table} WHERE dirty = 0 AND id != ?2 AND (${set}) = (${values})`,
        JSON.stringify(row),
        row.id,
      );
    }
    this.write(table, row);
  }

  private isNews({ table, sequence }: Table, { id, modified }: Row) {
    if (sequence === undefined) return true; // No sync writes there.
    return !this.database.value(`SELECT 1 FROM ${table} WHERE id = ? AND (modified >= ? OR destroyed IS NOT NULL)`, id, modified ?? '');
  }

  private keepOnly({ table }: Table, ids: readonly Id[]) {
    const others = 'dirty = 0 AND destroyed IS NULL AND id NOT IN (SELECT value FROM json_each(?))';
    this.database.value(`UPDATE ${table} SET destroyed = ? WHERE ${others}`, timestampOf(), JSON.stringify(ids));
  }

  private cleanOldSoftDestroyed({ table }: Table) {
    this.database.value(`DELETE FROM ${table} WHERE dirty = 0 AND destroyed < ?`, timestampOf(new Date(Date.now() - week)));
  }
}
