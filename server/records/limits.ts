import { labelOf, type Entity, type Errors, type Field } from '../../src/lib/entity';
import type { Row } from '../database';
import { Problem } from '../problem';

// The server does one thing at a time, and refuses a request whose work takes too long (`turns.ts`). Here is what that cannot notice in time.

/** The most characters of JSON. A record with three drawings on photos must fit in twice, as its answers and as their markup. */
const longestAnswer = 50_000_000;

/** Asked before rows are written out: each is, wherever another one holds it, so lists inside lists multiply. */
export function refuseLongAnswer(rows: readonly Row[]) {
  if (lengthOf(rows, new Map()) > longestAnswer) throw new Problem(413, 'This expand repeats too much. Please expand fewer lists.');
}

/** About as long as the value's JSON: a key takes some ten characters, and a number four. */
function lengthOf(value: unknown, known: Map<object, number>): number {
  if (typeof value === 'string') return value.length;
  if (typeof value !== 'object' || !value) return 4;
  let length = known.get(value);
  if (length === undefined) {
    length = Object.values(value).reduce((sum: number, inner) => sum + lengthOf(inner, known) + 10, 0);
    known.set(value, length);
  }
  return length;
}

/** The most characters of a one-line text whose definition names no length. People search such lines. */
export const longestLine = 2000;

export function overlongLines(entity: Entity, values: Row): Errors {
  const overlong = Object.entries(entity.fields).filter(
    ([key, field]) => isOneLine(field) && !field.length && values[key]?.length > longestLine,
  );
  return Object.fromEntries(overlong.map(([key]) => [key, `${labelOf(entity, key)} must be at most ${longestLine} characters`]));
}

export const isOneLine = ({ kind, control = 'TextField', transient, secret }: Field) =>
  kind === 'text' && (secret || (!transient && control === 'TextField'));
