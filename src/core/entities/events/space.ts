import { entity, many, number, one, text, whileOffered } from '../../../lib/entity';

/** A named quantity that belongs to an event, such as its seats or stalls. For administrators only. */
export const Space = entity({
  display: 'name',
  fields: {
    name: text(),
    quantity: number({ pattern: 'digits' }),
    space_types: many('Core.SpaceType', { required: whileOffered('Core'), label: 'Space Type' }),
    event_id: one('Core.Event', { required: whileOffered('Core') }),
  },
  local: { sequence: 80 },
  admin: { columns: ['name', 'quantity', 'space_types', 'event_id'], filters: ['space_types', 'event_id'], toldApartBy: ['event_id'] },
});
