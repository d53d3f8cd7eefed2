/*
 * Runs in a worker and answers each message, an operation's name and its argument, with the
 * milliseconds it took. The table is not made here: the first script sent to run must do that.
 */
import loadSqlite from '@sqlite.org/sqlite-wasm';

/** What SQLite itself takes: the same table and rows, by hand, with prepared statements and no thread in between. */
Object.assign(globalThis, { sqlite3ApiConfig: { disable: { vfs: { opfs: true, 'opfs-wl': true } } } });
const { OpfsSAHPoolDb } = await (await loadSqlite()).installOpfsSAHPoolVfs({ name: 'plain' });
const connection = new OpfsSAHPoolDb('/plain.db');
connection.exec('PRAGMA locking_mode = exclusive; PRAGMA journal_mode = persist');

function repeated(sql: string, value: number, times: number) {
  const statement = connection.prepare(sql);
  for (let turn = 0; turn < times; turn++) {
    statement.bind([value]);
    // Every row is fetched into an object, so that reading is counted and not only finding.
    while (statement.step()) statement.get({});
    statement.reset();
  }
  statement.finalize();
}

export const operations = {
  run: (script: string) => void connection.exec(script),
  copy(answer: string) {
    const rows = JSON.parse(answer);
    // The first row decides the columns. The values go in by position, so all rows must have the
    // same keys in the same order.
    const columns = Object.keys(rows[0]);
    const insert = connection.prepare(
      `INSERT INTO plugin_core_pages (${columns.map(name => `"${name}"`)}) VALUES (${columns.map(() => '?')})`,
    );
    // One transaction for all rows; without it SQLite would commit after each.
    connection.transaction(() => {
      for (const row of rows) insert.bind(Object.values(row)).stepReset();
    });
    insert.finalize();
  },
  one: (times: number) => repeated('SELECT * FROM plugin_core_pages WHERE id = ?', 77, times),
  page: (times: number) => repeated('SELECT * FROM plugin_core_pages WHERE parent_id = ? ORDER BY name LIMIT 50', 7, times),
};

addEventListener('message', ({ data: [operation, given] }: MessageEvent<[keyof typeof operations, never]>) => {
  const start = performance.now();
  operations[operation](given);
  postMessage(performance.now() - start);
});
// Sent once the database is open and the listener in place.
postMessage(0);
