import { Failure } from '../../../platform/database';
import type { Store } from './store';

export type Call = readonly [operation: keyof Store, ...given: unknown[]];
/** An error loses its class between threads, so a `Failure` travels as its status. */
export type Outcome = { answer: unknown } | { message: string; status?: number };

/** A long text travels as a blob, which is not copied between threads. */
export async function unpacked(calls: readonly Call[]) {
  const texts = new Map<unknown, string>();
  for (const blob of calls.flat().filter(given => given instanceof Blob)) texts.set(blob, await blob.text());
  return calls.map(([operation, ...given]): Call => [operation, ...given.map(one => texts.get(one) ?? one)]);
}

/** A call that fails does not stop the next. */
export const perform = (store: Store, calls: readonly Call[]) =>
  calls.map(([operation, ...given]): Outcome => {
    try {
      return { answer: Reflect.apply(store[operation], store, given) };
    } catch (problem) {
      return failed(problem);
    }
  });

export const failed = (problem: unknown): Outcome =>
  problem instanceof Failure ? { message: problem.message, status: problem.status } : { message: String(problem) };
