/*
 * Declares a role that team members hold at one property, with flags for viewing and for changing
 * events.
 */
import { entity, flag, many, one, text, whileOffered } from '../../lib/entity';

/**
 * Both flags start at 0, so a new role grants neither. The property tells apart roles of the same
 * name.
 */
export const Role = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 128], tip: false }),
    can_view_events: flag({ initial: 0, required: true, tip: 'The can view events for your role' }),
    can_change_events: flag({ initial: 0, required: true, tip: false }),
    has_roles: many('Corvanta.TeamMember', { label: 'Has role', required: whileOffered('Corvanta') }),
    property_id: one('Corvanta.Property', { required: whileOffered('Corvanta') }),
  },
  access: { read: ['propertyStaff', 'ownProperty'], write: { corporate: 'all' } },
  admin: { toldApartBy: ['property_id'] },
});
