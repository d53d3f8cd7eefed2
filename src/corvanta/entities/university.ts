/*
 * Declares a university with its region, properties and students.
 */
import { choice, entity, many, one, text } from '../../lib/entity';
import { reportAddress } from '../shared-fields';
import { u18sReportingTypesEnum } from '../values';

/**
 * Employees read the whole record, but residents just its name and region, so the contact's name
 * and address stay out of their list. Corporate alone writes.
 */
export const University = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255] }),
    email: reportAddress(),
    contact_name: text(),
    email_preference: choice(u18sReportingTypesEnum),
    propertys: many('Corvanta.Property'),
    students: many('Corvanta.Student'),
    region_id: one('Corvanta.Region', { keeps: 'universities lie in it' }),
  },
  access: { read: ['employee', { resident: ['name', 'region_id'] }], write: { corporate: 'all' } },
});
