import { tile } from '../../../lib/entity';

/** The login screens in the product's words, behind its privacy consent. */
export const LoginTile = tile({ load: () => import('./screens') });
