import { entity, flag, many, number, one, text } from '../../../lib/entity';

/** A stored file, or with id 0 one that was just picked: its content travels in `data` with the record that it belongs to. */
export const File = entity({
  display: 'name',
  fields: {
    file: text(),
    name: text(),
    slug: text(),
    description: text(),
    size: number(),
    is_active: flag({ initial: 1 }),
    plugin_id: one('Core.Plugin'),
    type: text(),
    data: text({ transient: true }),
    file_collections: many('Core.FileGroup', { label: 'File Collection' }),
  },
  local: {},
  admin: { only: ['delete'], columns: ['name', 'type', 'size', 'is_active'], filters: ['file_collections'] },
});
