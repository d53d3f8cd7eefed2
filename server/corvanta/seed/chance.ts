/** Dice that fall the same way on every machine, so that a test or a demonstration always finds the same world. */
export class Chance {
  constructor(private state: number) {}

  /** From 0 up to, but never, 1. */
  next() {
    this.state = (Math.imul(this.state, 1_664_525) + 1_013_904_223) >>> 0;
    return this.state / 2 ** 32;
  }

  happens(likelihood: number) {
    return this.next() < likelihood;
  }

  between(least: number, most: number) {
    return least + Math.floor(this.next() * (most - least + 1));
  }

  pick<T>(choices: readonly T[]) {
    return choices[this.between(0, choices.length - 1)]!;
  }

  /** So many different ones, or all when there are fewer. */
  some<T>(choices: readonly T[], count: number) {
    const picked = new Set<T>();
    while (picked.size < Math.min(count, choices.length)) picked.add(this.pick(choices));
    return [...picked];
  }

  /** Each key as often as its weight says. */
  weighted<K extends string>(weights: { readonly [key in K]: number }) {
    const entries = Object.entries<number>(weights);
    let left = this.next() * entries.reduce((sum, [, weight]) => sum + weight, 0);
    return entries.find(([, weight]) => (left -= weight) < 0)![0] as K; // Object.entries forgets the type of the keys.
  }
}
