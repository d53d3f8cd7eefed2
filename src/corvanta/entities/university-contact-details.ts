/*
 * Declares an email address for university contact, which several properties can share.
 */
import { entity, many, text } from '../../lib/entity';

export const UniversityContactDetails = entity({
  fields: {
    university_contact: text({ pattern: 'email' }),
    propertys: many('Corvanta.Property'),
  },
  access: { read: ['propertyStaff'], write: { corporate: 'all' } },
});
