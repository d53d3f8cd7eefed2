import { entity, flag, image, many, number, one, text } from '../../../lib/entity';

/** What a menu shows of a link that leads nowhere. */
const heading = ['is_active', 'icon', 'text', 'css_class', 'collapse_child', 'sub_menu', 'childs', 'parent_id', 'order'] as const;

/** One link in a menu's tree: to a page of the site, or to any address. */
export const SupermenuLink = entity({
  label: 'SuperMenu Link',
  display: 'text',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, label: 'Is active', tip: 'Is this supermenu link active or not?' }),
    url: text({ label: 'Url' }),
    icon: image({ keeps: 'pages show it' }),
    text: text(),
    css_class: text(),
    collapse_child: flag({ initial: 0 }),
    sub_menu: flag({ initial: 0 }),
    changeable: flag({ initial: 0 }),
    change_view_event: text(),
    childs: many('Core.SupermenuLink', { expand: 'child', label: 'Child links', control: 'PepperBox', copied: true }),
    page_id: one('Core.Page'),
    parent_id: one('Core.SupermenuLink', { expand: 'parent_id', label: 'Parent' }),
    order: number({ control: false }),
    /** The placement of the menu that the link was made for. */
    page_tile_id: number({ control: false }),
  },
  access: { read: ['published', { abovePublished: heading }] },
  admin: {
    columns: ['text', 'url', 'parent_id', 'is_active'],
    filters: ['page_id', 'parent_id'],
    editCancel: false,
    extension: () => import('../../menus/link-administration'),
    ordering: {
      by: 'order',
      within: ['page_id', 'parent_id'],
      // Under one parent stand links that were made for different menus, or for none.
      apart: ({ parent_id, page_tile_id }) => !Number(parent_id) && page_tile_id,
      shows: 'url',
      expand: ['childs', 'page_id', 'parent_id'],
    },
  },
});
