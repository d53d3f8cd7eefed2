import type { AdminExtension } from '../../lib/admin';
import { isOn } from '../../lib/entity';
import { dropReminders, followPublishing, scheduledPosts, updateReminder } from '../events/reminders';
import { shrinkFeatureImage } from '../posts';
import type { Event } from '../records';
import { needsPicture } from '../values';

/** The events as they were when their forms were opened. */
const opened = new Map<Event['id'], Event>();
/** The events that an administrator publishes or withdraws. Once they are saved, it may as well have been a colleague. */
const switched = new WeakSet<Event>();

export default {
  beforeForm: event => opened.set(event.id, event.copy()),
  /** Its reminder is a post, which must have a picture. */
  async beforeCheck(event, stored) {
    await shrinkFeatureImage(event);
    const losesPicture = stored.get('feature_image') && !event.get('feature_image');
    event.checks = event.isOffered && (losesPicture || !isOn(stored.get('is_published'))) ? needsPicture : undefined;
  },
  /** The calendar of a portfolio, and residents who read how an event went, ask for the events that name their portfolio. */
  beforeSave(event) {
    const wasOffered = !!opened.get(event.id)?.isOffered;
    switched[event.isOffered === wasOffered ? 'delete' : 'add'](event);
    const properties = [event.related('property_id'), ...(event.related('propertys')?.models ?? [])];
    const portfolios = properties.flatMap(property => property?.get('portfolio_id') ?? []);
    event.set({ portfolios: [...new Set([...(event.get('portfolios') ?? []), ...portfolios])] });
  },
  /** Residents are reminded of the event as it is now, wherever it was changed. */
  afterSave: event => (switched.has(event) ? followPublishing(event) : updateReminder(event, opened.get(event.id) ?? event)),
  /** Not every server deletes them with their event, and residents would still be reminded of it. */
  async beforeDelete(events) {
    const reminders = await Promise.all(events.map(scheduledPosts));
    return () => dropReminders(reminders.flat());
  },
} satisfies AdminExtension<Event>;
