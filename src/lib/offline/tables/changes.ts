import { castId, isUuid, type Id, type Row } from '../../entity';
import { Answers, type UnsentRow } from './answers';
import { editsColumnOf, type Table, type Unsent } from './layout';
import { editsIn, mergedLinks, type Edit } from './parts';

/** What the server has to learn of one record. */
export interface Change {
  name: string;
  id: Id;
  cid: string;
  changes: Unsent;
  /** All of it, as the device knows it. */
  record: Row;
  /** What was done to each of its lists that are merged part by part. */
  edits: { [held: string]: Edit[] };
  /** Whether the record was deleted here after being sent without a response. It is sent again, to learn the id to delete it by. */
  isWithdrawn: boolean;
}

/** What was changed on the device, on its way to the server. */
export class Changes extends Answers {
  /** How many records have changes that the server has not seen, by entity. Entities without any are left out. */
  unsent(): { [name: string]: number } {
    const counts = this.pushed().map(({ name, table }) => [name, this.database.value(`SELECT count(*) FROM ${table} WHERE dirty = 1`)]);
    return Object.fromEntries(counts.filter(([, count]) => count));
  }

  /** The next change of these entities, past those with a `cid` in `passed`. What points at a new record waits until that has its id. */
  next(names: readonly string[], passed: readonly string[] = []): Change | undefined {
    const all = this.pushed().flatMap(table => this.unsentRows(table));
    const unknown = all.map(({ id }) => id).filter(isUuid);
    const rows = all.filter(({ table, cid }) => names.includes(table.name) && !passed.includes(cid));
    for (const row of rows) {
      const stored = this.find(row.table, row.id)!;
      if (!waitingFields(row, stored, unknown).length) return this.handOut(row, stored);
    }
    const stuck = passed.length ? undefined : rows.find(({ id }) => isUuid(id));
    return stuck && this.goAhead(stuck, unknown);
  }

  /** The server has taken a change, and answers with the record. What was changed again meanwhile stays unsent. */
  settle({ name, id: sentAs, changes }: Change, answer: Row) {
    this.database.transaction(() => {
      const table = this.tableOf(name);
      if (isUuid(sentAs) && answer.id && this.find(table, sentAs)) this.rename(table, sentAs, castId(answer.id));
      const row = this.find(table, this.renewed(String(sentAs)));
      if (!row) return;
      const left = Object.entries<number>(row.unsent ?? {}).filter(([field, number]) => number > (changes[field] ?? 0));
      this.markUnsent(table, row.id, Object.fromEntries(left));
      this.forgetEdits(table, row, changes);
      this.take(table, [answer]);
    });
  }

  /** Gives up what is unsent of a record. `present` is what the server has of it, if anything. */
  drop({ name, id }: Change, present?: Row) {
    this.database.transaction(() => {
      const table = this.tableOf(name);
      const row = this.find(table, this.renewed(String(id)));
      if (!row?.dirty) return;
      this.markUnsent(table, row.id, {});
      this.forgetEdits(table, row, row.unsent);
      if (present) this.take(table, [present]);
      else this.markGone(table, row.id);
    });
  }

  private pushed() {
    return this.tables.filter(({ sequence }) => sequence !== undefined);
  }

  /** New records that point at each other would wait for ever: one goes without those fields, which follow as a later change. */
  private goAhead(row: UnsentRow, unknown: readonly string[]) {
    const stored = this.find(row.table, row.id)!;
    const waiting = waitingFields(row, stored, unknown);
    const without = <T>(values: { [field: string]: T }) =>
      Object.fromEntries(Object.entries(values).filter(([key]) => !waiting.includes(key)));
    this.database.transaction(() => this.markUnsent(row.table, row.id, { ...row.unsent, ...this.numbered(waiting) }));
    return this.handOut({ ...row, unsent: without(row.unsent) }, without(stored));
  }

  /** From now on the server may have a new record, also if no answer comes. */
  private handOut(row: UnsentRow, stored: Row) {
    if (isUuid(row.id)) this.remember(`sent ${row.id}`, 1);
    return changeOf(row, stored);
  }

  private forgetEdits(table: Table, row: Row, upTo: Unsent) {
    for (const link of mergedLinks(table)) {
      this.write(table, { id: row.id, [editsColumnOf(link)]: editsIn(row, link).filter(({ number }) => number > (upTo[link.held] ?? 0)) });
    }
  }
}

function waitingFields({ table, id, unsent }: UnsentRow, stored: Row, unknown: readonly string[]) {
  if (unsent.destroyed) return [];
  return Object.keys(unsent).filter(field => {
    const [text, isReference] = [JSON.stringify(stored[field] ?? null), table.links.some(({ key }) => key === field)];
    return text.includes('-') && unknown.some(other => (other !== id || isReference) && text.includes(other));
  });
}

function changeOf({ table, id, cid, unsent }: UnsentRow, stored: Row): Change {
  const { destroyed, ...written } = unsent;
  const isWithdrawn = !!destroyed && isUuid(id);
  const edited = mergedLinks(table).filter(({ held }) => held in unsent);
  const edits = Object.fromEntries(edited.map(link => [link.held, editsIn(stored, link)]));
  return {
    name: table.name,
    id,
    cid,
    changes: isWithdrawn ? written : unsent,
    record: recordOf(table, stored, unsent),
    edits,
    isWithdrawn,
  };
}

function recordOf({ columns, links }: Table, stored: Row, unsent: Unsent) {
  const record: Row = { created: stored.created, modified: stored.modified };
  for (const { name, isComputed } of columns) if (!isComputed && name in stored) record[name] = stored[name];
  for (const { key, held, isMany } of links) {
    // A list of ids that was not changed here would undo what others did since.
    if (isMany && !(key in unsent)) delete record[key];
    else if (key in record) record[key] = withoutLost(record[key]);
    if (Array.isArray(record[held])) record[held] = record[held].map((part: Row) => withoutOwner(part, stored.id));
    else if (!record[held]) delete record[held];
  }
  return record;
}

/** Takes out new ids that are left when a record is sent: what they named was deleted before it ever arrived. */
const withoutLost = (value: unknown) => (Array.isArray(value) ? value.filter(id => !isUuid(id)) : isUuid(value) ? null : value);

/** A part without its owner's new id: the server ties it to the record that it comes with. */
const withoutOwner = (part: Row, owner: Id) =>
  Object.fromEntries(Object.entries(part).filter(([, value]) => !isUuid(value) || value !== owner));
