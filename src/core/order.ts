import { Refused } from '../lib/data';

/**
 * Refuses to store a list in a new order when somebody else has moved its members since it was last seen: that would be undone without a word.
 * What has been added or deleted since does no harm. `present` are all lists as they are now.
 */
export function refuseOutdated(seen: readonly number[], present: readonly (readonly number[])[]) {
  const left = seen.filter(id => present.some(list => list.includes(id))).join();
  if (!left || present.some(list => list.filter(id => seen.includes(id)).join() === left)) return;
  throw new Refused(409, { message: 'Somebody else has changed the order meanwhile. It is shown now: please move this again.' });
}
