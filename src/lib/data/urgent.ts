import { Refused } from './refused';

const urgent = new Set<Promise<unknown>>();
let reads = new AbortController();

/**
 * A browser has six connections to a server. Where that one has too much to do, as after a notice to thousands of phones, what is only to be
 * read or seen holds all of them, and a call for help would not even leave. So reads and pictures make way for it, and are sent again after it.
 */
export function first<Answer>(request: Promise<Answer>) {
  urgent.add(request);
  reads.abort();
  reads = new AbortController();
  for (const picture of globalThis.document?.images ?? []) if (!picture.complete) void loadLater(picture);
  return request.finally(() => urgent.delete(request));
}

export async function makingWay<Answer>(signal: AbortSignal | undefined, read: (signal: AbortSignal) => Promise<Answer>) {
  for (;;) {
    while (urgent.size) await theirEnd();
    const cutOff = reads.signal;
    try {
      return await read(AbortSignal.any(signal ? [signal, cutOff] : [cutOff]));
    } catch (problem) {
      if (signal?.aborted || !cutOff.aborted) throw problem;
    }
  }
}

async function loadLater(picture: HTMLImageElement) {
  const { src } = picture;
  picture.removeAttribute('src');
  while (urgent.size) await theirEnd();
  if (!picture.hasAttribute('src')) picture.src = src;
}

/** Of what is urgent now. What it has read may be saved next: nothing else should come between the two. */
async function theirEnd() {
  await Promise.allSettled(urgent);
  await new Promise(next => setTimeout(next, 300));
}

/** In ms. Each is up to half as long again: thousands who answer one question must not come back together. */
const pauses = [1000, 2000, 4000];

/** A server that turns away much of what comes takes one of the next tries. Nobody in need should have to press again and again. */
export async function insisting<Answer>(attempt: () => Promise<Answer>) {
  for (const pause of pauses) {
    try {
      return await attempt();
    } catch (problem) {
      if (!isBusy(problem)) throw problem;
    }
    await new Promise(next => setTimeout(next, pause * (1 + Math.random() / 2)));
  }
  return attempt();
}

const isBusy = (problem: unknown) => problem instanceof Refused && [429, 503].includes(problem.status);
