import { entity, many, text } from '../../../lib/entity';

/** A kind of space. For administrators only. */
export const SpaceType = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text(),
    foreign_type: text(),
    // Not required: a space needs a type, so neither could be the first.
    spaces: many('Core.Space'),
  },
  local: { sequence: 10 },
  admin: { columns: ['name', 'foreign_type', 'spaces'], filters: ['spaces'] },
});
