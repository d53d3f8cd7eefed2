import { tile } from '../../../lib/entity';

/** A short stream of events or news. */
export const EventWidgetTile = tile({ load: () => import('./screens') });
