import type { AdminExtension } from '../../lib/admin';
import type { AnyRecord } from '../../lib/data';
import { compareIds } from '../../lib/entity';

/** Of schedules and of recipients, whose forms offer each other: nobody gets what another reminder sends. */
export default {
  fields(record) {
    let reminder = record.get('reminder_id');
    const partners = 'reminder_schedules' in record.entity.fields ? 'reminder_schedules' : 'reminder_recipients';
    const ofSameReminder = {
      optionsFilter: (partner: AnyRecord) => compareIds(partner.get('reminder_id'), reminder),
      notes: () => (reminder ? undefined : 'Choose a reminder first.'),
    };
    const follow = (draft: AnyRecord) => {
      reminder = draft.get('reminder_id');
      // Those that were chosen belong to the former reminder. Without any, the list still has others to offer now.
      draft.set({ [partners]: [] }).trigger(`change:${partners}`);
    };
    return { reminder_id: { onChange: follow }, reminder_schedules: ofSameReminder, reminder_recipients: ofSameReminder };
  },
} satisfies AdminExtension;
