let moments = 0;

/** Each is later than the one before, which a clock does not promise. */
export const moment = () => ++moments;

/** Of overlapping requests only the newest counts, whether it succeeds or fails. */
export class Reads {
  private turn = 0;
  private newest?: Promise<unknown>;

  /** Answers whether the answer was taken. One that is overtaken ends with the newer: its caller goes on to read the values. */
  async run<Answer>(asking: Promise<Answer>, take: (answer: Answer) => void) {
    const turn = ++this.turn;
    const own = Promise.allSettled([asking]).then(async ([outcome]) => {
      if (turn !== this.turn) return Promise.allSettled([this.newest]).then(() => false);
      if (outcome.status === 'rejected') throw outcome.reason;
      take(outcome.value);
      return true;
    });
    this.newest = own;
    return own;
  }

  /** No answer that is still to come counts. */
  drop() {
    this.turn++;
    this.newest = undefined;
  }
}

/** One after the other: side by side a new record would be stored twice, and the older values could arrive last. */
export class Writes {
  private last?: Promise<unknown>;

  async run<Result>(write: () => Promise<Result>) {
    const own = this.last ? this.last.then(write) : write();
    const ended = (this.last = Promise.allSettled([own]));
    await ended;
    if (this.last === ended) this.last = undefined;
    return own;
  }
}
