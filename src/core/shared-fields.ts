import { flag, one, text } from '../lib/entity';

/** The fields of a kind of tile. The same rows are served twice: as `TileType` to the administration, as `PageTileType` to page tiles. */
export const tileTypeFields = {
  type: text({ tip: 'The class name of the tile, such as CoreHtmlTile' }),
  name: text(),
  description: text(),
  plugin: text({ label: 'Feature', tip: 'The name of the feature that the tile belongs to' }),
  extends: text({ tip: "The name of the tile's record within that feature" }),
  suffix: text(),
  add: flag({ initial: 0 }),
  edit: flag({ initial: 0 }),
  delete: flag({ initial: 0 }),
  import: flag({ initial: 0 }),
  setting: flag({ initial: 0 }),
  exclude: flag({ initial: 0 }),
  dashboard: flag({ initial: 0 }),
  tile: flag({ initial: 0 }),
  content: flag({ initial: 0 }),
  question: flag({ initial: 0 }),
  secure: flag({ initial: 0 }),
  cached: flag({ initial: 0 }),
  plugin_id: one('Core.Plugin', { keeps: 'tile types belong to it' }),
};
