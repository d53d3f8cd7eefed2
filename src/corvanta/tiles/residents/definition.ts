import { number, tile } from '../../../lib/entity';

/** Where staff follow the residents of a property or a portfolio. */
export const ResidentsTile = tile({
  fields: { sign_in_form_id: number({ initial: 1, pattern: 'digits' }) },
  load: () => import('./screens'),
});
