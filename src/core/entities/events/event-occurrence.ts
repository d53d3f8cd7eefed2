import { choice, entity, one, whileOffered } from '../../../lib/entity';
import { spanChecks, spanFields } from '../../events/span';
import { occurrenceStatusEnum } from '../../values';

/** One dated instance of an event. The client never works one out from a pattern. */
export const EventOccurrence = entity({
  display: 'start_date',
  fields: {
    ...spanFields,
    status: choice(occurrenceStatusEnum, { initial: 'created' }),
    event_id: one('Core.Event', { required: whileOffered('Core') }),
  },
  checks: spanChecks,
  access: { read: ['publicCalendar'] },
  local: { sequence: 70 },
  admin: {
    // The event's full name has a date, which is that of its first day.
    columns: [{ key: 'event_id.name', label: 'Event' }, 'start_date', 'start_time', 'status'],
    filters: ['event_id'],
    toldApartBy: ['event_id.name', 'start_time'],
  },
});
