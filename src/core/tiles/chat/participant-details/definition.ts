import { tile } from '../../../../lib/entity';

/** The signed-in member's own chat profile. */
export const ChatParticipantDetailsTile = tile({ load: () => import('./screens') });
