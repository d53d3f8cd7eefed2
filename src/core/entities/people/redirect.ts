import { entity, number, one } from '../../../lib/entity';

/** The page on which the people of a group land after signing in on the web. */
export const Redirect = entity({
  display: 'group',
  fields: {
    redirect: one('Core.Page', { tip: 'Where people land after signing in with a login tile', controlOptions: { empty: 'Select a Page' } }),
    /** 0 stands for every group. */
    group: number({ initial: 0, pattern: 'digits', among: 'Core.Group', controlOptions: { empty: 'Select a Group' } }),
  },
  access: { read: ['everybody'] }, // The sign-in form reads them before anybody is signed in.
  admin: {
    columns: ['redirect', 'group'],
    toldApartBy: ['redirect'],
    filters: [],
    extension: () => import('../../people/redirect-administration'),
    staysAfterEdit: true,
  },
});
