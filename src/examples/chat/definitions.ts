/*
 * Declares the chat's tile, whose screens are imported only when `load` is called.
 */
import { tile } from '../../lib/entity';

export const ChatTile = tile({ load: () => import('./screens') });
