import { entity, one, text } from '../../lib/entity';

/** Where a property's alerts go: telephone numbers with commas between them, kept as they were typed. */
export const AlertConfig = entity({
  display: 'resident_late_phone',
  fields: {
    resident_late_phone: text({ label: 'Resident Late Phone' }),
    isolation_breach_phone: text({ label: 'Isolation Breach Phone' }),
    curfew_breach_phone: text({ label: 'Curfew Breach Phone' }),
    welfare_alert_phone: text({ label: 'Welfare Alert Phone' }),
    property_id: one('Corvanta.Property'),
  },
  access: { read: ['propertyStaff'], write: { propertyStaff: 'all' } },
  admin: { columns: ['property_id'], filters: ['property_id'], toldApartBy: 'property_id' },
});
