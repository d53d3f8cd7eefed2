/*
 * Describes a titled collection of images that starts active; Image holds the other side of the
 * relation as `image_collections`.
 */
import { entity, flag, many, number, text } from '../../../lib/entity';

/**
 * `images` has no `required`, so this declaration accepts a group without any. `plugin_id` takes
 * digits and is no relation, unlike the one on Image.
 */
export const ImageGroup = entity({
  display: 'title',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, tip: 'Is this image group active or not?' }),
    title: text({ tip: 'The name of the image collection' }),
    plugin_id: number({ pattern: 'digits', label: 'Plugin id', tip: 'The id of the plugin this image collection was created from' }),
    images: many('Core.Image', { filter: 'image_image_collection_id', label: 'Image' }),
  },
  local: {},
  admin: { columns: ['title', 'is_active'], filters: ['images'], editCancel: false },
});
