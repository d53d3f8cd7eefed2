let moments = 0;

/** A counter in place of a time: each moment is later than the one before, which a clock does not promise. */
export const moment = () => ++moments;

/** As the moment when an answer was asked for: whatever was changed here counts as newer, and stays. */
export const beforeAnyChange = 1;

/** The reads of one record or list. Of overlapping ones only the newest counts, whether it succeeds or fails. */
export class Reads {
  private turn = 0;
  private newest?: Promise<any>; // Each read gives something else.

  /**
   * Resolves with the response. An overtaken read ends as the newer one does, since its caller goes on to use the values: `take` and
   * `fail` are called for the newest alone.
   */
  async run<Answer>(asking: Promise<Answer>, take: (answer: Answer) => void, fail?: (problem: unknown) => void) {
    const turn = ++this.turn;
    const own = Promise.allSettled([asking]).then(async ([outcome]) => {
      if (turn !== this.turn) return this.newest ?? asking.catch(() => undefined);
      try {
        if (outcome.status === 'rejected') throw outcome.reason;
        take(outcome.value);
        return outcome.value;
      } catch (problem) {
        fail?.(problem);
        throw problem;
      }
    });
    this.newest = own;
    return own;
  }

  /** Ignores every response that is still to come. */
  drop() {
    this.turn++;
    this.newest = undefined;
  }
}

/** Runs one piece of work after the other, also when the one before has failed. */
export class Queue {
  private last?: Promise<unknown>;

  async run<Result>(work: () => Result | Promise<Result>) {
    const own = this.last ? this.last.then(work) : work();
    const ended = (this.last = Promise.allSettled([own]));
    await ended;
    if (this.last === ended) this.last = undefined;
    return own;
  }
}
