import { tile } from '../../../lib/entity';

/** The universities of the properties, for a corporate manager to change. */
export const PropertyListsTile = tile({ label: 'Property lists Tile', copyKeepsOrder: true, load: () => import('./screens') });
