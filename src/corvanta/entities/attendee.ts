import { entity, one, text } from '../../lib/entity';

/** A guest for whom a resident buys a ticket. */
export const Attendee = entity({
  display: 'first_name',
  titled: true,
  fields: {
    first_name: text({ required: true, length: [1, 255] }),
    last_name: text({ required: true, length: [1, 255] }),
    event_id: one('Corvanta.Event', { label: 'Events', controlOptions: { empty: 'Select an Event' } }),
  },
  admin: { toldApartBy: ['last_name', 'event_id'] },
});
