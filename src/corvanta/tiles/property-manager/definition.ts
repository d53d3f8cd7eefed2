import { tile } from '../../../lib/entity';

/** Where the manager of a property lands. */
export const PropertyManagerTile = tile({ copyKeepsOrder: true, load: () => import('./screens') });
