import { config } from '../config';
import { timestampOf } from '../entity';
import { connectTo, type Tables } from './remote';

type Method = (typeof wrappedFuncs)[number];

declare global {
  /** The console as it was: what is written there stays out of the log. */
  var _console: Pick<Console, Method> | undefined;
}

const wrappedFuncs = ['info', 'warn', 'error'] as const;
const [mostLines, longestLine] = [5000, 10_000];
const secrets = /password|token|secret|authorization|cookie|cvv|card_?number/i;

/** The lines that a phone keeps. There is none in a browser. */
export let logDb: LogDatabase | undefined;

export const logFile = () => `${config.appName}_logs.db`;

/** On a phone nobody sees the console, so what is written there is kept for support. Its own worker never waits for a sync. */
export function captureConsole() {
  if (logDb) return;
  const log = (logDb = new LogDatabase(connectTo({ name: logFile() }).tables));
  const unwrapped = (globalThis._console = { info: console.info, warn: console.warn, error: console.error });
  for (const method of wrappedFuncs) {
    console[method] = (...given: unknown[]) => {
      unwrapped[method](...given);
      // Written to the log, a lasting fault such as a full disk would feed itself.
      log.writeToLog(method, given).catch(problem => unwrapped.error('The log could not be written', problem));
    };
  }
  console.info('APP STARTED');
}

/** Empties the log, whose lines tell what the former person did. */
export const forgetLog = async () => logDb?.emptyLog();

export class LogDatabase {
  private readonly ready: Promise<unknown>;

  constructor(readonly tables: Tables) {
    this.ready = tables.runSql(
      'CREATE TABLE IF NOT EXISTS logs (id INTEGER PRIMARY KEY AUTOINCREMENT, datestamp TEXT, type TEXT, log TEXT)',
    );
  }

  async writeToLog(type: string, given: readonly unknown[]) {
    const now = new Date();
    const line = [`${timestampOf(now)}.${String(now.getMilliseconds()).padStart(3, '0')}`, type, serialised(given)];
    await this.ready;
    const [row] = await this.tables.runSql('INSERT INTO logs (datestamp, type, log) VALUES (?, ?, ?) RETURNING id', ...line);
    const id = Number(row!.id);
    if (id % 100 === 0) await this.tables.runSql('DELETE FROM logs WHERE id <= ?', id - mostLines);
  }

  async readLog() {
    await this.ready;
    return this.tables.runSql('SELECT * FROM logs');
  }

  async emptyLog() {
    await this.ready;
    await this.tables.runSql('DELETE FROM logs');
    console.info('LOG EMPTIED');
  }
}

function serialised(given: readonly unknown[]) {
  const told = (key: string, value: unknown) => {
    if (secrets.test(key)) return '[hidden]';
    if (value instanceof Error) return value.stack?.includes(value.message) ? value.stack : `${value}\n${value.stack ?? ''}`;
    return typeof value === 'string' ? value.slice(0, longestLine) : value;
  };
  try {
    return JSON.stringify(given, told);
  } catch {
    return ''; // Something refers to itself. That the call was made is still worth a line.
  }
}
