import { isEmpty, isOn, momentOf } from '../../../lib/entity';
import type { Event, Post } from '../../records';
import type { StreamEntry } from '../../views';

/** What is still of interest, in the order given: the posts, then the finished events that were changed within a week. */
export function currentEntries(posts: readonly Post[], events: readonly Event[], now = new Date()): StreamEntry[] {
  const cutoff = new Date(now);
  cutoff.setDate(now.getDate() - 7);
  return [
    ...posts.filter(post => isCurrent(post, now, cutoff)).map(post => ({ post })),
    ...events.filter(event => isAfter(event.get('modified'), cutoff)).map(event => ({ event })),
  ];
}

function isCurrent(post: Post, now: Date, cutoff: Date) {
  const [type, scheduled] = [post.attributes.type, post.attributes.is_scheduled]; // `get` would fill in what the server left out.
  if (type === 'alert') return true;
  if ((type !== 'ad' && type !== 'notice') || isEmpty(scheduled)) return false;
  if (isOn(scheduled)) return isAfter(post.get('end_date')?.slice(0, 16), now);
  return type === 'ad' || isAfter(post.get('modified'), cutoff);
}

const isAfter = (stamp: unknown, moment: Date) => Number(momentOf(stamp)) > +moment;
