/*
 * Describes a page of the site: its address, its place in the page tree, and the layout and
 * content area it is built from. Field rules and a check across two fields guard what is entered,
 * while the drawn `html` is computed and is asked for by name when local copies are pulled.
 */
import { entity, flag, longText, many, number, one, text } from '../../../lib/entity';

/**
 * The check on `is_active` looks at two fields together: `home_page` 1 with `is_active` 0 gives
 * the message, while `home_page` 0 gives false and passes, as do the initial values. The slug rule
 * refuses a value such as "news?x" because of the "?". `content_area_id` and ContentArea's
 * `page_id` name each other in `far`, so rename them together.
 */
export const Page = entity({
  display: 'name',
  checks: { is_active: ({ home_page, is_active }) => !!home_page && !is_active && 'The home page cannot be switched off' },
  unique: { slug: { says: 'has this address' }, home_page: { says: 'is the home page' } },
  fields: {
    name: text({ required: true }),
    slug: text({ required: true, rules: [slug => /[?#|]/.test(String(slug)) && 'Slug must not contain "?", "#" or "|"'] }),
    description: text(),
    menu: text(),
    meta_title: text(),
    meta_description: longText(),
    is_active: flag({ initial: 1 }),
    home_page: flag({ initial: 0 }),
    show: flag({ initial: 1, label: 'Show in menus that list all pages', tip: 'To close the page itself, switch off "Is active"' }),
    disable_menu_link: flag({ initial: 0 }),
    sitemap_include: flag({ initial: 1, label: 'Include in the sitemap' }),
    system: flag({ initial: 0 }),
    security_scheme: text({
      tip: 'Who may open this page. Members are all who can sign in, also those who have registered by themselves.',
    }),
    page_type_id: number({ label: 'Page type id' }),
    foreign_id: number({ label: 'Foreign id' }),
    childs: many('Core.Page', { expand: 'child', label: 'Child pages' }),
    supermenu_links: many('Core.SupermenuLink', { control: 'PepperBox' }),
    parent_id: one('Core.Page', { expand: 'parent_id' }),
    layout_id: one('Core.Layout', { keeps: 'pages use it' }),
    content_area_id: one('Core.ContentArea', { far: 'page_id', shared: true, keeps: 'pages use it' }),
    /** The page with its tiles, as the server draws it. */
    html: text({ computed: true, expand: 'html' }),
  },
  access: { read: ['published'] },
  local: { offline: true, sequence: 90, pull: { expand: 'html' } },
  admin: {
    columns: ['name', 'slug', 'is_active', 'home_page'],
    filters: ['name', 'parent_id', 'layout_id', 'content_area_id', 'supermenu_links'],
    formExpand: ['childs', 'supermenu_links', 'parent_id', 'layout_id', 'content_area_id'],
    toldApartBy: ['slug'],
    editCancel: false,
  },
});
