import { tile } from '../../../lib/entity';

/** A resident's own details. */
export const StudentProfileTile = tile({ label: 'Student profile Tile', load: () => import('./screens') });
