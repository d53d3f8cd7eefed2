/*
 * Describes a named calendar that gathers events and belongs to a property, required under the
 * whileOffered condition.
 */
import { entity, many, one, text, whileOffered } from '../../lib/entity';

export const Calendar = entity({
  display: 'name',
  fields: {
    name: text({ tip: 'The name for your calendar' }),
    has_events: many('Corvanta.Event', { label: 'Has event' }),
    property_id: one('Corvanta.Property', { required: whileOffered('Corvanta') }),
  },
});
