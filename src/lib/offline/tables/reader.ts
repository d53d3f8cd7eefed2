/*
 * Turns a path and a query string into SQL whose result is already the JSON text of the answer, so
 * no row is parsed here. `read` takes the condition and the order from the question module and
 * hands them to the single, list or count statement. The text for one row comes from `shape` and
 * `related`, which call each other as deep as the links are asked for, and is kept per table and
 * request. `tables` has to be filled before the first read, since a name that is not in it throws.
 */
import { Failure, type Database, type Value } from '../../../platform/database';
import { columnsOf, editsColumnOf, type Link, type Table } from './layout';
import { matching, orderOf, type Condition } from './question';

/** Answers from the device's tables what the server would answer, as text. SQLite writes the JSON itself. */
export class Reader {
  protected tables: readonly Table[] = [];
  private readonly shapes = new Map<string, string>();

  constructor(protected readonly database: Database) {}

  /** `path` is "/5" for one record, "/0" for the one that matches, and "" for a list. */
  read(name: string, path: string, search: string): string {
    const [table, query] = [this.tableOf(name), new URLSearchParams(search)];
    // "/5" ends here with the id "5". Past this line a path can only be "/0", so `!!path` means a
    // lookup.
    if (path && path !== '/0') return this.byId(table, decodeURIComponent(path.slice(1)), query);
    const where = matching(table, query, !!path);
    const order = orderOf(table, query, !!path);
    // Without the plus SQLite compiles the statement again for every other limit.
    const rows = (limit: number, offset = 0) =>
      this.list(table, query, `${where.text} ORDER BY ${order} LIMIT +? OFFSET ?`, [...where.values, limit, offset]);

    // The one match arrives as "[{...}]" and loses its brackets. No match is "[]", which leaves an
    // empty text and so becomes "{}".
    if (path) return rows(1).slice(1, -1) || '{}';
    if (query.get('action') === 'count') return String(this.count(table, where));
    // A limit that is missing, zero or not a number becomes -1, which SQLite takes as no limit.
    if (!query.has('page')) return rows(Number(query.get('limit')) || -1);
    const [page, size] = [Number(query.get('page')) || 1, Number(query.get('per_page')) || 25];
    // The total ignores the paging: page 3 with 25 rows each skips 50 rows but still counts all
    // that match.
    return `{"state":{"total":${this.count(table, where)},"page":${page}},"items":${rows(size, (page - 1) * size)}}`;
  }

  protected tableOf(name: string) {
    const table = this.tables.find(one => one.name === name);
    if (!table) throw new Error(`${name} has no table on the device: give its definition "local"`);
    return table;
  }

  /**
   * A row that is marked as destroyed still exists in the table, but counts as not found here.
   */
  private byId(table: Table, id: string, query: URLSearchParams) {
    const found = this.database.value(
      `SELECT ${this.shapeOf(table, query)} FROM ${table.table} AS r WHERE id = ? AND destroyed IS NULL`,
      id,
    );
    if (!found) throw new Failure(404, `This ${table.label.toLowerCase()} is not on this device.`);
    return found as string;
  }

  /** The rows are chosen first: writing out every one that matches would cost more than all the rest. */
  private list(table: Table, query: URLSearchParams, choice: string, values: readonly Value[]) {
    // `values` must follow the placeholders in `choice`: first those of the condition, then limit
    // and offset.
    const chosen = `SELECT * FROM ${table.table} WHERE ${choice}`;
    return this.database.value(`SELECT json_group_array(${this.shapeOf(table, query)}) FROM (${chosen}) AS r`, ...values) as string;
  }

  private count({ table }: Table, { text, values }: Condition) {
    return this.database.value(`SELECT count(*) FROM ${table} WHERE ${text}`, ...values);
  }

  private shapeOf(table: Table, query: URLSearchParams) {
    const [expand, columns] = [query.get('expand'), query.get('columns')];
    // The shape depends on these three alone. Filters, order and paging stay out of the key, so
    // all pages of a list share one entry.
    const key = `${table.name} ${expand} ${columns}`;
    if (!this.shapes.has(key)) this.shapes.set(key, this.shape(table, 'r', expand?.split('|') ?? [], columns?.split('|')));
    return this.shapes.get(key)!;
  }

  /** One row as the server would send it. Like there, a list is only told when it is asked for, or belongs to the record. */
  private shape(table: Table, row: string, asked: readonly string[], only?: readonly string[]): string {
    const names = [...asked, ...(table.defaultExpands ?? [])];
    // The column of a single link stays among the plain values. For a list, ids and records are
    // both left to `related`, and its unsent edits are never told.
    const untold = [
      'unsent',
      'destroyed',
      ...table.links.flatMap(({ key, held, isMany }) => (isMany ? [key, held, editsColumnOf({ held })] : held)),
    ];
    // The id is told even when `columns` leaves it out. `json()` nests a stored JSON text as a
    // value; without it the text would arrive as a quoted string.
    const values = columnsOf(table)
      .filter(({ name }) => !untold.includes(name) && (!only || name === 'id' || only.includes(name)))
      .map(({ name, isJson }) => `'${name}', ${isJson ? `json(${row}."${name}")` : `${row}."${name}"`}`);
    const related = table.links.flatMap(link => {
      // A dotted name is used up one step per level: "parent.author" matches the link "parent"
      // here and passes "author" on to the related record.
      const inner = names.map(name => name.split('.')).filter(([first]) => first === link.expand || first === link.key);
      const isWanted = inner.length || (link.isOwned && (!only || only.includes(link.held)));
      return isWanted
        ? this.related(
            link,
            row,
            inner.map(path => path.slice(1).join('.')),
          )
        : [];
    });
    return `json_object(${[...values, ...related].join(', ')})`;
  }

  private related(link: Link, row: string, inner: readonly string[]) {
    const { key, held, isMany, to, far } = link;
    if (!to) return inRow(link, row);
    // Each level adds an "r" to the alias (r, rr, rrr), so a table that links to itself can be
    // told apart from the row around it.
    const [target, other] = [this.tableOf(to), `${row}r`];
    // Without the empty defaults, a table that expands a link to itself by default would nest
    // without end.
    const record = this.shape({ ...target, defaultExpands: [] }, other, inner);
    const from = `FROM ${target.table} AS ${other} WHERE ${other}.destroyed IS NULL AND ${other}`;
    // When the related record is absent or destroyed, the inner SELECT yields NULL and the field
    // is told as null.
    if (!isMany) return `'${held}', json((SELECT ${record} ${from}.id = ${row}."${key}"))`;
    // Either the other table names this row in its `far` column, or this row holds a JSON array of
    // the other ids.
    const rows = far ? `${from}."${far}" = ${row}.id` : `${from}.id IN (SELECT value FROM json_each(${row}."${key}"))`;
    return `'${key}', json((SELECT json_group_array(id) ${rows})), '${held}', json((SELECT json_group_array(${record}) ${rows}))`;
  }
}

/**
 * Here the records are stored in the row itself, so no other table is read, and the ids are taken
 * from them: records with the ids 4 and 9 give [4,9] under `key`.
 */
function inRow({ key, held, isMany }: Link, row: string) {
  const records = `'${held}', json(${row}."${held}")`;
  const ids = `SELECT json_group_array(value ->> 'id') FROM json_each(${row}."${held}") WHERE value ->> 'id'`;
  return isMany ? `${records}, '${key}', iif(${row}."${held}" IS NULL, NULL, json((${ids})))` : records; // Never loaded is not none.
}
