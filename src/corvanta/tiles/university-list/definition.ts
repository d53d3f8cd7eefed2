import { tile } from '../../../lib/entity';

/** The universities and whom to contact there. */
export const UniversityListTile = tile({ load: () => import('../not-available') });
