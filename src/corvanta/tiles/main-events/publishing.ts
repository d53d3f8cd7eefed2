import { renewDeadline } from '../../events/dates';
import { shrinkFeatureImage } from '../../posts';
import type { Event } from '../../records';
import { needsPicture } from '../../values';
import { saveEvent } from './saving';

/** Stores a working copy with its picture. The event takes the values once the server has agreed. */
export async function saveDetails(event: Event, draft: Event) {
  await shrinkFeatureImage(draft);
  event.take(await saveEvent(draft));
}

export function publish(event: Event, draft: Event) {
  renewDeadline(draft);
  return savePublished(event, draft, 1);
}

export const unpublish = (event: Event, draft: Event) => savePublished(event, draft, 0);

async function savePublished(event: Event, draft: Event, is_published: 0 | 1) {
  const before = draft.get('is_published');
  draft.set({ is_published }).checks = is_published ? needsPicture : undefined;
  try {
    await saveDetails(event, draft);
  } catch (problem) {
    // Or the next plain save would do what has just been refused.
    draft.set({ is_published: before }, { fromServer: true });
    throw problem;
  } finally {
    draft.checks = undefined;
  }
}
