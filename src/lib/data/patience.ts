/** Waits for some work, but not longer than this: then there is no answer. */
export const within = <Answer>(milliseconds: number, work: Answer): Promise<Awaited<Answer> | undefined> =>
  Promise.race([work, new Promise<undefined>(resolve => setTimeout(resolve, milliseconds))]);
