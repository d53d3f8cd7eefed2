import { entity } from '../../../lib/entity';
import { tileTypeFields } from '../../shared-fields';

/** A tile type as a page tile sees it. */
export const PageTileType = entity({
  display: 'name',
  table: 'plugin_core_tile_types',
  urls: {
    front: '/feature/core/corepagetiletype/api',
    admin: '/admin/ccore/corepagetiletype/api',
    list: '/feature/core/corepagetiletype/api',
  },
  fields: tileTypeFields,
  access: { read: ['everybody'] },
  admin: false,
});
