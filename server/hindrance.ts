/** Keeps the server from starting until a person has mended it. Its text says how; the lines of code around it would help nobody. */
export class Hindrance extends Error {
  constructor(message: string) {
    super(message);
    this.stack = message;
  }
}

/** What each failure means to that person, by what the failure says of itself. */
export type Meanings = readonly (readonly [sign: RegExp, meaning: string])[];

/** The hindrance that a failure means, or else the failure itself. */
export function hindranceIn(failure: unknown, meanings: Meanings) {
  const meaning = meanings.find(([sign]) => sign.test(String(failure)))?.[1];
  return meaning ? new Hindrance(meaning) : failure;
}
