import { tile } from '../../../lib/entity';

/** Where a resident lands: their property, its links, and the ways to their own details. */
export const HomeTile = tile({ load: () => import('./screens') });
