import { entity, flag, longText, many, number, one, text } from '../../../lib/entity';
import { spanChecks, spanFields } from '../../events/span';

/** A named span of days and times. A feature's own records hold one to stand on a calendar. */
export const Event = entity({
  display: 'name',
  fields: {
    name: text(),
    foreign_type: text({ label: 'Foreign Type' }),
    description: longText(),
    ...spanFields,
    is_full_day_event: flag({ initial: 0, label: 'Is Full Day Event' }),
    is_recurring: flag({ initial: 0, label: 'Is Recurring' }),
    recurring_pattern_id: one('Core.RecurringPattern', { owned: true, far: 'event_id', label: 'Recurring Pattern' }),
    parent_id: one('Core.Event', { far: 'childs', expand: 'parent_id' }),
    childs: many('Core.Event', { far: 'parent_id', expand: 'child' }),
    attendees: many('Core.Attendee'),
    calendars: many('Core.Calendar'),
    spaces: many('Core.Space'),
    event_occurrences: many('Core.EventOccurrence'),
    /** The calendar on which the event is being saved; it joins `calendars`. */
    calendar_id: number({ computed: 'here', control: false }),
  },
  checks: spanChecks,
  access: { read: ['publicCalendar'] },
  local: { sequence: 40 },
  admin: {
    columns: ['name', 'start_date', 'start_time', 'is_recurring'],
    filters: ['attendees', 'spaces', 'event_occurrences', 'recurring_pattern_id', 'parent_id', 'calendars'],
    expand: ['attendees', 'spaces', 'childs', 'event_occurrences', 'recurring_pattern_id', 'parent_id', 'calendars', 'reminders'],
    toldApartBy: ['start_date'],
    extension: () => import('../../events/event-administration'),
  },
});
