import { Failure } from '../../../platform/database';
import type { Store } from './store';

export type Call = readonly [operation: keyof Store, ...given: unknown[]];
/** An error loses its class between threads, so a `Failure` travels as its status. */
export type Outcome = { answer: unknown } | { message: string; status?: number };

/** A long text travels as a blob, which is not copied between threads. */
export const unpacked = async ([operation, ...given]: Call): Promise<Call> => [
  operation,
  ...(await Promise.all(given.map(one => (one instanceof Blob ? one.text() : one)))),
];

export function perform(store: Store, [operation, ...given]: Call): Outcome {
  try {
    return { answer: Reflect.apply(store[operation], store, given) };
  } catch (problem) {
    return failed(problem);
  }
}

export const failed = (problem: unknown): Outcome =>
  problem instanceof Failure ? { message: problem.message, status: problem.status } : { message: String(problem) };
