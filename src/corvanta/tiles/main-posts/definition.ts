import { tile } from '../../../lib/entity';

/** Where staff write and publish posts. */
export const MainPostsTile = tile({ load: () => import('./screens') });
