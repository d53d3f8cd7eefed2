import { Aborted } from '../data';

/** For how long a change that was on its way may still be answered. */
const lastAnswer = 10_000;

/** Ends a sync: what it reads at once, but no change that the server may have already. Sent again, that might be stored twice. */
export class CutOff {
  private readonly now = new AbortController();
  private readonly later = new AbortController();
  readonly reading = this.now.signal;
  readonly writing = this.later.signal;

  abort() {
    this.now.abort();
    setTimeout(() => this.later.abort(), lastAnswer);
  }

  throwIfAborted() {
    if (this.reading.aborted) throw new Aborted();
  }
}
