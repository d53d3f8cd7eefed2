import type { DatabaseFile } from '../../platform/database';
import { Aborted, Refused } from '../data';
import type { Call, Outcome } from './tables/calls';
import type { Store } from './tables/store';

/** The operations of the store, done in another thread. */
export type Tables = { [Name in keyof Store]: (...given: Packed<Parameters<Store[Name]>>) => Promise<ReturnType<Store[Name]>> };
type Packed<Given> = { [At in keyof Given]: Given[At] extends string ? string | Blob : Given[At] };

export interface Connection {
  tables: Tables;
  /** Lets go of the file. What is asked afterwards is aborted. */
  close(): void;
}

/** Starts a worker for this file. It answers in the order in which it was asked; one whose script does not run answers nothing. */
export function connectTo(file: DatabaseFile): Connection {
  const worker = new Worker(new URL('./tables/worker.ts', import.meta.url), { type: 'module' });
  const waiting: { resolve(outcomes: Outcome[]): void; reject(problem: Error): void }[] = [];
  let ending: Error | undefined;

  function end(reason: Error) {
    ending ??= reason;
    worker.terminate();
    for (const { reject } of waiting.splice(0)) reject(ending);
  }
  worker.addEventListener('message', ({ data }) => waiting.shift()?.resolve(data));
  worker.addEventListener('error', event => {
    event.preventDefault(); // Whoever is waiting tells it, in better words than the page would.
    end(new Error(`The worker of ${file.name} has failed: ${event.message ?? 'its script did not load'}`));
  });
  worker.postMessage(file);

  const tables = remote(
    calls =>
      new Promise((resolve, reject) => {
        if (ending) return reject(ending);
        waiting.push({ resolve, reject });
        worker.postMessage(calls);
      }),
  );
  return { tables, close: () => end(new Aborted()) };
}

/** Calls made together travel together: a message between threads costs more than reading a record. */
export function remote(post: (calls: Call[]) => Promise<Outcome[]>) {
  let gathered: { call: Call; resolve(answer: unknown): void; reject(problem: unknown): void }[] = [];

  function sendAll() {
    const sent = gathered;
    gathered = [];
    post(sent.map(({ call }) => call)).then(
      outcomes =>
        sent.forEach(({ resolve, reject }, position) => {
          const outcome = outcomes[position]!;
          if ('answer' in outcome) resolve(outcome.answer);
          else reject(errorOf(outcome));
        }),
      problem => sent.forEach(({ reject }) => reject(problem)),
    );
  }
  const ask = (...call: Call) =>
    new Promise((resolve, reject) => {
      if (!gathered.length) queueMicrotask(sendAll);
      gathered.push({ call, resolve, reject });
    });
  return new Proxy({} as Tables, {
    // A promise that is given this would take it for another promise.
    get: (_, operation: keyof Store | 'then') => (operation === 'then' ? undefined : (...given: unknown[]) => ask(operation, ...given)),
  });
}

const errorOf = ({ message, status }: { message: string; status?: number }) =>
  status ? new Refused(status, { message }) : new Error(message);
