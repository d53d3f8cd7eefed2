import { tile } from '../../../lib/entity';

/** The notices and alerts that a resident has been sent. */
export const NotificationsStreamTile = tile({ label: 'Notifications stream Tile', load: () => import('./screens') });
