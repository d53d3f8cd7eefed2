import { vi } from 'vitest';
import type { Outgoing } from '../../../platform/http';
import { connect } from '../transport';

export interface Call extends Outgoing {
  address: string;
  json: unknown;
  answer(body: unknown, init?: ResponseInit): void;
  drop(): void;
}

/** A connection on which the test decides when, and how, each request is answered. */
export function openLine() {
  const calls: Call[] = [];
  connect({
    session: { origin: () => '', headers: () => ({}) },
    send: (address, request) =>
      new Promise((resolve, reject) =>
        calls.push({
          ...request,
          address,
          get json() {
            return JSON.parse(String(request.body));
          },
          answer: (body, init) => resolve(new Response(typeof body === 'string' ? body : JSON.stringify(body), init)),
          drop: () => reject(new TypeError('Failed to fetch')),
        }),
      ),
  });
  return { calls, call: (position: number) => vi.waitUntil(() => calls[position], { interval: 1, timeout: 15_000 }) };
}
