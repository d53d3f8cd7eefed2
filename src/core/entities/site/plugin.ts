/*
 * Describes a feature with its texts, its client settings and the records that belong to it. The
 * relation of features among themselves is kept from both ends: plugins and dependancys name each
 * other as far, so if A lists B under dependancys, B lists A under plugins. Renaming either field
 * means changing the other's far as well. The filters of the administration are not fields of the
 * record but relations declared on the spot under their own keys.
 */
import { entity, flag, many, number, one, text } from '../../../lib/entity';

/** A feature of the site. */
export const Plugin = entity({
  display: 'name',
  fields: {
    name: text(),
    description: text(),
    plugin: text({ tip: 'The name of the feature in the client' }),
    version: text(),
    model_version: number({ tip: 'Apps with a lower version log their people out until they are updated' }),
    status: number(),
    path: text(),
    script: text(),
    css: text({ label: 'CSS' }),
    admin_menu: text(),
    show: flag({ initial: 1 }),
    app: flag({ initial: 0, label: 'Offered in the app' }),
    app_default_tile: text(),
    plugins: many('Core.Plugin', { far: 'dependancys', label: 'Needed by' }),
    tile_types: many('Core.TileType', { control: 'PepperBox' }),
    emails: many('Core.Email', { control: 'PepperBox' }),
    files: many('Core.File', { control: 'PepperBox' }),
    images: many('Core.Image', { control: 'PepperBox' }),
    content_area_id: one('Core.ContentArea', { far: 'plugin_id', shared: true }),
    dependancys: many('Core.Plugin', { far: 'plugins', label: 'Depends on' }),
    /** Its dashboard, as the server draws it. */
    html: text({ computed: true, expand: 'html' }),
  },
  access: { read: ['everybody'] },
  local: {},
  admin: {
    columns: ['name', 'version', 'model_version', 'app'],
    filters: [
      {
        CorePlugin_tile_type_id: one('Core.TileType', { label: 'Tile type' }),
        CorePlugin_email_id: one('Core.Email', { label: 'Email' }),
        CorePlugin_file_id: one('Core.File', { label: 'File' }),
        CorePlugin_image_id: one('Core.Image', { label: 'Image' }),
        CorePlugin_content_area_id: one('Core.ContentArea', { label: 'Content Area' }),
      },
    ],
    editCancel: false,
    // Wrapped in a function, the import runs when the extension is asked for and not when this
    // declaration is evaluated.
    extension: () => import('../../site/plugin-administration'),
  },
});
