import { entity, flag, image, longText, many, number, one, text } from '../../../lib/entity';

/** A placed tile as its administration sees it. */
export const Tile = entity({
  fields: {
    child_instances: many('Core.Tile', { far: 'instance_id', expand: 'child_instance' }),
    childs: many('Core.Tile', { far: 'parent_id', expand: 'child', label: 'Children' }),
    tile_type_id: one('Core.TileType', { label: 'Tile Type' }),
    instance_id: one('Core.Tile', { far: 'child_instances', expand: 'instance_id' }),
    parent_id: one('Core.Tile', { far: 'childs', expand: 'parent_id' }),
    content_area_id: one('Core.ContentArea', { label: 'Content Area' }),
    foreign_id: number({ label: 'Foreign id' }),
    row: number(),
    column: number(),
    order: number(),
    system: flag({ initial: 0 }),
    justify: text(),
    padding: text(),
    margin: text(),
    bgcolor: text({ label: 'Background colour' }),
    font: text(),
    text_color: text({ label: 'Text colour' }),
    border: text(),
    border_colour: text(),
    custom_class: text(),
    columns: text(),
    background_repeat: text(),
    background_position: text(),
    background_size: text(),
    css: longText({ label: 'CSS' }),
    image: image(),
  },
  local: {},
  admin: {
    columns: ['tile_type_id', 'content_area_id', 'row', 'column', 'order'],
    filters: [
      {
        CoreTile_foreign_entity_id: text({ label: 'Foreign Entity Id' }),
        CoreTile_foreign_entity_type: text({ label: 'Foreign Entity Type' }),
      },
      'tile_type_id',
      'instance_id',
      'parent_id',
      'content_area_id',
    ],
    formExpand: ['child_instances', 'childs', 'tile_type_id', 'instance_id', 'parent_id', 'content_area_id', 'image'],
    editCancel: false,
  },
});
