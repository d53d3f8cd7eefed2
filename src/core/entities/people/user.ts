import { datetime, entity, flag, many, one, secret, text } from '../../../lib/entity';

/** The account that a person signs in with. */
export const User = entity({
  display: 'email',
  urls: { front: '/feature/users/api', admin: '/admin/users/api' },
  fields: {
    email: text({ required: true, pattern: 'email' }),
    password: secret(),
    exported: flag({ initial: 0 }),
    logged_in: datetime({ label: 'Last signed in' }),
    facebook_id: text({ label: 'Facebook id' }),
    linkedin_id: text({ label: 'LinkedIn id' }),
    active: flag({ initial: 0 }),
    accepted_eula: flag({ initial: 0, label: 'Accepted the terms of use' }),
    reset_password_next_login: flag({ initial: 0, label: 'Reset password at next login' }),
    member_id: one('Core.Member', { far: 'user_id' }),
    groups: many('Core.Group', { filter: 'group_user_id' }),
  },
  access: { read: ['self'], write: { self: ['email', 'password', 'accepted_eula'] } },
  local: {},
  admin: {
    columns: ['email', 'active', 'logged_in'],
    filters: ['email', 'facebook_id', 'linkedin_id', 'groups'],
    editCancel: false,
  },
});
