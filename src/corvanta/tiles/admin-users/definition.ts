import { tile } from '../../../lib/entity';

/** Property managers and corporate administrators, a tab for each. */
export const AdminUsersTile = tile({ label: 'Admin users Tile', isBlank: true, copyKeepsOrder: true, load: () => import('./screens') });
