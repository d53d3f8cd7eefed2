import { tile } from '../../lib/entity';

/** A super wizard with branches, guards and its position in the address. */
export const MovingOutTile = tile({ load: () => import('./screens') });
