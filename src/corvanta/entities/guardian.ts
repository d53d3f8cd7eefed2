import { choice, entity, many, text } from '../../lib/entity';
import { reportAddress } from '../shared-fields';
import { u18sReportingTypesEnum } from '../values';

/** Answers for residents under 18. */
export const Guardian = entity({
  display: 'guardian_name',
  fields: {
    guardian_name: text({ required: true, length: [1, 40], tip: 'The guardian name for your guardian' }),
    guardian_email: reportAddress('The guardian email for your guardian'),
    email_preference: choice(u18sReportingTypesEnum),
    students: many('Corvanta.Student', { label: 'Student' }),
    /** Whose staff see them while they have no residents. The server keeps it. */
    propertys: many('Corvanta.Property', { far: false, control: false }),
  },
  access: { read: ['propertyStaff'], write: { propertyStaff: 'all' } },
  admin: { toldApartBy: ['guardian_email'], filters: ['guardian_name', 'students'] },
});
