import { entity, text } from '../../lib/entity';

/** A site of the outside housing system. Properties name it by its subdomain. */
export const StarrezDatabase = entity({
  label: 'StarRez Database',
  display: 'subdomain',
  fields: {
    subdomain: text({ required: true }),
    token: text({ required: true, secret: 'here' }),
  },
  access: { read: ['employee'] },
  admin: { filters: [] },
});
