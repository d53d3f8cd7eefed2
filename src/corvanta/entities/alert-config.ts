import { entity, one, text } from '../../lib/entity';

const numbers = text({
  isWeighty: true,
  controlOptions: {
    /** Numbers that are copied from a mail have semicolons between them, and would count as a single one. */
    onInputChange(this: { typed: string }) {
      this.typed = this.typed.replaceAll(';', ',');
    },
  },
});

/** Where a property's alerts go: telephone numbers with commas between them. */
export const AlertConfig = entity({
  display: 'resident_late_phone',
  titled: true,
  fields: {
    resident_late_phone: numbers,
    isolation_breach_phone: numbers,
    curfew_breach_phone: numbers,
    welfare_alert_phone: numbers,
    property_id: one('Corvanta.Property'),
  },
  access: { read: ['propertyStaff'], write: { propertyStaff: 'all' } },
  admin: { columns: ['property_id'], filters: ['property_id'], toldApartBy: ['property_id'] },
});
