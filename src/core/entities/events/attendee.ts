import { entity, many, one, whileOffered } from '../../../lib/entity';

/** A user who takes part in events. */
export const Attendee = entity({
  display: 'user_id',
  fields: {
    user_id: one('Core.User', { far: false, pattern: 'digits', expand: 'user_id' }),
    events: many('Core.Event', { required: whileOffered('Core') }),
  },
  access: { read: ['self'] },
  local: { sequence: 20 },
  admin: { columns: ['user_id', 'events'], filters: ['events'] },
});
