import { tile } from '../../../lib/entity';

/** The universities of a portfolio or a property. */
export const UniversityListTile = tile({ load: () => import('./screens') });
