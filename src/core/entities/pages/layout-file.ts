import { entity, one, text, whileOffered } from '../../../lib/entity';

/** A style sheet, script or other asset of a layout. */
export const LayoutFile = entity({
  display: 'file',
  fields: {
    layout_id: one('Core.Layout', { required: whileOffered('Core'), message: 'Please select a Layout' }),
    file: text(),
    type: text(),
  },
  local: {},
  admin: { columns: ['file', 'type', 'layout_id'], filters: ['layout_id'], editCancel: false },
});
