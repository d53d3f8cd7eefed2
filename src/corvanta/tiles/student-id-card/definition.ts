import { tile } from '../../../lib/entity';

/** A resident's ID card. */
export const StudentIdCardTile = tile({ label: 'Student id card Tile', load: () => import('./screens') });
