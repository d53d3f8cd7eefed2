import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises';
import { createContext, Script } from 'node:vm';
import type { MiddlewareHandler } from 'hono';
import { Problem } from './problem';

// The server does one thing at a time, and whoever asks meanwhile waits. So long work is done in turns, and a request that works for
// too long at a stretch is refused. That is noticed between two statements or rows, and never within a step that nothing interrupts.
// These are the steps that somebody could make long, and what keeps each of them short:
//
//   reading JSON or a form              its values are counted first           http/requests.ts
//   writing out a response              its length is worked out first         records/limits.ts
//   putting accents in order            30 on a letter are enough              searchable
//   looking for a word in a long text   the first 100 letters of the word are  sql.ts
//   comparing texts to sort them        2,000 letters, or the first 100        records/limits.ts, records/order.ts
//   a regular expression                it goes through the text once          src/lib/text/markup.ts
//   ending the markup of a page         pasted pictures wait outside           core/pages
//   drawing a text or picture of a PDF  it is ended in its middle              inShortTurn
//   opening the outbox                  long letters are cut                   outbox/outbox.ts
//
// Passwords are checked beside all this, one by one, since packing the responses takes the same threads.

/** In ms. One turn is not enough for others to be answered before the next such work. */
const longWork = 50;

async function rest(time: number) {
  if (time > longWork) await pause(time / 10);
  await nextTurn(); // A pause may end before the request's turn does.
}

/** One step of a request. Reading, saving and sending megabytes takes long enough each: others are served in between. */
export async function inTurn<Result>(work: () => Result) {
  const start = performance.now();
  const result = work();
  const time = performance.now() - start;
  if (time > longWork) await rest(time);
  return result;
}

/** The pieces of a long response, with room for other requests between them. A reader that keeps up would otherwise leave none. */
export async function* takingTurns<Piece>(pieces: Iterable<Piece>) {
  let start = performance.now();
  for (const piece of pieces) {
    const time = performance.now() - start;
    yield piece;
    await rest(time);
    start = performance.now();
  }
}

interface Turn {
  start: number;
  used: NodeJS.CpuUsage;
}
const requests = new AsyncLocalStorage<{ longest: number; turn?: Turn } | undefined>();

/**
 * In ms of the processor's time. It is there for requests that mean harm. The slowest that people send in good faith, reading
 * documents with drawings and their markup, takes 0.7 s, and machines are four times slower.
 */
const longestTurn = 3000;

export class EndlessTurn extends Problem {
  constructor() {
    super(413, 'This takes too long to be done at once. Please try it with less.');
  }
}

export const limitTurns: MiddlewareHandler = (_, next) => hurried(longestTurn, next);

/**
 * Refuses a request that has worked for too long without a rest. The database asks before each statement, and for each row that it reads
 * for an answer. The server's own work has no limit.
 */
export function refuseEndlessTurn() {
  const request = requests.getStore();
  if (!request) return;
  if (!request.turn) {
    request.turn = { start: performance.now(), used: process.cpuUsage() };
    setImmediate(() => (request.turn = undefined));
  }
  const { start, used } = request.turn;
  if (performance.now() - start < request.longest) return;
  const { user, system } = process.cpuUsage(used); // On a busy machine most of the time is spent waiting.
  if ((user + system) / 1000 > request.longest) throw new EndlessTurn();
}

/** Node can end a script in its middle, but no function. */
const script = new Script('work()');
const surroundings: { work?: () => unknown } = createContext({});
/** In ms by the clock, since Node counts no other time here: on a busy machine most of it is spent waiting. */
const longestStep = 10_000;

/** One step that is ended wherever it stands when it takes too long. It must not use the database, which would be left half-way. */
export async function inShortTurn<Result>(work: () => Result): Promise<Result> {
  const start = performance.now();
  surroundings.work = work;
  try {
    return script.runInContext(surroundings, { timeout: longestStep });
  } catch (problem) {
    throw (problem as NodeJS.ErrnoException).code === 'ERR_SCRIPT_EXECUTION_TIMEOUT' ? new EndlessTurn() : problem;
  } finally {
    surroundings.work = undefined; // It holds on to megabytes.
    await rest(performance.now() - start);
  }
}

/** Runs work that is refused when it takes longer than so many ms without a rest. */
export const hurried = <Result>(longest: number, work: () => Result) => requests.run({ longest }, work);

/** Runs work without a time limit, because it must come to its end. */
export const unhurried = <Result>(work: () => Result) => requests.run(undefined, work);
