import type { TileAdminExtension } from '../../../lib/admin/tiles';
import { vent } from '../../../lib/data';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    'core:edit:document_entity_tile:success': [];
  }
}

export default {
  hasCancel: true,
  afterEdit: () => vent.trigger('core:edit:document_entity_tile:success'),
} satisfies TileAdminExtension;
