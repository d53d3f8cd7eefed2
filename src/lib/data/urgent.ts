import { cutOffReads, nothingUrgent, urgent } from './making-way';
import { scattered } from './patience';
import { Refused } from './refused';

/**
 * The option `urgent` of a request. It comes with the questions that need it, not with the first script.
 * A browser has six connections to a server. Where that one has too much to do, as after a notice to thousands of phones, what is only to be
 * read or seen holds all of them, and a call for help would not even leave. So reads and pictures make way for it, and are sent again after it.
 */
export function urgently<Answer>(attempt: () => Promise<Answer>, stopped: Promise<never>) {
  const request = Promise.race([insisting(attempt), stopped]);
  urgent.add(request);
  cutOffReads();
  for (const picture of globalThis.document?.images ?? []) if (!picture.complete) void loadLater(picture);
  return request.finally(() => urgent.delete(request));
}

async function loadLater(picture: HTMLImageElement) {
  const { src } = picture;
  picture.removeAttribute('src');
  await nothingUrgent();
  if (!picture.hasAttribute('src')) picture.src = src;
}

/** In ms, before they are scattered. */
const pauses = [1500, 3000, 6000];

/** A server that turns away much of what comes takes one of the next tries. Nobody in need should have to press again and again. */
async function insisting<Answer>(attempt: () => Promise<Answer>) {
  for (const pause of pauses) {
    try {
      return await attempt();
    } catch (problem) {
      if (!isBusy(problem)) throw problem;
    }
    await new Promise(next => setTimeout(next, scattered(pause)));
  }
  return attempt();
}

const isBusy = (problem: unknown) => problem instanceof Refused && [429, 503].includes(problem.status);
