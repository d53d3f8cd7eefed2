import { entity, secret, text } from '../../lib/entity';

/** The product's own login. Its answer brings the member's records as a resident or as staff. */
export const UserLogin = entity({
  stored: false,
  urls: { front: '/feature/corvanta/corvanta/login', admin: '/admin/corvanta/corvanta/login' },
  fields: {
    site: text(),
    email: text({ required: true }),
    password: secret({ required: true }),
  },
});
