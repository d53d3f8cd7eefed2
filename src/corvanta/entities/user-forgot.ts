import { entity, json, number, secret, text } from '../../lib/entity';

/** The product's request for a reset link, and for the new password that follows it. */
export const UserForgot = entity({
  stored: false,
  urls: { front: '/custom/corvanta/corvanta/resetPassword', admin: '/admin/corvanta/corvanta/login' },
  fields: {
    site: text(),
    email: text({ required: true }),
    password: secret({ required: true }),
    reset: { ...json<boolean>(), initial: true },
    member_id: number({ initial: 0 }),
  },
});
