import { entity, file, one } from '../../lib/entity';

const address = 'corvanta/corvantastudent/import_students';

/** One file of residents on its way to the server. */
export const StudentImport = entity({
  stored: false,
  urls: { front: `/custom/${address}`, admin: `/admin/${address}` },
  fields: {
    file: file(),
    property_id: one('Corvanta.Property', { far: false }),
  },
});
