import type { TileAdminExtension } from '../../../lib/admin/tiles';
import { vent } from '../../../lib/data';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    'core:edit:document_entity_tile:success': [];
  }
}

export default {
  /** A tile is placed without them, and what a stored record lacks blocks no save. Here the first save has to ask for them. */
  async fields(tile) {
    tile.checks = ({ attributes }) => (attributes ? undefined : { attributes: 'Attributes is required' });
    return {};
  },
  hasCancel: true,
  afterEdit: () => vent.trigger('core:edit:document_entity_tile:success'),
} satisfies TileAdminExtension;
