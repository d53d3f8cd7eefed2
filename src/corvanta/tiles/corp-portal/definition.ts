import { tile } from '../../../lib/entity';

/** Where a corporate manager lands: portfolios, properties and their people. */
export const CorpPortalTile = tile({ load: () => import('./screens') });
