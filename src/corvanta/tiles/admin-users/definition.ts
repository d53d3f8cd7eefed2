import { tile } from '../../../lib/entity';

/** The firm's staff, and the portfolios that each looks after. */
export const AdminUsersTile = tile({ label: 'Admin users Tile', load: () => import('../not-available') });
