import { tile } from '../../../lib/entity';

/** A resident's current posts, and the events that have ended lately. */
export const MarketPlaceTile = tile({ label: 'Market place Tile', load: () => import('./screens') });
