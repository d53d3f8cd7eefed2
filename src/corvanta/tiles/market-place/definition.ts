import { tile } from '../../../lib/entity';

/** What the residents of a property offer one another. */
export const MarketPlaceTile = tile({ label: 'Market place Tile', load: () => import('../not-available') });
