import { tile } from '../../../lib/entity';

/** The settings of one property, pane by pane. */
export const PropertySettingsTileTile = tile({ load: () => import('./screens') });
