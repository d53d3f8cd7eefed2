/*
 * Tries the database's handling of statements, transactions and table figures on a fresh database
 * without a file. The one table has a UNIQUE column, which gives the tests both a statement that
 * can fail and an index to search.
 */
import { expect, it, onTestFinished } from 'vitest';
import { Database } from './database';
import { raw, sql } from './sql';

function withNames() {
  const database = new Database();
  onTestFinished(() => database.close());
  database.script('CREATE TABLE names (name TEXT UNIQUE)');
  return { database, add: (name: string) => database.run(sql`INSERT INTO names VALUES (${name})`) };
}

it('a statement works again after it has failed, and after it has made room for others', () => {
  const { database, add } = withNames();
  add('Anna');
  expect(() => add('Anna')).toThrow('UNIQUE');
  add('Ben');
  // A thousand different texts exceed the 500 statements that are kept, so the INSERT is dropped
  // and has to be compiled again for Cleo.
  for (let number = 0; number < 1000; number++) database.get(`SELECT ${number}`);
  add('Cleo');
  expect(database.tuples([raw('name')], raw('FROM names ORDER BY name DESC'))).toEqual([['Cleo'], ['Ben'], ['Anna']]);
});

it('a full disk is reported as that, keeps nothing of its transaction, and lets the next one run', () => {
  const { database, add } = withNames();
  const ends: string[] = [];
  // Five pages of 16384 bytes hold 81,920 bytes, far less than the 300,000 of the long name below.
  database.script('PRAGMA max_page_count = 5');
  expect(() =>
    database.transaction(() => {
      for (const outcome of ['commit', 'rollback'] as const) database.after(outcome, () => ends.push(outcome));
      add('Anna');
      add('Ben'.repeat(100_000));
    }),
  ).toThrow('full');
  database.transaction(() => add('Cleo'));
  expect([ends, database.column('SELECT name FROM names')]).toEqual([['rollback'], ['Cleo']]);
});

it('finds rows by their index also in a table that was small when it was counted', () => {
  const { database, add } = withNames();
  add('Anna');
  database.countRows();
  const plan = database.all(sql`EXPLAIN QUERY PLAN SELECT rowid FROM names WHERE name IN ${['Anna', 'Ben']}`);
  expect(plan[0]!.detail).toContain('SEARCH names');
});
