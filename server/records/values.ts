import { isEmpty, read, type Field } from '../../src/lib/entity';
import { readable, refuseManyValues } from '../http/requests';
import { sql, type Sql } from '../sql';

/** The one form in which a value is kept. What cannot be read stays as it came, for the rules to refuse it. */
export function storedForm(field: Field, given: unknown): unknown {
  // What a text of JSON says was not checked with the request.
  if (field.kind === 'json' && typeof given === 'string') refuseManyValues(given);
  const value = read(field, given);
  if (field.kind === 'json') return readable(value);
  if (field.kind === 'many' && value !== null) return value;
  if (field.kind === 'text' || field.kind === 'richText') return typeof value === 'object' && isEmpty(value) ? null : textOf(value);
  if (isEmpty(value) || (field.kind === 'one' && value === 0)) return null;
  return field.kind === 'datetime' && String(value).length === 10 ? `${value} 00:00:00` : value;
}

export function toColumn({ kind }: Field, value: unknown) {
  if (value === undefined || value === null || (kind === 'one' && !value)) return null;
  return kind === 'json' ? JSON.stringify(value) : value;
}

const textOf = (value: unknown) => (typeof value === 'number' ? String(value) : value);

/** How a value is read with others of its row. A column that was a text before its field took any JSON value still holds plain texts. */
export const asJson = (field: Field | undefined, column: Sql) =>
  field?.kind === 'json' ? sql`CASE WHEN json_valid(${column}) THEN json(${column}) ELSE ${column} END` : column;

/** The same for a value that was read as it stands. */
export function fromJsonColumn(value: unknown) {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
