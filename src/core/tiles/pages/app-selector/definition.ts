import { tile } from '../../../../lib/entity';

/** Lists the features that the site offers in the app. */
export const AppSelectorTile = tile({ load: () => import('./screens') });
