/*
 * Fills a site with example to-dos, social messages and timeline entries. Their times are kept as
 * distances in days and become timestamps when `seed` runs, so that they lie around that day. A
 * timeline entry is inserted before its reminder, which needs the entry's id.
 */
import dayjs from 'dayjs';
import { timestampOf } from '../../../src/lib/entity';
import type { Seed } from '../../seed/seed';

/**
 * In seconds, so `3 * day` is 259,200 and `12 * hour` is 43,200.
 */
const [hour, day] = [3600, 86_400];
const help = 'https://help.example.org';

const todos = [
  { name: 'Property logos', setup_message: 'Upload a logo for every property.', url: `${help}/properties/branding` },
  { name: 'Curfew times', setup_message: 'Set the curfew for residents under 18.', url: `${help}/curfew` },
  { name: 'Ticket payments', setup_message: 'Connect the account that ticket money is paid into.', url: `${help}/events/payments` },
];

const messages = [
  { social_network: '1', inDays: 1, social_message: 'Applications for next semester open on Monday.' },
  { social_network: '3', inDays: 2, social_message: 'The rooftop garden is in bloom. Come up and see.' },
  { social_network: '3', inDays: 6, social_message: 'Open day: tours every half hour from ten.' },
];

const entries = [
  { name: 'Lift serviced', inDays: -6, action: 'completed', description: 'Both lifts passed.' },
  { name: 'Fire drill', inDays: 6, action: 'planned', reminder: { message: 'Announce the fire drill', before: [3 * day, 12 * hour] } },
  { name: 'Room inspections', inDays: 14, action: 'planned', reminder: { message: 'Give notice of inspections', before: [4 * day] } },
];

export function seed(seed: Seed) {
  // `startOf('hour')` clears the minutes and seconds that `hour(10)` leaves as they are now.
  const atTen = (inDays: number) => timestampOf(dayjs().add(inDays, 'day').hour(10).startOf('hour').toDate());
  for (const todo of todos) seed.insert('Core.SetupTodo', todo);
  seed.insert('Core.SetupTodoMessage', { name: 'Privacy policy', setup_message: 'Have it read by your lawyer.', url: `${help}/privacy` });
  // `inDays` is taken out of the message, as it only serves to work out `published`.
  for (const { inDays, ...message } of messages) seed.insert('Core.SocialTodoMessage', { ...message, published: atTen(inDays) });
  seed.insert('Core.SocialCampaign', { name: 'Open day', url: 'https://www.example.org/open-day', short_url: 'example.org/open' });

  for (const { inDays, reminder, ...entry } of entries) {
    const timeline_id = seed.insert('Core.Timeline', { ...entry, date: atTen(inDays) });
    // Negative, as the reminder comes before its entry: 12 hours before is -43,200. An entry
    // without a reminder gives undefined here and is skipped below.
    const _reminder_schedules = reminder?.before.map(seconds => ({ type: 'Relative', date: -seconds }));
    if (reminder) seed.save('Core.Reminder', { message: reminder.message, timeline_id, _reminder_schedules });
  }
}
