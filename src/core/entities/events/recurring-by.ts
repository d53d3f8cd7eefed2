import { entity, number, one, whileOffered } from '../../../lib/entity';

/** A number that narrows a recurring pattern. What it selects is the server's to say. For administrators only. */
export const RecurringBy = entity({
  plural: 'Recurring Bys',
  display: 'value',
  titled: true,
  fields: {
    value: number({ pattern: 'digits' }),
    recurring_pattern_id: one('Core.RecurringPattern', {
      required: whileOffered('Core'),
      message: 'Please select a RecurringPattern',
    }),
  },
  local: { sequence: 60 },
  admin: {
    columns: ['value', 'recurring_pattern_id'],
    expand: ['recurring_pattern_id', 'recurring_pattern_id.event_id'], // "Weekly" alone could be the pattern of any event.
    toldApartBy: ['recurring_pattern_id'],
  },
});
