import { number, tile } from '../../../lib/entity';

/** Where staff follow the residents of a property or a portfolio. */
export const ResidentsTile = tile({
  fields: {
    sign_in_form_id: number({ initial: 1, pattern: 'digits', label: 'Sign in form id', tip: 'Choose a form id to display for signing in' }),
  },
  load: () => import('./screens'),
});
