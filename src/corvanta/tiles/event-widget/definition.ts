import { tile } from '../../../lib/entity';

/** The events or the news of one property, for a page outside the portal. */
export const EventWidgetTile = tile({ load: () => import('../not-available') });
