import type { AdminExtension } from '../../lib/admin';
import type { AnyRecord } from '../../lib/data';
import { compareIds } from '../../lib/entity';

/** Of schedules and of recipients, whose forms offer each other: nobody gets what another reminder sends. */
export default {
  fields(record) {
    let reminder = record.get('reminder_id');
    const ofSameReminder = {
      optionsFilter: (partner: AnyRecord) => compareIds(partner.get('reminder_id'), reminder),
      notes: () => (reminder ? undefined : 'Choose a reminder first.'),
    };
    const follow = (draft: AnyRecord) => {
      reminder = draft.get('reminder_id');
      draft.trigger('change:reminder_schedules').trigger('change:reminder_recipients');
    };
    return { reminder_id: { onChange: follow }, reminder_schedules: ofSameReminder, reminder_recipients: ofSameReminder };
  },
} satisfies AdminExtension;
