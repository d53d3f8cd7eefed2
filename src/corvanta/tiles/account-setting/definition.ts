import { tile } from '../../../lib/entity';

/** The signed-in person's own name, address and picture. */
export const AccountSettingTile = tile({ label: 'Account setting Tile', load: () => import('./screens') });
