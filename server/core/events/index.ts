import type { ServerFeature } from '../../feature';
import { joinCalendar, publicCalendar } from './calendars';
import { patternRules, replanEvent } from './occurrences';
import { reminderRules, remindersOfEvents } from './reminders';
import { seed } from './seed';

export const events: ServerFeature = {
  scopes: { publicCalendar },
  entities: {
    'Core.Event': { beforeSave: joinCalendar, afterSave: replanEvent, expands: { reminders: remindersOfEvents } },
    'Core.EventOccurrence': { goesWith: ['event_id'] },
    'Core.RecurringPattern': patternRules,
    'Core.Attendee': { goesWith: ['user_id'] },
    'Core.Space': { goesWith: ['event_id'] },
    'Core.Reminder': reminderRules,
    'Core.ReminderRecipient': { goesWith: ['member_id'] },
  },
  seed,
};
