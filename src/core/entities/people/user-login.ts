import { entity, secret, text } from '../../../lib/entity';

/** What somebody sends to log in. The providers and the two-factor step add their proofs to it. */
export const UserLogin = entity({
  stored: false,
  urls: { front: '/feature/core/core/login', admin: '/admin/core/core/login' },
  fields: {
    site: text(),
    email: text({ required: true }),
    password: secret({ required: true }),
    TWOFACode: secret({ label: 'Authorisation Code' }),
    authProvider: text(),
  },
});
