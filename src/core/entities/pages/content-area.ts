import { entity, flag, many, one, text } from '../../../lib/entity';

/** A region that holds placed tiles. It belongs to a page, a layout or a plugin's dashboard. */
export const ContentArea = entity({
  display: 'name',
  fields: {
    name: text(),
    versioned: flag({ initial: 0 }),
    tiles: many('Core.Tile', { control: 'PepperBox' }),
    page_id: one('Core.Page', { far: 'content_area_id' }),
    layout_id: one('Core.Layout', { far: 'content_area_id' }),
    submissions: many('Core.Submission', { control: 'PepperBox' }),
    plugin_id: one('Core.Plugin', { far: 'content_area_id' }),
  },
  access: { read: [{ published: ['name', 'versioned'] }] },
  local: {},
  admin: {
    columns: ['name', 'versioned'],
    filters: [
      { CoreContentArea_tile_id: one('Core.Tile', { label: 'Tile' }) },
      'page_id',
      'layout_id',
      { CoreContentArea_submission_id: one('Core.Submission', { label: 'Submission' }) },
      'plugin_id',
    ],
    expand: [], // The list would bring every submission.
    editCancel: false,
  },
});
