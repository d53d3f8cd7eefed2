import { entity, flag, longText, many, one, text } from '../../../lib/entity';

/** The frame of pages, with markup and a content area of its own. */
export const Layout = entity({
  display: 'name',
  fields: {
    name: text(),
    description: text(),
    filename: text(),
    html: longText({ label: 'HTML' }),
    system: flag({ initial: 0 }),
    custom: flag({ initial: 0 }),
    footer: flag({ initial: 0 }),
    pages: many('Core.Page', { control: 'PepperBox' }),
    layout_files: many('Core.LayoutFile', { control: 'PepperBox' }),
    setting_id: one('Core.Setting'),
    content_area_id: one('Core.ContentArea', { far: 'layout_id', shared: true, keeps: 'layouts use it' }),
  },
  local: {},
  admin: { columns: ['name', 'description', 'filename'], editCancel: false },
});
