import { tile } from '../../../lib/entity';

/** The properties, listed with their portfolios. */
export const PropertyListsTile = tile({ label: 'Property lists Tile', load: () => import('../not-available') });
