import type { AdminExtension } from '../../lib/admin';

const onlyFixed = { reminder_schedules: { cellSettings: { type: { options: ['Fixed'] } } } };

/** A relative sending counts from the date of the reminder's timeline item: without one it would have no time. */
export default { fields: reminder => (reminder.get('timeline_id') ? {} : onlyFixed) } satisfies AdminExtension;
