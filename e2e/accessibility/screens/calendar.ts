/*
 * Lists the calendar's screens for a resident and its forms for the admin. The form of an event is
 * reached both by pressing one in the app and by an address in the portal.
 */
import type { Screen } from '../screen';

export default [
  { name: 'the month', as: 'resident', portal: '/examples/calendar', shows: 'Morning yoga' },
  {
    name: 'an event opened on the calendar',
    as: 'resident',
    app: 'examples_calendar_tile',
    // The title can stand on the calendar more than once, and a click that matches several
    // elements fails.
    open: page => page.getByText('Morning yoga').first().click(),
    shows: 'Recurring Type',
  },
  { name: 'an event with its pattern', as: 'resident', portal: '/examples/calendar#event/create', shows: 'Recurring Type' },
  { name: 'a new calendar', as: 'admin', portal: '/examples/calendar#calendar/create', shows: 'Create Calendar' },
  { name: 'a task with its schedules', as: 'admin', portal: '/admin/core_task#edit/1', shows: 'Emails' },
  { name: 'a reminder', as: 'admin', portal: '/admin/core_reminder#edit/1', shows: 'Reminder Recipient' },
] satisfies Screen[];
