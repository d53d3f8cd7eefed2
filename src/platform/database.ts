import loadSqlite, { type Database as Connection, type PreparedStatement, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';

export type Value = string | number | null;

/** A failure that has words for the person, and the status with which a server would have told it. */
export class Failure extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** Every mix of filters and order is a statement of its own. */
const mostStatements = 300;

/** The only file that knows which SQLite this is. It is loaded in a worker, and by tests. */
export class Database {
  private readonly statements = new Map<string, PreparedStatement>();

  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly connection: Connection,
  ) {}

  /** The first value of the answer. Rows are best asked for as one JSON text: many times quicker than column by column. */
  value(sql: string, ...values: Value[]): Value | undefined {
    const statement = this.prepared(sql);
    try {
      if (values.length) statement.bind(values);
      const value = statement.step() ? (statement.get(0) as Value) : undefined;
      statement.reset(); // Outside a transaction this is what commits, so it may fail too.
      return value;
    } catch (problem) {
      this.statements.delete(sql);
      statement.finalize();
      throw this.told(problem);
    }
  }

  /** For statements that run once. */
  rows(sql: string, ...values: Value[]) {
    try {
      return this.connection.selectObjects(sql, values.length ? values : undefined) as { [column: string]: Value }[];
    } catch (problem) {
      throw this.told(problem);
    }
  }

  /** All of it or nothing; one inside another belongs to the outer one. */
  transaction<T>(work: () => T): T {
    if (this.isInTransaction) return work();
    this.value('BEGIN IMMEDIATE');
    try {
      const result = work();
      this.value('COMMIT');
      return result;
    } finally {
      this.rollBack();
    }
  }

  /** A full disk ends the transaction by itself, and a second ending would hide the reason. */
  rollBack() {
    if (this.isInTransaction) this.connection.exec('ROLLBACK');
  }

  /** For deletions that must leave no trace: the journal would keep the former pages until something is written over them. */
  forGood(work: () => void) {
    this.rows('PRAGMA journal_size_limit = 0');
    try {
      this.transaction(work);
    } finally {
      this.rows('PRAGMA journal_size_limit = -1');
    }
  }

  /** The content of its file. */
  export() {
    return this.sqlite.capi.sqlite3_js_db_export(this.connection);
  }

  close() {
    this.connection.close();
  }

  private get isInTransaction() {
    return !this.sqlite.capi.sqlite3_get_autocommit(this.connection);
  }

  /** Compiling a statement costs ten times what running it does. */
  private prepared(sql: string) {
    if (!this.statements.has(sql)) {
      if (this.statements.size >= mostStatements) this.forgetStatements();
      this.statements.set(sql, this.connection.prepare(sql));
    }
    return this.statements.get(sql)!;
  }

  private forgetStatements() {
    for (const statement of this.statements.values()) statement.finalize();
    this.statements.clear();
  }

  private told(problem: unknown) {
    const { SQLITE_FULL, SQLITE_IOERR } = this.sqlite.capi;
    const code = Number((problem as { resultCode?: number }).resultCode) & 0xff;
    if (code === SQLITE_FULL) return new Failure(507, 'There is no room left on this device.');
    // A browser tells a full disk as a write that failed.
    return code === SQLITE_IOERR ? new Failure(507, 'This could not be stored. There may be no room left on this device.') : problem;
  }
}

let loading: Promise<Sqlite3Static> | undefined;

function sqliteLoaded() {
  // The other ways of keeping a file need headers that the app's page lacks, and would each complain about it.
  Object.assign(globalThis, { sqlite3ApiConfig: { disable: { vfs: { opfs: true, 'opfs-wl': true, kvvfs: true } } } });
  return (loading ??= loadSqlite());
}

export async function databaseInMemory() {
  const sqlite = await sqliteLoaded();
  return new Database(sqlite, new sqlite.oo1.DB(':memory:'));
}

export interface DatabaseFile {
  /** Ends in ".db". */
  name: string;
  /** What the file holds is thrown away first, also when it cannot be read. */
  afresh?: boolean;
}

/** On the origin's private file system, where only one worker at a time may have it. */
export async function openDatabase({ name, afresh }: DatabaseFile) {
  const canKeepFiles = await navigator.storage?.getDirectory?.().then(
    () => true,
    () => false,
  );
  if (!canKeepFiles || !navigator.locks) throw new Failure(501, 'This browser cannot keep data, so the app works only with a connection.');
  await claim(name);
  const sqlite = await sqliteLoaded();
  const file = name.replace(/[^\w.-]/g, '_');
  // Without `preserveOnInitFailure` any failure to open would delete the file, with all that was never sent.
  const options = { name: file, initialCapacity: 3, clearOnInit: afresh, preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true };
  const { OpfsSAHPoolDb } = await patiently(() => sqlite.installOpfsSAHPoolVfs(options));
  const connection = new OpfsSAHPoolDb(`/${file}`);
  connection.exec('PRAGMA locking_mode = exclusive; PRAGMA journal_mode = persist; PRAGMA temp_store = memory; PRAGMA secure_delete = on');
  return new Database(sqlite, connection);
}

/** Locks the database until this worker ends. After a reload the former page's worker may have it for a moment longer. */
const claim = (name: string) =>
  new Promise<void>((resolve, reject) => {
    const keep = () => new Promise(() => resolve());
    navigator.locks
      .request(`database ${name}`, { signal: AbortSignal.timeout(3000) }, keep)
      .catch(() => reject(new Failure(423, 'The app is open in another tab, so this one works only with a connection.')));
  });

/** The files of a worker that has ended are let go a little later than its lock. */
async function patiently<T>(attempt: () => Promise<T>, triesLeft = 10): Promise<T> {
  try {
    return await attempt();
  } catch (problem) {
    if (!triesLeft || (problem as Error).name !== 'NoModificationAllowedError') throw problem;
    await new Promise(resolve => setTimeout(resolve, 300));
    return patiently(attempt, triesLeft - 1);
  }
}
