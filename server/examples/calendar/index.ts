/*
 * Describes an example calendar with its activities, who may read their days, and how they are
 * filtered by date. The dates are looked up in the event and its occurrences, so the filters go by
 * event_id. Seeding makes the calendar first, since each event is saved with its id.
 */
import dayjs from 'dayjs';
import { sql, tableOf, type Sql } from '../../sql';
import type { Host } from '../host';

/**
 * The day is a day of the month in which the seeding runs, so keep it at 28 or lower to have it in
 * every month. An entry without repeats takes place once.
 */
const planned = [
  { name: 'Morning yoga', day: 2, from: '07:00', to: '07:45', repeats: { recurring_type: 'weekly', count: 12 } },
  { name: 'Study circle', day: 4, from: '18:00', to: '20:00', repeats: { recurring_type: 'weekly', interval: 2, count: 6 } },
  { name: 'House meeting', day: 12, from: '19:00', to: '20:00', repeats: { recurring_type: 'monthly', count: 6 } },
  { name: "Ana's birthday", day: 20, from: '19:30', to: '23:00', description: 'Bring a plate.' },
];

/** Activities whose event, or one of its occurrences, meets the condition. */
const dated = (condition: Sql) => sql`event_id IN (
  SELECT id FROM ${tableOf('Core.Event')} WHERE (SELECT in_time()) AND ${condition}
  UNION SELECT event_id FROM ${tableOf('Core.EventOccurrence')} WHERE (SELECT in_time()) AND ${condition})`;

export const calendar: Host = {
  name: 'Common room calendar',
  about: 'Click a day to plan something in the common room, once or every week.',
  links: [
    { text: 'The calendar', address: '/examples/calendar' },
    { text: 'In the app', address: '/app/#examples_calendar_tile' },
    { text: 'Create a calendar', address: '/examples/calendar#calendar/create', isForAdministrators: true },
  ],
  scopes: { ofActivity: () => sql`event_id IN (SELECT event_id FROM ${tableOf('Examples.Activity')})` },
  entities: {
    // Everybody sees the activities, also on a calendar that is not public: without its days, a weekly one would seem to take place once.
    'Core.EventOccurrence': { access: { read: ['ofActivity'] } },
    'Examples.Activity': {
      goesWith: ['event_id'],
      filters: {
        // An event counts while it is still going on: one from the 3rd to the 5th meets a start of
        // the 4th. Without an end date its start date stands in.
        calendarStart: day => dated(sql`coalesce(end_date, start_date) >= ${day}`),
        calendarEnd: day => dated(sql`start_date <= ${day}`),
      },
    },
  },
  seed(seed) {
    const calendar_id = seed.insert('Core.Calendar', { name: 'Common room', public: 1 });
    for (const { day, from, to, repeats, ...event } of planned) {
      const date = dayjs().date(day).format('YYYY-MM-DD');
      const span = { start_date: date, end_date: date, start_time: from, end_time: to };
      // Stays undefined for an activity that takes place once, and spreading undefined adds no
      // fields.
      const pattern = repeats && { is_recurring: 1, _recurring_pattern_id: repeats };
      seed.save('Examples.Activity', { _event_id: { ...event, ...span, ...pattern, calendar_id } });
    }
    seed.page({ name: 'Common room', slug: 'examples/calendar', show: 0, security_scheme: 'members' }, [
      { tile: 'Examples.CalendarTile', settings: { name: 'Common room', calendar_id } },
    ]);
  },
};
