import { tile } from '../../../lib/entity';

/** The staff's calendar of events. */
export const MainEventsTile = tile({ load: () => import('./screens') });
