import { tile } from '../../../../lib/entity';

/** Edits the links of all super menus of the site. */
export const SupermenuBuilderTile = tile({ label: 'SuperMenu Builder Tile', load: () => import('./screens') });
