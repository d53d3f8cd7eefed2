/*
 * Declares a property manager as a person with two separate ties to portfolios. Each tie is the
 * far side of its own field on Portfolio, `property_manager_id` and `general_manager_id`, so both
 * ends must be renamed together.
 */
import { entity, many } from '../../lib/entity';
import { ownAccount, person } from '../shared-fields';

export const PropertyManager = entity({
  display: 'member_name',
  fields: {
    ...person,
    manages_portfolios: many('Corvanta.Portfolio', { label: 'Manages portfolio' }),
    general_managers: many('Corvanta.Portfolio', { label: 'General manager' }),
    has_postss: many('Corvanta.Post', { far: false, label: 'Has posts' }),
    has_events: many('Corvanta.Event', { far: false, label: 'Has event' }),
  },
  access: { read: ['self', 'corporate', { employee: ['member_name'] }], write: { corporate: 'all', self: ownAccount } },
  admin: { member: true },
});
