import { tile } from '../../../lib/entity';

/** What a resident chooses for themselves. */
export const StudentSettingsTile = tile({ label: 'Student settings Tile', load: () => import('./screens') });
