import { tile } from '../../../lib/entity';

/** The universities that the person's properties report to. */
export const ListTile = tile({ isBlank: true, load: () => import('./screens') });
