import { entity, flag, image, many, one, secret, text } from '../../../lib/entity';

/** The person behind an account. */
export const Member = entity({
  display: 'email',
  fields: {
    /** Nobody is addressed by it here, but the operator's server wants one. */
    title: text({ initial: 'Mr' }),
    firstname: text({ label: 'First name', required: true, searched: true }),
    lastname: text({ label: 'Last name', required: true, searched: true }),
    email: text({ required: true, pattern: 'email' }),
    phone: text({ pattern: /\d/, message: 'Please enter a phone number', controlOptions: { fieldType: 'tel' } }),
    facebook: text(),
    google: text(),
    linkedin: text({ label: 'LinkedIn' }),
    twitter: text(),
    website: text(),
    foreign_key: text(),
    endpoint_arn: text({ label: 'Push endpoint' }),
    token: text({ label: 'Push token' }),
    image: image(),
    delete_image: flag({ transient: true, control: false }),
    active: flag({ initial: 1 }),
    two_factor_auth_enabled: flag({ initial: 0, label: 'Two-factor authentication' }),
    member_addresss: many('Core.MemberAddress', { label: 'Addresses', control: 'PepperBox' }),
    user_id: one('Core.User', { far: 'member_id' }),
    // Forms that set a password put it on the member; it is the account's.
    password: secret({ transient: true, control: false }),
    confirm_password: secret({ transient: true, control: false }),
    TWOFACode: secret({ transient: true, label: 'Two-factor code', control: false }),
  },
  access: {
    read: ['self'],
    write: {
      self: [
        'title',
        'firstname',
        'lastname',
        'email',
        'phone',
        'facebook',
        'google',
        'linkedin',
        'twitter',
        'website',
        'image',
        'delete_image',
        'two_factor_auth_enabled',
        'member_addresss',
        'password',
        'confirm_password',
        'TWOFACode',
      ],
    },
  },
  local: { without: ['token'] },
  admin: {
    columns: ['firstname', 'lastname', 'email', 'phone', 'active'],
    toldApartBy: ['firstname', 'lastname'],
    filters: ['firstname', 'lastname', 'email', 'user_id'],
    editCancel: false,
  },
});
