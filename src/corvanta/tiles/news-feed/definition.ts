import { tile } from '../../../lib/entity';

/** The posts of a property, newest first. */
export const NewsFeedTile = tile({ label: 'News feed Tile', load: () => import('../not-available') });
