import { choice, date, entity, many, number, one } from '../../../lib/entity';
import { recurringTypes } from '../../values';

/** How an event repeats. Only a description: the server makes the occurrences. */
export const RecurringPattern = entity({
  display: 'recurring_type',
  unique: { event_id: { says: 'is the pattern of this event' } },
  titled: true,
  fields: {
    recurring_type: choice(recurringTypes, {
      required: true,
      controlOptions: { empty: 'Select a recurring type' },
    }),
    interval: number({ pattern: 'digits', min: 1 }),
    count: number({ pattern: 'digits', min: 1 }),
    until: date({ dayFirst: true }),
    recurring_bys: many('Core.RecurringBy', { owned: true, label: 'Recurring By' }),
    event_id: one('Core.Event', { far: 'recurring_pattern_id' }),
  },
  access: { read: ['publicCalendar'] },
  local: { sequence: 50 },
  admin: {
    columns: ['event_id', 'recurring_type', 'interval', 'count', 'until'],
    filters: ['recurring_bys', 'event_id'],
    expand: ['recurring_bys', 'event_id'],
    requires: ['event_id'],
    toldApartBy: ['event_id'],
  },
});
