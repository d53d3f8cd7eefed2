import { tile } from '../../../lib/entity';

/** A resident's event board. A visitor finds the public events here. */
export const StudentStreamTile = tile({ label: 'Student stream Tile', load: () => import('./screens') });
