import { choice, entity, flag, image, many, number, one, text } from '../../../lib/entity';

const alignments = [
  { value: 'left', option: 'Left' },
  { value: 'center', option: 'Center' },
  { value: 'right', option: 'Right' },
] as const;

/** Where a tile sits in a content area and how its box is drawn, as pages and documents see it. */
export const PageTile = entity({
  table: 'plugin_core_tiles',
  urls: { front: '/feature/core/corepagetile/api', admin: '/admin/ccore/corepagetile/api', list: '/feature/core/corepagetile/api' },
  fields: {
    bgcolor: text({ initial: '', label: 'Background colour' }),
    text_color: text({ initial: '', label: 'Text colour' }),
    justify: choice(alignments, { initial: 'left' }),
    font: text({ initial: '' }),
    padding: number({ initial: 10, required: true }),
    margin: number({ initial: 0, required: true }),
    border: number({ initial: 0, required: true }),
    border_colour: text({ initial: '' }),
    custom_class: text({ initial: '' }),
    background_image_id: image({ keeps: 'pages show it' }),
    background_size: text(),
    background_position: text(),
    background_repeat: text(),
    foreign_id: number({ initial: 0 }),
    parent_id: { ...one('Core.PageTile', { expand: 'parent_id' }), initial: 0 },
    children: many('Core.PageTile'),
    content_area_id: { ...one('Core.ContentArea'), initial: 0 },
    tile_type_id: { ...one('Core.PageTileType', { expand: 'page_tile_type', keeps: 'tiles of it are placed' }), initial: 0 },
    column: number({ initial: 0 }),
    row: number(),
    /** Within its cell, from 1; a new tile with 0 goes to the end. */
    order: number({ initial: 0 }),
    columns: text(),
    system: flag({ initial: 0 }),
    /** The same for a question in every version of its document. */
    instance_id: number(),
  },
  access: { read: ['published'] },
  admin: false,
});
