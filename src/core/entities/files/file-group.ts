/*
 * Describes a titled collection of files that starts active and holds its members through a many
 * relation, which File mirrors as `file_collections`.
 */
import { entity, flag, many, number, text, whileOffered } from '../../../lib/entity';

/**
 * Unlike ImageGroup, `files` carries a `required` condition. `plugin_id` is a plain number here,
 * whereas File links to Core.Plugin.
 */
export const FileGroup = entity({
  display: 'title',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, tip: 'Is this file group active or not?' }),
    plugin_id: number({ pattern: 'digits', label: 'Plugin id', tip: 'The id of the plugin this file collection was created from' }),
    title: text({ tip: 'The name of the file collection' }),
    files: many('Core.File', { required: whileOffered('Core'), filter: 'file_file_collection_id', label: 'File' }),
  },
  local: {},
  admin: { columns: ['title', 'is_active'], filters: ['files'], editCancel: false },
});
