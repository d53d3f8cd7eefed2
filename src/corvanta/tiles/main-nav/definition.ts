import { tile } from '../../../lib/entity';

/** The frame of the staff's portal: brand, role menu and account above, portfolios beside. */
export const MainNavTile = tile({ load: () => import('./screens') });
