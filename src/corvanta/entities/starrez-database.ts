import { entity, secret, text } from '../../lib/entity';

/** A site of the outside housing system. Properties name it by its subdomain. */
export const StarrezDatabase = entity({
  label: 'StarRez Database',
  display: 'subdomain',
  fields: {
    subdomain: text({ required: true }),
    token: secret({ required: true }),
  },
  access: { read: ['employee'] },
  admin: { filters: [] },
});
