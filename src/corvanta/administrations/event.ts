import type { AdminExtension } from '../../lib/admin';
import { listOf, recordOf } from '../../lib/data';
import { compareIds, isOn } from '../../lib/entity';
import { dropReminders, followPublishing, isOffered, scheduledPosts, updateReminder } from '../events/reminders';
import type { Property } from '../places';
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
    const isPublishing = isOn(event.get('is_published')) && !isOn(stored.get('is_published')) && !event.isTemplate;
    event.checks = isPublishing ? needsPicture : undefined;
  },
  /** The calendar of a portfolio, and residents who read how an event went, ask for the events that name their portfolio. */
  async beforeSave(event) {
    const before = opened.get(event.id) ?? recordOf('Corvanta.Event');
    switched[isOffered(event) === isOffered(before) ? 'delete' : 'add'](event);
    await leaveFormerPlace(event, before);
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

/**
 * The lists say where an event is offered: given to another property or portfolio, it would stay on the boards of the former one.
 * Who has changed the properties in the list has chosen for themselves.
 */
async function leaveFormerPlace(event: Event, before: Event) {
  const isMoved = (['property_id', 'portfolio_id'] as const).some(key => before.get(key) && !compareIds(before.get(key), event.get(key)));
  if (!isMoved || event.changedKeys().includes('propertys')) return;
  const [former, own] = await Promise.all([housesOf(before), housesOf(event)]);
  if (!own.length) return;
  const listed = event.related('propertys')?.models ?? [];
  const others = listed.filter(({ id }) => ![...former, ...own].some(house => compareIds(house.id, id)));
  event.set({ _propertys: listOf('Corvanta.Property', [...others, ...own]), portfolios: [] });
}

/** The property that an event belongs to, or those of its portfolio. */
async function housesOf(event: Event): Promise<readonly Property[]> {
  const [property, portfolio_id] = [event.related('property_id'), event.get('portfolio_id')];
  if (property || !portfolio_id) return property ? [property] : [];
  return (await listOf('Corvanta.Property').fetch({ where: { portfolio_id } })).models;
}
