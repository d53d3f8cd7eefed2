import { NotReached } from './refused';
import type { RequestOptions } from './transport';

/** Waits for some work, but not longer than this: then there is no answer. */
export const within = <Answer>(milliseconds: number, work: Answer): Promise<Awaited<Answer> | undefined> =>
  Promise.race([work, new Promise<undefined>(resolve => setTimeout(resolve, milliseconds))]);

/** The options of a request that is given up once nothing of it has moved for this long. Nothing of it reaches the server later. */
export function patient(milliseconds: number): Pick<RequestOptions, 'signal' | 'onProgress'> {
  const waiting = new AbortController();
  let timer: ReturnType<typeof setTimeout>;
  const onProgress = () => {
    clearTimeout(timer);
    timer = setTimeout(() => waiting.abort(new NotReached()), milliseconds);
  };
  onProgress();
  return { signal: waiting.signal, onProgress };
}
