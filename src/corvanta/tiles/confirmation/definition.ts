import { tile } from '../../../lib/entity';

/** Says that something has been done. */
export const ConfirmationTile = tile({ load: () => import('./screens') });
