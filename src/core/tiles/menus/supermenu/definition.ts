/*
 * Declares the settings of a menu tile and the links that it owns, and imports the screens and the
 * administration's extension on demand.
 */
import { choice, many, number, text, tile } from '../../../../lib/entity';

/**
 * The parent_id cell gets its options from the tile's administration extension, which addresses it
 * by this same name.
 */
const cells = ['is_active', 'url', 'text', 'css_class', 'collapse_child', 'sub_menu', 'changeable', 'change_view_event', 'parent_id'];

/**
 * None stands for no plugin: the screens fetch one only for an id above zero.
 */
const plugin = (place: string) =>
  number({ pattern: 'digits', among: 'Core.Plugin', label: `${place} plugin id`, controlOptions: { empty: 'None' } });

/** A menu with a tree of links of its own. */
export const SupermenuTile = tile({
  label: 'SuperMenu Tile',
  fields: {
    menu_type: choice(['Horizontal', 'Vertical'], { initial: 'Horizontal', label: 'Menu type' }),
    collapse: number({ initial: 0, control: 'CheckBox', tip: 'Folds the menu behind a button where there is little room' }),
    header_plugin_id: plugin('Header'),
    header_plugin: text(),
    footer_plugin_id: plugin('Footer'),
    footer_plugin: text(),
    /** The links of the top level. */
    supermenu_links: many('Core.SupermenuLink', {
      owned: true,
      far: false,
      filter: 'supermenu_link',
      label: 'Links',
      controlOptions: { cells },
    }),
  },
  load: () => import('./screens'),
  admin: { extension: () => import('./administration') },
});
