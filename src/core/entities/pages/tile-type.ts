import { entity, many } from '../../../lib/entity';
import { tileTypeFields } from '../../shared-fields';

/** A kind of tile that a feature offers. */
export const TileType = entity({
  display: 'name',
  fields: { ...tileTypeFields, tiles: many('Core.Tile', { control: 'PepperBox' }) },
  access: { read: ['everybody'] },
  local: {},
  admin: {
    columns: ['name', 'type', 'plugin', 'question'],
    toldApartBy: ['plugin'],
    filters: ['name', 'tiles', 'plugin_id'],
    formExpand: ['tiles', 'plugin_id'],
    editCancel: false,
  },
});
