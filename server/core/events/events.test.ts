/*
 * Covers how occurrences follow an event and its pattern, which spans are refused, which reminders
 * go with an event, and what a member may see. Apart from the table of days, each test starts a
 * server of its own, so no rows carry over. Some write through `recordOf`, others through
 * `server.records`, requests or `seed`, and the results are then read back from the server.
 */
import { expect, it } from 'vitest';
import '../../../src/entities';
import { recordOf } from '../../../src/lib/data';
import { serverForTest } from '../../testing';
import { daysOf } from './occurrences';

const days = (first: string, pattern: object) => daysOf(first, pattern).join(' ');

// With both a count and a last day, whichever comes first ends the row: nine daily turns, cut at 1
// February, leave two days. Each turn is counted from the first day, so 29 February does not pull
// March down to the 29th.
it.each([
  [{ recurring_type: 'weekly', interval: 2, count: 3 }, '2040-01-31 2040-02-14 2040-02-28'],
  [{ recurring_type: 'monthly', until: '2040-03-31' }, '2040-01-31 2040-02-29 2040-03-31'],
  [{ recurring_type: 'daily', count: 9, until: '2040-02-01' }, '2040-01-31 2040-02-01'],
  [{ recurring_type: 'yearly', until: '2039-01-01' }, ''],
])('the days of %o', (pattern, expected) => expect(days('2040-01-31', pattern)).toBe(expected));

it('occurrences follow their event and its pattern, but for those that a person has made, changed or deleted', async () => {
  const { server, as } = serverForTest();
  as('admin@example.com');
  const occurrences = server.records('Core.EventOccurrence');
  const planned = () => occurrences.list({ sort: 'start_date' }).map(row => `${row.start_date} ${row.start_time} ${row.status}`);
  const on = (start_date: string) => occurrences.first({ start_date })!.id;
  const _recurring_pattern_id = { recurring_type: 'weekly', count: 4 } as const;
  const event = await recordOf('Core.Event').save({
    start_date: '05-03-2040',
    start_time: '10:00',
    is_recurring: 1,
    _recurring_pattern_id,
  });
  // The pattern gives 5, 12, 19 and 26 March. Cancelling, moving and removing each set the
  // occurrence to NULL in `planned`, so replanning neither erases these nor fills their days
  // again.
  occurrences.save({ status: 'cancelled' }, on('2040-03-12'));
  occurrences.save({ start_date: '2040-03-20', end_date: '2040-03-20' }, on('2040-03-19'));
  occurrences.remove([on('2040-03-26')]);
  // This one never had a row in `planned`, so replanning does not touch it.
  occurrences.save({ event_id: event.id, start_date: '2040-03-07', start_time: '08:00' });
  const own = ['2040-03-07 08:00 created', '2040-03-12 10:00 cancelled', '2040-03-20 10:00 created'];

  await event.save({ start_time: '11:00' });
  await event.related('recurring_pattern_id')!.fetch();
  // The fifth turn is 2 April. As 12, 19 and 26 March are settled, only 5 March and 2 April are
  // made anew.
  await event.related('recurring_pattern_id')!.save({ count: 5 });
  expect(planned()).toEqual(['2040-03-05 11:00 created', ...own, '2040-04-02 11:00 created']);

  await event.save({ recurring_pattern_id: null });
  expect([planned(), server.records('Core.Event').get(event.id).is_recurring]).toEqual([own, 0]);
  server.records('Core.RecurringPattern').save({ recurring_type: 'weekly', count: 1, event_id: event.id });
  expect(planned()).toEqual(['2040-03-05 11:00 created', ...own]);
  const another = await recordOf('Core.Event').save({ start_date: '06-03-2040' });
  // Moving a pattern replans both events: the former loses its flag and its planned day, the other
  // gains 6 March, without a time.
  server.records('Core.RecurringPattern').save({ event_id: another.id }, server.records('Core.RecurringPattern').first({})!.id);
  expect([event, another].map(({ id }) => server.records('Core.Event').get(id!).is_recurring)).toEqual([0, 1]);
  expect(planned()).toEqual(['2040-03-06 null created', ...own]);
  for (const one of [event, another]) await one.destroy();
  expect([planned(), server.records('Core.RecurringPattern').count()]).toEqual([[], 0]);
});

// An end time before the start time is refused only within one day, so 22:00 to 02:00 passes when
// it ends a day later. `undefined` stands for no error.
it.each([
  [{ start_time: '25:99' }, 'start_time'],
  [{ start_date: '01-03-2040', end_date: '28-02-2040' }, 'end_date'],
  [{ start_date: '01-03-2040', end_date: '2040-03-01', start_time: '10:00', end_time: '9:30' }, 'end_time'],
  [{ start_date: '01-03-2040', end_date: '02-03-2040', start_time: '22:00', end_time: '02:00' }, undefined],
])('the span %o is refused at %s, on both sides', async (span, key) => {
  const { as, request } = serverForTest();
  as('admin@example.com');
  const { body } = await request('POST', '/admin/core/coreevent/api', span);
  for (const errors of [recordOf('Core.Event', span).validate(), body.errors]) expect(Object.keys(errors ?? {})[0]).toBe(key);
});

it('reminders go with their event', async () => {
  const { server, seed, as } = serverForTest();
  as('admin@example.com');
  const [party, audit] = ['Party', 'Audit'].map(name => seed.insert('Core.Event', { name }));
  const about = [party, audit].map(foreign_id => ({ foreign_entity: 'Event', foreign_id }));
  // The last one has the party's number but another kind, so removal by `foreign_id` alone would
  // wrongly take it too.
  for (const one of [...about, { foreign_entity: 'EventOccurrence', foreign_id: party }]) seed.insert('Core.Reminder', one);
  await recordOf('Core.Event', { id: party }).destroy();
  expect(server.records('Core.Reminder').list()).toMatchObject([{ foreign_id: audit }, { foreign_entity: 'EventOccurrence' }]);
});

it('a member sees only what stands on a public calendar, and changes none of it', async () => {
  const { server, seed, as, request } = serverForTest();
  for (const [name, isPublic] of Object.entries({ Party: 1, Audit: 0 })) {
    const calendar_id = seed.insert('Core.Calendar', { name, public: isPublic });
    // `joinCalendar` turns `calendar_id` into an entry in `calendars`, which the scope reads. A
    // count of 1 gives each event a single occurrence.
    seed.save('Core.Event', {
      name,
      calendar_id,
      start_date: '2040-01-01',
      is_recurring: 1,
      _recurring_pattern_id: { recurring_type: 'daily', count: 1 },
    });
  }
  as('resident@example.com');
  for (const kind of ['calendar', 'event', 'eventoccurrence', 'recurringpattern'])
    expect((await request('GET', `/feature/core/core${kind}/api`)).body).toHaveLength(1);
  const { id } = server.records('Core.Event').first({ name: 'Party' })!;
  expect((await request('GET', `/feature/core/coreevent/api/${id}`)).status).toBe(200);
  // 403 and not 404, because the member may read this event but not write it.
  expect((await request('PUT', `/feature/core/coreevent/api/${id}`, { name: 'Mine' })).status).toBe(403);
});
