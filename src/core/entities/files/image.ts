import { entity, flag, many, number, one, text } from '../../../lib/entity';

/** A stored image, or with id 0 one that was just picked: its content travels in `data` with the record that it belongs to. */
export const Image = entity({
  display: 'name',
  fields: {
    file: text(),
    name: text(),
    alt: text(),
    size: number(),
    width: number(),
    height: number(),
    is_active: flag({ initial: 1 }),
    plugin_id: one('Core.Plugin'),
    type: text(),
    data: text({ transient: true }),
    /** Shown instead of the stored file. */
    url: text(),
    image_host: text(),
    /** Where the image leads, in a collection. */
    link: text(),
    /** The one that stands for its collection. */
    _default: flag({ label: 'Default', control: false }),
    image_collections: many('Core.ImageGroup', { label: 'Image Collection' }),
  },
  access: { read: ['published', 'self'] },
  local: {},
  admin: { only: ['delete'], columns: ['name', 'alt', 'size', 'is_active'], filters: ['image_collections'] },
});
