/*
 * Joins one member to one reminder and records the way of delivery, Push unless another is chosen.
 * Its schedules are reached through the same joining entity whose rows it also carries, so the
 * link to a sending and its seen and dismissed flags sit in one row.
 */
import { choice, entity, many, one } from '../../../lib/entity';
import { seenRows } from '../../events/seen-rows';

/** A member who gets a reminder, and by which way. Whoever may change the reminder may change it. */
export const ReminderRecipient = entity({
  display: 'member_id',
  fields: {
    member_id: one('Core.Member', { required: true, far: false, expand: 'member_id' }),
    type: choice(['Push', 'Email', { value: 'PushAndEmail', option: 'Push and email' }], { initial: 'Push', required: true }),
    reminder_id: one('Core.Reminder'),
    reminder_schedules: many('Core.ReminderSchedule', { through: 'Core.ReminderScheduleReminderRecipient', label: 'Reminder Schedule' }),
    reminder_schedule_reminder_recipients: seenRows('reminder_schedule_id'),
  },
  local: {},
  admin: {
    columns: ['member_id', 'type', 'reminder_id'],
    filters: ['reminder_id', 'reminder_schedules'],
    toldApartBy: ['reminder_id'],
    staysAfterEdit: true,
    // ReminderSchedule names the same module, so a change there reaches both administrations.
    extension: () => import('../../events/sending-administration'),
  },
});
