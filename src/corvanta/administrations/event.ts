import type { AdminExtension } from '../../lib/admin';
import { listOf, recordOf } from '../../lib/data';
import { compareIds } from '../../lib/entity';
import { updateReminder } from '../events/reminders';
import type { Event } from '../records';

/** The events as they were when their forms were opened. */
const opened = new Map<Event['id'], Event>();

export default {
  beforeForm: event => opened.set(event.id, event.copy()),
  /** The calendar of a portfolio, and residents who read how an event went, ask for the events that name their portfolio. */
  beforeSave(event) {
    leaveFormerProperty(event, opened.get(event.id));
    const properties = [event.related('property_id'), ...(event.related('propertys')?.models ?? [])];
    const portfolios = properties.flatMap(property => property?.get('portfolio_id') ?? []);
    event.set({ portfolios: [...new Set([...(event.get('portfolios') ?? []), ...portfolios])] });
  },
  /** Residents are reminded of the event as it is now, wherever it was changed. */
  afterSave(event) {
    void updateReminder(event, opened.get(event.id) ?? recordOf('Corvanta.Event'));
  },
} satisfies AdminExtension<Event>;

/** The lists say where an event is offered: given to another property, it would stay on the board of the former one. */
function leaveFormerProperty(event: Event, before?: Event) {
  const [former, property] = [before?.related('property_id'), event.related('property_id')];
  if (!former || !property || compareIds(former.id, property.id) || event.changedKeys().includes('propertys')) return;
  const others = event.related('propertys')?.models.filter(({ id }) => !compareIds(id, former.id)) ?? [];
  event.set({
    _propertys: listOf('Corvanta.Property', [...others, property]),
    portfolios: event.get('portfolios')?.filter(id => !compareIds(id, former.get('portfolio_id'))),
  });
}
