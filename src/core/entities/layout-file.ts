import { entity, one, text } from '../../lib/entity';

/** A style sheet, script or other asset of a layout. */
export const LayoutFile = entity({
  display: 'file',
  fields: {
    layout_id: one('Core.Layout', { required: true, message: 'Please select a Layout' }),
    file: text(),
    type: text(),
  },
  local: {},
});
