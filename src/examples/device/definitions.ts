/*
 * Declares two tiles, each with screens of its own that are imported on demand.
 */
import { tile } from '../../lib/entity';

export const CardScanTile = tile({ load: () => import('./card-scan') });

export const LocationTile = tile({ load: () => import('./location') });
