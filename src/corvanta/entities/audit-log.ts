import { datetime, entity, longText, one, text } from '../../lib/entity';

/** One status that a resident had. The server makes the entries; staff add their notes. */
export const AuditLog = entity({
  display: 'status',
  fields: {
    status: text(),
    resolved: datetime({ dayFirst: true, unset: 'NULL' }),
    notes: longText({ length: [0, 10_000] }),
    student_id: one('Corvanta.Student'),
  },
  access: { read: ['propertyStaff'], write: { propertyStaff: ['notes'] } },
  admin: { columns: ['student_id', 'status', 'resolved'], toldApartBy: ['student_id', 'created'], filters: ['student_id'] },
});
