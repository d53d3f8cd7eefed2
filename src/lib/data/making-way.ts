/** The requests that go before all others. */
export const urgent = new Set<Promise<unknown>>();
let reads = new AbortController();

/** What is being read is sent again by itself, once nothing urgent is on its way. */
export function cutOffReads() {
  reads.abort();
  reads = new AbortController();
}

export async function makingWay<Answer>(signal: AbortSignal | undefined, read: (signal: AbortSignal) => Promise<Answer>) {
  for (;;) {
    if (urgent.size) await nothingUrgent(); // Else it goes out at once.
    const cutOff = reads.signal;
    try {
      return await read(AbortSignal.any(signal ? [signal, cutOff] : [cutOff]));
    } catch (problem) {
      if (signal?.aborted || !cutOff.aborted) throw problem;
    }
  }
}

/** What an urgent request has read may be saved next: nothing else should come between the two. */
export async function nothingUrgent() {
  while (urgent.size) {
    await Promise.allSettled(urgent);
    await new Promise(next => setTimeout(next, 300));
  }
}
