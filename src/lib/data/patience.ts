import { NotReached } from './refused';
import type { RequestOptions } from './transport';

/** Waits for some work, but not longer than this: then there is no answer. */
export const within = <Answer>(milliseconds: number, work: Answer): Promise<Awaited<Answer> | undefined> =>
  Promise.race([work, new Promise<undefined>(resolve => setTimeout(resolve, milliseconds))]);

/** A pause of half this time to all of it: the phones that a server has dropped at one moment must not come back at one. */
export const scattered = (milliseconds: number) => milliseconds * (1 - Math.random() / 2);

/**
 * The options of a request for which somebody waits who can go on without it: it is given up once nothing of it has moved for half a minute.
 * Nothing of it reaches the server later. All others may take ten minutes, as long as a server may need for an answer.
 */
export function patient(milliseconds = 30_000): Pick<RequestOptions, 'signal' | 'onProgress'> {
  const waiting = new AbortController();
  let timer: ReturnType<typeof setTimeout>;
  const onProgress = () => {
    clearTimeout(timer);
    timer = setTimeout(() => waiting.abort(new NotReached()), milliseconds);
  };
  onProgress();
  return { signal: waiting.signal, onProgress };
}

/** The options of a request without a spinner: its screen shows the shape of what comes, or goes on with what is there. */
export const quietly = { suppressSpinner: true };

/** The same for what people can go on without. Behind a line that hangs, they soon read that it did not come. */
export const briefly = () => ({ ...quietly, ...patient() });
