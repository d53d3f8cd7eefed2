import { flag, tile } from '../../../../lib/entity';

/** Where people keep their own details up to date. The switches choose what the form shows. */
export const UserDetailsTile = tile({
  fields: {
    show_email: flag({ initial: 0 }),
    show_phone: flag({ initial: 1 }),
    show_password: flag({ initial: 0 }),
    show_address: flag({ initial: 0 }),
    show_image: flag({ initial: 0 }),
    show_entity_fields: flag({ initial: 0, tip: 'The form of address, such as Ms or Dr' }),
    show_other_member_fields: flag({ initial: 0, tip: 'The website and the social networks' }),
    show_logout: flag({ initial: 0, tip: 'Only in the phone app' }),
  },
  load: () => import('./screens'),
});
