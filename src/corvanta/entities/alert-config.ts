import { entity, one, text } from '../../lib/entity';

/** Where a property's alerts go: telephone numbers with commas between them, kept as they were typed. */
export const AlertConfig = entity({
  display: 'resident_late_phone',
  titled: true,
  fields: {
    resident_late_phone: text(),
    isolation_breach_phone: text(),
    curfew_breach_phone: text(),
    welfare_alert_phone: text(),
    property_id: one('Corvanta.Property'),
  },
  access: { read: ['propertyStaff'], write: { propertyStaff: 'all' } },
  admin: { columns: ['property_id'], filters: ['property_id'], toldApartBy: ['property_id'] },
});
