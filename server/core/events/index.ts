import type { ServerFeature } from '../../feature';
import { joinCalendar, publicCalendar } from './calendars';
import { eventRules, occurrenceRules, patternRules, plannedTable } from './occurrences';
import { reminderRules, remindersOfEvents } from './reminders';
import { seed } from './seed';

export const events: ServerFeature = {
  scopes: { publicCalendar },
  tables: plannedTable,
  entities: {
    'Core.Event': { ...eventRules, beforeSave: joinCalendar, expands: { reminders: remindersOfEvents } },
    'Core.EventOccurrence': occurrenceRules,
    'Core.RecurringPattern': patternRules,
    'Core.Attendee': { goesWith: ['user_id'] },
    'Core.Space': { goesWith: ['event_id'] },
    'Core.Reminder': reminderRules,
    'Core.ReminderRecipient': { goesWith: ['member_id'] },
  },
  seed,
};
