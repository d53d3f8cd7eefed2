/*
 * Runs the store on a database in memory and checks what must hold when work is interrupted,
 * repeated or in conflict with the server. The first test kills each operation at one statement
 * after another and compares the tables with their state before; `usedStore` prepares the data and
 * the means to kill. The others look at how often a row is written and at unique columns.
 */
import { expect, test, vi } from 'vitest';
import '../../../entities';
import { databaseInMemory } from '../../../platform/database';
import { layoutOf, localEntities } from '../layouts';
import { Store } from './store';

const [page, submission] = ['Core.Page', 'Core.Submission'];
const layouts = localEntities().map(entity => layoutOf(entity, 1));
/**
 * The name contains the whole list of ids, so page 2 reads differently in `pages(1, 2)` and
 * `pages(2, 3)`, and a second answer really changes the row.
 */
const pages = (...ids: number[]) => JSON.stringify(ids.map(id => ({ id, name: `Page ${id} of ${ids}` })));

test.each<[string, (store: Store) => unknown]>([
  ['a save', store => store.save(submission, '{"filename":"Mine"}')],
  ['a deletion', store => store.remove(page, [1, 2])],
  ['the answer to a change', store => store.settle(store.next([page])!, { id: 7, name: 'New' })],
  ['a dropped change', store => store.drop(store.next([page])!)],
  ['a pull', store => store.pulled(page, pages(2, 3), 2000)],
  ['a copied answer', store => store.mirror(page, pages(3, 4), false)],
  ['emptying', store => store.empty()],
])('%s that is killed at any of its statements leaves no trace', async (_, operation) => {
  const { store, content, killAfter } = await usedStore();
  const before = content();
  let statements = 0;
  // An operation of three statements is killed at 0, 1 and 2 and runs through at 3, which ends the
  // loop. The same store serves each round, as a killed one must leave it unchanged.
  while (killAfter(statements, () => operation(store))) {
    expect(content(), `after ${statements} statements`).toEqual(before);
    statements++;
  }
  // The last round was not killed. An operation that writes nothing would pass the loop without
  // proving anything.
  expect(content()).not.toEqual(before);
});

test('a save writes its row once: that of photos has megabytes', async () => {
  const database = await databaseInMemory();
  const store = new Store(database);
  store.prepare(layouts);
  const asked = vi.spyOn(database, 'value');
  store.save(submission, '{"filename":"Mine"}');
  expect(asked.mock.calls.filter(([sql]) => sql.startsWith('INSERT INTO plugin_core_submissions'))).toHaveLength(1);
  expect(store.unsent()).toEqual({ [submission]: 1 });
});

test('a table gets its first rows once, and of what is unique the server replaces all but unsent rows', async () => {
  const store = new Store(await databaseInMemory());
  const afterCreateTable = [`INSERT INTO plugin_core_pages (id, slug, parent_id) VALUES (1, 'home', 9)`];
  const own = { uniqueConstraints: ['slug, parent_id'], afterCreateTable };
  // The new version changes the stored layout, so the table is visited again. Were its first rows
  // inserted a second time, the unique slug and parent would make this throw.
  for (const version of [1, 2]) store.prepare(layouts.map(layout => (layout.name === page ? { ...layout, ...own, version } : layout)));
  expect(() => store.save(page, '{"slug":"home","parent_id":9}')).toThrow('UNIQUE constraint failed');

  store.mirror(page, '[{"id":2,"slug":"home","parent_id":9}]', false);
  // This makes row 2 unsent, so the next answer may not push it out as the last one did with row
  // 1.
  store.save(page, '{"id":2,"name":"Mine"}');
  expect(() => store.mirror(page, '[{"id":3,"slug":"home","parent_id":9}]', false)).toThrow('UNIQUE constraint failed');
  expect(JSON.parse(store.read(page, '', ''))).toMatchObject([{ id: 2, name: 'Mine' }]);
});

/** Two pages from the server, a new one, and a change that points at it. */
async function usedStore() {
  const database = await databaseInMemory();
  const store = new Store(database);
  store.prepare(layouts);
  store.pulled(page, pages(1, 2), 1000);
  const { id } = JSON.parse(store.save(page, '{"name":"New"}'));
  // `id` is still the one made on the device, so this change depends on a page that the server has
  // not confirmed.
  store.save(page, JSON.stringify({ id: 1, parent_id: id }));
  store.next([page]); // The new one has been on its way before.

  // The device table is compared too, because change numbers and other notes must be undone
  // together with the rows.
  const content = () => ['device', 'plugin_core_pages', 'plugin_core_submissions'].map(table => database.rows(`SELECT * FROM ${table}`));

  /** Answers whether it was killed. The dead tidy nothing up: what they left open is rolled back as by the next opening. */
  function killAfter(statements: number, work: () => unknown) {
    const { value, rows, rollBack } = database;
    const mortal =
      (run: (...given: never[]) => unknown) =>
      (...given: never[]) => {
        // Setting the journal's limit back writes nothing.
        if (!String(given[0]).startsWith('PRAGMA') && --statements < 0) throw new Error('Killed');
        return run.apply(database, given);
      };
    Object.assign(database, { value: mortal(value), rows: mortal(rows), rollBack() {} });
    try {
      work();
    } catch (problem) {
      // A count that is not below zero means that the operation failed by itself, which must not
      // pass for a kill.
      if (statements >= 0) throw problem;
    }
    // The real methods have to be back before the rollback, which would otherwise be the empty
    // one.
    Object.assign(database, { value, rows, rollBack }).rollBack();
    return statements < 0;
  }
  return { store, content, killAfter };
}
