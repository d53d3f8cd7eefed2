import type { AdminExtension } from '../../lib/admin';
import { updateReminder } from '../events/reminders';
import type { Event } from '../records';

/** The events as they were when their forms were opened. */
const opened = new Map<Event['id'], Event>();

export default {
  beforeForm: event => opened.set(event.id, event.copy()),
  /** The calendar of a portfolio, and residents who read how an event went, ask for the events that name their portfolio. */
  beforeSave(event) {
    const properties = [event.related('property_id'), ...(event.related('propertys')?.models ?? [])];
    const portfolios = properties.flatMap(property => property?.get('portfolio_id') ?? []);
    event.set({ portfolios: [...new Set([...(event.get('portfolios') ?? []), ...portfolios])] });
  },
  /** Residents are reminded of the event as it is now, wherever it was changed. */
  afterSave(event, kind) {
    if (kind === 'edit') void updateReminder(event, opened.get(event.id)!);
  },
} satisfies AdminExtension<Event>;
