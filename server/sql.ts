import { entityOf, searchable, type Entity, type EntityName } from '../src/lib/entity';

/** A piece of a statement with its values. */
export class Sql {
  constructor(
    readonly text: string,
    readonly values: readonly unknown[] = [],
  ) {}
}

/** What is put in travels as a value, never as text; a list stands behind IN, and another piece is joined in. */
export function sql(texts: TemplateStringsArray, ...given: unknown[]) {
  // Every request builds hundreds: one loop takes a fraction of the time of joining lists.
  let text = texts[0]!;
  const values: unknown[] = [];
  for (let at = 0; at < given.length; at++) {
    const piece = pieceOf(given[at]);
    text += piece.text + texts[at + 1]!;
    for (const value of piece.values) values.push(value);
  }
  return new Sql(text, values);
}

/** For text that is written in the code or in a definition. Nothing of a request may come here. */
export const raw = (text: string | Sql) => (typeof text === 'string' ? new Sql(text) : text);
export const column = (key: string) => raw(`"${key}"`);
export const tableOf = (entity: EntityName | Entity) => raw(entityOf(entity).table);

export const always = raw('TRUE');
export const never = raw('FALSE');

export const joined = (pieces: readonly Sql[], between = ', ') =>
  new Sql(
    pieces.map(({ text }) => text).join(between),
    pieces.flatMap(({ values }) => values),
  );

export const anyOf = (conditions: readonly Sql[]) => combine(conditions, 'OR', always, never);
export const allOf = (conditions: readonly Sql[]) => combine(conditions, 'AND', never, always);

/** Of a longer text only the start is looked for: for thousands of letters JavaScript may go through a long text as many times. */
const longestWord = 100;

/** Searches compare the value in another form. Apostrophes and the backtick are plain letters too, but searches pass over them. */
const isRewritten = (value: Sql) => sql`${value} GLOB '*[^ -&(-_a-~]*'`;

/** A search for the text finds the value. SQLite itself compares short values of plain letters: a call for each row costs six times as much. */
export function contains(value: Sql, text: string) {
  const word = searchable(text.slice(0, longestWord));
  return sql`CASE WHEN length(${value}) < 200 AND NOT ${isRewritten(value)} THEN instr(lower(${value}), ${word}) > 0 ELSE finds(${word}, ${value}) END`;
}

/** What a value is sorted by: "Özil" stands among the Os. SQLite itself puts every letter with an accent behind the Z. */
export const alphabetic = (value: Sql) => sql`CASE WHEN ${isRewritten(value)} THEN searchable(${value}) ELSE ${value} END`;

function combine(conditions: readonly Sql[], word: string, decisive: Sql, neutral: Sql) {
  if (conditions.includes(decisive)) return decisive;
  const open = conditions.filter(condition => condition !== neutral);
  return open.length
    ? sql`(${joined(
        open.map(condition => sql`(${condition})`),
        ` ${word} `,
      )})`
    : neutral;
}

function pieceOf(given: unknown) {
  if (given instanceof Sql) return given;
  // One value for the whole list, so that lists of every length share a statement.
  if (Array.isArray(given)) return new Sql('(SELECT value FROM json_each(?))', [JSON.stringify(given)]);
  return new Sql('?', [given ?? null]);
}
