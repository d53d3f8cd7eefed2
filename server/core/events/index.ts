/*
 * Ties the rules for calendars, occurrences and reminders to their entities, so that saving an
 * event first puts it on its calendar and then replans its occurrences.
 */
import type { ServerFeature } from '../../feature';
import { joinCalendar, publicCalendar } from './calendars';
import { eventRules, occurrenceRules, patternRules, plannedTable } from './occurrences';
import { remindersOfEvents, removeReminders } from './reminders';
import { seed } from './seed';

export const events: ServerFeature = {
  scopes: { publicCalendar },
  tables: plannedTable,
  entities: {
    'Core.Event': {
      ...eventRules,
      beforeSave: joinCalendar,
      // The kind is needed beside the id, since an occurrence may have the same number and keeps
      // its reminders.
      beforeDelete: ({ id }, caller) => removeReminders({ foreign_entity: 'Event', foreign_id: id }, caller),
      expands: { reminders: remindersOfEvents },
    },
    'Core.EventOccurrence': occurrenceRules,
    'Core.RecurringPattern': patternRules,
    'Core.Attendee': { goesWith: ['user_id'] },
    'Core.Space': { goesWith: ['event_id'] },
    'Core.ReminderRecipient': { goesWith: ['member_id'] },
  },
  seed,
};
