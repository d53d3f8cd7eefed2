import { tile } from '../../../lib/entity';

/** The settings of one property. */
export const PropertySettingsTile = tile({ load: () => import('./screens') });
