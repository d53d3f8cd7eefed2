import { tile } from '../../../lib/entity';

/** A tile that pages may carry. It shows nothing. */
export const NewsFeedTile = tile({ label: 'News feed Tile', copyKeepsOrder: true, isBlank: true, load: () => import('./screens') });
