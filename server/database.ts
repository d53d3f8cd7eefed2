import { isAscii, isUtf8, transcode } from 'node:buffer';
import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import sqlite, { type Statement } from 'node-sqlite3-wasm';
import { searchable } from '../src/lib/entity';
import { Hindrance } from './hindrance';
import { joined, sql, type Sql } from './sql';
import { refuseEndlessTurn, unhurried } from './turns';

export interface Row {
  [column: string]: any;
} // The definitions say what a column holds.

/** Every mix of filters and order is a statement of its own, so callers could fill the memory with them. */
const mostStatements = 500;

/** The only file that knows which SQLite this is. */
export class Database {
  private readonly connection;
  private readonly statements = new Map<string, Statement>();
  private endings?: Ending[];
  private refusal?: unknown;

  constructor(readonly file?: string) {
    const wasOpen = file && claim(file);
    this.connection = new sqlite.Database(file);
    // With pages of the usual size a drawing of megabytes takes twice as long to write.
    this.script('PRAGMA page_size = 16384');
    // Holding the lock saves making and removing its folder for every statement.
    this.script('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL');
    // A copy that was made while a server was writing may hold half of what it wrote.
    if (wasOpen && this.get('PRAGMA quick_check')!.quick_check !== 'ok') throw new Error('database disk image is malformed');
    const inTime = () => {
      try {
        refuseEndlessTurn();
      } catch (problem) {
        throw (this.refusal = problem); // SQLite passes on only its text.
      }
      return 1;
    };
    // For a statement that takes long by itself: it asks for each row, or once for each SELECT within it.
    this.connection.function('in_time', inTime);
    // Here and not with SQLite's "instr", which takes seconds to look for a word of one letter in long texts of the same.
    const finds = (word: unknown, value: unknown) => {
      inTime();
      return value === null ? null : Number(searchable(String(value)).includes(String(word)));
    };
    this.connection.function('finds', finds, { deterministic: true });
    this.connection.function('searchable', text => searchable(String(text)), { deterministic: true });
    this.script('PRAGMA cache_size = -200000; PRAGMA temp_store = MEMORY');
  }

  all(sql: string | Sql, values?: readonly unknown[]) {
    return this.use(sql, values, (statement, bound) => statement.all(bound) as Row[]);
  }

  /** Read to its end: a statement left at its first row would keep its transaction open. */
  get(sql: string | Sql, values?: readonly unknown[]): Row | undefined {
    return this.all(sql, values)[0];
  }

  /** The first column of every row. */
  column<Value = number>(sql: string | Sql, values?: readonly unknown[]) {
    return this.all(sql, values).map(row => Object.values(row)[0] as Value);
  }

  /** Rows as lists of values. They cross over as one text, which is five times as quick as value by value. */
  tuples(columns: readonly Sql[], rest: Sql): any[][] {
    const rows = sql`SELECT json_array(${joined(columns)}) AS tuple ${rest}`;
    const { bytes } = this.get(sql`SELECT CAST(concat('[', group_concat(tuple), ']') AS BLOB) AS bytes FROM (${rows})`)!;
    return JSON.parse(decoded(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length)));
  }

  /** Answers the id of the row that was made. */
  run(sql: string | Sql, values?: readonly unknown[]) {
    return this.use(sql, values, (statement, bound) => Number(statement.run(bound).lastInsertRowid));
  }

  /** Statements without values that run once: tables, indexes, settings. */
  script(sql: string) {
    this.connection.exec(sql);
  }

  /**
   * Without figures about its tables SQLite guesses at the best index. With those of a small table it would go on reading it
   * whole when it has grown, with every drawing that was stored since. So it loads the others alone, and without their samples:
   * with those it would compile a statement anew for each value. All stay in the file: missing ones would be counted anew at each start.
   */
  countRows() {
    this.script(`
      PRAGMA optimize = 0x10002;
      BEGIN; DELETE FROM sqlite_stat1 WHERE CAST(stat AS INTEGER) < 1000; DELETE FROM sqlite_stat4; ANALYZE sqlite_schema; ROLLBACK`);
  }

  /** All of it or nothing; one inside another belongs to the outer one. */
  transaction<T>(work: () => T): T {
    if (this.endings) return work();
    this.run('BEGIN IMMEDIATE');
    const endings = (this.endings = [] as Ending[]);
    let outcome: Outcome = 'rollback';
    try {
      const result = work();
      this.run('COMMIT');
      outcome = 'commit';
      return result;
    } finally {
      this.endings = undefined;
      unhurried(() => {
        // A full disk ends the transaction by itself, and a second ending would hide the reason.
        if (this.connection.inTransaction) this.run('ROLLBACK');
        for (const ending of endings) if (ending.outcome === outcome) ending.work();
      });
    }
  }

  /** Inside a transaction: when this work fails, it alone is taken back, and the rest can go on. */
  attempt<T>(work: () => T): T {
    const { endings } = this;
    if (!endings) return this.transaction(work);
    const earlier = endings.length;
    this.run('SAVEPOINT attempt');
    try {
      return work();
    } catch (problem) {
      unhurried(() => {
        if (this.connection.inTransaction) this.run('ROLLBACK TO attempt');
        for (const ending of endings.splice(earlier)) if (ending.outcome === 'rollback') ending.work();
      });
      throw problem;
    } finally {
      if (this.connection.inTransaction) unhurried(() => this.run('RELEASE attempt'));
    }
  }

  /** For what a transaction cannot take back, such as files and notifications. Outside of one, everything is committed already. */
  after(outcome: Outcome, work: () => void) {
    if (this.endings) this.endings.push({ outcome, work });
    else if (outcome === 'commit') unhurried(work);
  }

  close() {
    for (const sql of this.statements.keys()) this.forget(sql);
    this.connection.close();
    if (this.file) rmSync(`${this.file}.pid`, { force: true });
  }

  /** Compiling a statement costs ten times what running it does. The one that was not used for longest makes room. */
  private use<T>(given: string | Sql, values: readonly unknown[] = [], work: (statement: Statement, values: []) => T) {
    refuseEndlessTurn();
    const [sql, bound] = typeof given === 'string' ? [given, values.map(value => value ?? null)] : [given.text, given.values];
    const statement = this.statements.get(sql) ?? this.connection.prepare(sql);
    this.statements.delete(sql);
    this.statements.set(sql, statement);
    if (this.statements.size > mostStatements) this.forget(this.statements.keys().next().value!);
    try {
      return work(statement, bound as []);
    } catch (problem) {
      this.forget(sql); // It would repeat its failure at the next use.
      throw this.refusal ?? problem;
    } finally {
      this.refusal = undefined;
    }
  }

  private forget(sql: string) {
    try {
      this.statements.get(sql)?.finalize();
    } catch {
      // Ending a statement reports its last failure once more; the caller has had it.
    }
    this.statements.delete(sql);
  }
}

type Outcome = 'commit' | 'rollback';
interface Ending {
  outcome: Outcome;
  work(): void;
}

/** The text of UTF-8 bytes. With one accent in a megabyte `toString` is many times slower, but only it copes with a broken character. */
function decoded(bytes: Buffer) {
  if (isAscii(bytes)) return bytes.toString('latin1');
  return isUtf8(bytes) ? transcode(bytes, 'utf8', 'utf16le').toString('utf16le') : bytes.toString();
}

/**
 * Keeps a second server off the file: SQLite's own lock is a folder, and one that a killed server has left would lock everybody out for good.
 * Returns whether the file was left without being closed, or copied while it was open.
 */
function claim(file: string) {
  const mark = `${file}.pid`;
  writeFileSync(mark, '', { flag: 'a' });
  const { dev, ino } = statSync(mark, { bigint: true });
  const here = `${dev}-${ino}`; // The mark in a copied folder names the place that it was copied from.
  const [holder, place = here] = readFileSync(mark, 'utf8').split(' ');
  if (holder && place === here && Number(holder) !== process.pid && isRunning(Number(holder))) {
    throw new Hindrance(
      `${file} is in use by process ${holder}. Stop that server, or give this one another folder with DATA. ` +
        `If that process is no server, delete ${mark}.`,
    );
  }
  rmSync(`${file}.lock`, { recursive: true, force: true });
  writeFileSync(mark, `${process.pid} ${here}`);
  return !!holder;
}

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
