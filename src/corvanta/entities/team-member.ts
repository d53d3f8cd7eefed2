/*
 * Declares a member of staff who works for a portfolio, at some of its properties or none.
 */
import { entity, many, one, text } from '../../lib/entity';
import { ownAccount, person } from '../shared-fields';

/**
 * The portfolio is required as soon as one property is chosen: `propertys` of length 1 gives true,
 * while an empty or absent list gives false.
 */
export const TeamMember = entity({
  display: 'member_name',
  fields: {
    ...person,
    roletitle: text({ label: 'Role title' }),
    events: many('Corvanta.Event', { far: false, label: 'Event' }),
    posts: many('Corvanta.Post', { far: false, label: 'Post' }),
    // A property's team is asked for by its portfolio: somebody without one would work there unseen.
    portfolio_id: one('Corvanta.Portfolio', { required: ({ propertys }) => !!propertys?.length }),
    propertys: many('Corvanta.Property', { label: 'Property' }),
    roles: many('Corvanta.Role', { label: 'Role' }),
  },
  access: {
    read: ['self', 'propertyStaff', { employee: ['member_name', 'portfolio_id'] }],
    write: { propertyStaff: 'all', self: ownAccount },
  },
  admin: { member: true },
});
