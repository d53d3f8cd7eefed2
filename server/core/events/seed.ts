/*
 * Stores sample calendars and events with their spaces, attendees and reminders, dated from the
 * day it runs. The order matters: each insert returns an id that later ones refer to.
 */
import dayjs from 'dayjs';
import type { Seed } from '../../seed/seed';

const inDays = (days: number) => dayjs().add(days, 'day');
const on = (days: number, start_time: string, end_time: string) => {
  const day = inDays(days).format('YYYY-MM-DD');
  return { start_date: day, end_date: day, start_time, end_time };
};

export function seed(seed: Seed) {
  // The `publicCalendar` scope asks for `public = 1`, so the open day, the tour and the drill can
  // be seen through it.
  const house = seed.insert('Core.Calendar', { name: 'House calendar', public: 1 });
  const roster = seed.insert('Core.Calendar', { name: 'Staff roster' });
  const event = (name: string, calendar: number, values: object): number =>
    seed.save('Core.Event', { name, calendars: [calendar], ...values }).id;

  const openDay = event('Open day', house, {
    ...on(12, '10:00', '16:00'),
    description: 'Future residents and their families look around.',
  });
  const tour = event('Tour of the rooms', house, { ...on(12, '11:00', '12:00'), parent_id: openDay });
  const drill = event('Fire drill', house, {
    ...on(4, '09:30', '10:00'),
    is_recurring: 1,
    _recurring_pattern_id: { recurring_type: 'monthly', interval: 3, count: 4 },
  });
  // Starts five days ago, so the series is already under way: with two weeks between them, the six
  // days are -5, 9, 23, 37, 51 and 65 from today. The value in `_recurring_bys` is the weekday of
  // that same first day.
  const meeting = event('Team meeting', roster, {
    ...on(-5, '08:30', '09:15'),
    is_recurring: 1,
    _recurring_pattern_id: { recurring_type: 'weekly', interval: 2, count: 6, _recurring_bys: [{ value: inDays(-5).day() }] },
  });

  const [stall, seat] = ['Stall', 'Seat'].map(name => seed.insert('Core.SpaceType', { name }));
  seed.insert('Core.Space', { name: 'Courtyard stalls', quantity: 8, space_types: [stall], event_id: openDay });
  seed.insert('Core.Space', { name: 'Places on the tour', quantity: 20, space_types: [seat], event_id: tour });

  // Both users must be stored before this runs, as their ids are read right away.
  const [jun, mia] = ['admin', 'resident'].map(name => seed.server.records('Core.User').first({ email: `${name}@example.com` })!);
  seed.insert('Core.Attendee', { user_id: jun!.id, events: [meeting, drill] });
  seed.insert('Core.Attendee', { user_id: mia!.id, events: [tour] });

  const reminders = [
    { message: 'Put up the signs for the open day', about: openDay, days: [10, 11], type: 'PushAndEmail' },
    { message: 'Tell the fire brigade about the drill', about: drill, days: [3], type: 'Email' },
  ];
  for (const { message, about, days, type } of reminders) {
    const reminder_id = seed.insert('Core.Reminder', { message, foreign_entity: 'Event', foreign_id: about });
    // Nine in the morning, in Unix seconds. Days 10 and 11 fall two days and one day before the
    // open day on day 12.
    const dates = days.map(day => inDays(day).hour(9).startOf('hour').unix());
    const reminder_schedules = dates.map(date => seed.insert('Core.ReminderSchedule', { reminder_id, type: 'Fixed', date }));
    seed.insert('Core.ReminderRecipient', { reminder_id, member_id: jun!.member_id, type, reminder_schedules });
  }
}
