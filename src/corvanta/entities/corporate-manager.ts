import { entity, many } from '../../lib/entity';
import { person } from '../shared-fields';

/** Head office: looks after every portfolio. */
export const CorporateManager = entity({
  display: 'member_name',
  fields: {
    ...person,
    // Links of their own: choosing here must not change who made a post or an event.
    has_postss: many('Corvanta.Post', { far: false, label: 'Has posts' }),
    has_events: many('Corvanta.Event', { far: false, label: 'Has event' }),
  },
  access: { read: ['self', 'corporate', { employee: ['member_name'] }], write: { corporate: 'all' } },
  admin: { member: true },
});
