import { entity, flag, one, text } from '../../lib/entity';

/** A notification that was pushed to a resident, so that the app can catch up on one it missed. */
export const NotificationLog = entity({
  display: 'type',
  fields: {
    student_id: one('Corvanta.Student'),
    type: text(),
    received: flag({ initial: 0 }),
  },
  access: { read: ['propertyStaff', 'ofResident'] },
  admin: { columns: ['student_id', 'type', 'received'], toldApartBy: ['student_id', 'created'], filters: ['student_id'] },
});
