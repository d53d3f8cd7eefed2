/** Keeps the server from starting until a person has mended it. Its text says how; the lines of code around it would help nobody. */
export class Hindrance extends Error {
  constructor(message: string) {
    super(message);
    this.stack = message;
  }
}

/** What to tell that person, by a sign in the text of the failure. */
type Meanings = readonly (readonly [sign: RegExp, meaning: string])[];

/** The hindrance that a failure means, or else the failure itself. */
export function hindranceIn(failure: unknown, meanings: Meanings) {
  const meaning = meanings.find(([sign]) => sign.test(String(failure)))?.[1];
  return meaning ? new Hindrance(meaning) : failure;
}
