import { entity, flag, many, one, text, whileOffered } from '../../../lib/entity';

/** A named group of accounts. Those in a group with `admin` set administer the site. */
export const Group = entity({
  display: 'name',
  fields: {
    name: text({ tip: 'The name for your group' }),
    default: flag({ initial: 0, tip: 'The default for your group' }),
    admin: flag({ initial: 0, tip: 'The admin for your group' }),
    system: flag({ initial: 0, tip: 'The system for your group' }),
    setting_id: one('Core.Setting', { required: whileOffered('Core'), message: 'Please select a Setting' }),
    users: many('Core.User', { filter: 'user_group_id', label: 'User' }),
  },
  local: {},
  admin: {
    columns: ['name', 'default', 'admin', 'system'],
    filters: ['name', 'users'],
    expand: [], // The list would bring every account of the site.
    editCancel: false,
  },
});
