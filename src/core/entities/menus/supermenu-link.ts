import { entity, flag, image, many, number, one, text } from '../../../lib/entity';

/** One link in a menu's tree: to a page of the site, or to any address. */
export const SupermenuLink = entity({
  display: 'text',
  fields: {
    is_active: flag({ initial: 1 }),
    url: text({ label: 'URL' }),
    text: text(),
    css_class: text({ label: 'CSS class' }),
    collapse_child: flag({ initial: 0 }),
    sub_menu: flag({ initial: 0 }),
    changeable: flag({ initial: 0 }),
    change_view_event: text(),
    childs: many('Core.SupermenuLink', { expand: 'child', label: 'Child links' }),
    page_id: one('Core.Page'),
    parent_id: one('Core.SupermenuLink', { expand: 'parent_id' }),
    icon: image(),
    order: number(),
    /** The placement of the menu that the link was made for. */
    page_tile_id: number({ control: false }),
  },
  access: { read: ['published'] },
  admin: { columns: ['text', 'url', 'is_active'], filters: ['page_id', 'parent_id'] },
});
