import { vi } from 'vitest';
import type { Outgoing } from '../../../platform/http';
import { connect } from '../transport';

export interface Call extends Outgoing {
  address: string;
  json: unknown;
  answer(body: unknown, init?: ResponseInit): void;
  drop(): void;
  /** Some of the answer has come. */
  move(): void;
}

/** A connection on which the test decides when, and how, each request is answered. */
export function openLine() {
  const calls: Call[] = [];
  connect({
    session: { origin: () => '', headers: () => ({}) },
    send: (address, request, report) =>
      new Promise((resolve, reject) => {
        request.signal?.addEventListener('abort', () => reject(new TypeError('Aborted')));
        calls.push({
          ...request,
          address,
          get json() {
            return JSON.parse(String(request.body));
          },
          answer: (body, init) => resolve(new Response(typeof body === 'string' ? body : JSON.stringify(body), init)),
          drop: () => reject(new TypeError('Failed to fetch')),
          move: () => report?.({ direction: 'download', loaded: 1, total: 0 }),
        });
      }),
  });
  const call = (position: number) => vi.waitUntil(() => calls[position], { interval: 1, timeout: 15_000 });
  /** The save of a stored record. The server is first asked how it has that record now: this is the answer. */
  async function saveOver(present: unknown, position = 0) {
    (await call(position)).answer(present);
    return call(position + 1);
  }
  return { calls, call, saveOver };
}
