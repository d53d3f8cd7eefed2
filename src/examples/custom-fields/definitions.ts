import { tile } from '../../lib/entity';

/** The custom fields of the room changes that a person may see. In the administration it also leads to their definitions. */
export const RoomChangeFieldsTile = tile({ load: () => import('./screens') });
