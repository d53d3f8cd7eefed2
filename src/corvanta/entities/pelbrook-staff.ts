import { entity, many, text } from '../../lib/entity';
import { ownAccount, person } from '../shared-fields';

/** The firm's own staff. They look after the properties named here, and those of the portfolios that name them. */
export const PelbrookStaff = entity({
  plural: 'Pelbrook Staff',
  display: 'member_name',
  titled: true,
  fields: {
    ...person,
    contact_number: text({
      pattern: /^\+\d+$/,
      message: 'Contact number should contain country code starting with +',
      controlOptions: {
        fieldType: 'tel',
        notes: 'With the country code, without spaces. Alerts go to the numbers in the settings of each property.',
      },
    }),
    staff_events: many('Corvanta.Event', { far: false, label: 'Staff event' }),
    staff_portfolios: many('Corvanta.Portfolio', { label: 'Staff portfolio' }),
    staff_posts: many('Corvanta.Post', { far: false, label: 'Staff post' }),
    manage_propertys: many('Corvanta.Property', { label: 'Manage Property' }),
  },
  access: {
    read: ['self', 'corporate', { employee: ['member_name'] }],
    write: { corporate: 'all', self: [...ownAccount, 'contact_number'] },
  },
  admin: { member: true },
});
