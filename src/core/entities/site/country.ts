/*
 * Declares a record of one name that everybody may read and nobody administers.
 */
import { entity, text } from '../../../lib/entity';

export const Country = entity({
  display: 'name',
  urls: { front: '/feature/core/core/country', admin: '/admin/core/core/country' },
  fields: { name: text() },
  access: { read: ['everybody'] },
  admin: false,
});
