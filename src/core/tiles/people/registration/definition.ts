import { tile } from '../../../../lib/entity';

/** Lets a visitor create an account, or log in, on any page. */
export const RegistrationTile = tile({ load: () => import('./screens') });
