import { tile } from '../../../lib/entity';

/** The teams of a property and their members. */
export const TeamManagementTile = tile({ load: () => import('./screens') });
