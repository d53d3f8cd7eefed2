/*
 * Checks the dates that startAt, renewDeadline and shownFromNow work out for event records, with
 * the clock held at 17:00 on 4 March 2027 in Sydney. Deadlines and publish dates depend on whether
 * a day or a week before the start is still ahead, so the expected values belong to that moment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { recordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import '../model';
import { lengthOf, renewDeadline, shownFromNow, startAt } from './dates';

beforeEach(() => {
  vi.stubEnv('TZ', 'Australia/Sydney');
  vi.useFakeTimers({ now: new Date('2027-03-04T17:00:00+11:00'), toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  ['tomorrow', '2027-03-05 18:00:00', 150, '2027-03-05 20:30:00', '2027-03-04 18:00:00', '2027-02-26 18:00:00'],
  [
    'tonight, which can be booked until it starts',
    '2027-03-04 18:00:00',
    60,
    '2027-03-04 19:00:00',
    '2027-03-04 18:00:00',
    '2027-02-25 18:00:00',
  ],
  ['the day when the clocks go back', '2027-04-04 18:00:00', 60, '2027-04-04 19:00:00', '2027-04-03 18:00:00', '2027-03-28 18:00:00'],
  ['the hour that comes twice', '2027-04-04 02:30:00', 60, '2027-04-04 03:30:00', '2027-04-03 02:30:00', '2027-03-28 02:30:00'],
  ['the day when they go forward', '2027-10-03 09:00:00', 60, '2027-10-03 10:00:00', '2027-10-02 09:00:00', '2027-09-26 09:00:00'],
])('the dates that follow from a start on %s keep to the clock on the wall', (_, start, minutes, end, rsvp_deadline, publish_date) => {
  // For tomorrow at 18:00, a day before is still an hour ahead and becomes the deadline. For
  // tonight it has passed, so the start itself does. On 4 April, 25 hours lie between the two
  // evenings, yet the deadline stays at 18:00.
  const event = startAt(recordOf('Corvanta.Event'), start, minutes);
  expect(event.attributes).toMatchObject({ start, end, rsvp_deadline, publish_date });
  expect(lengthOf(event)).toBe(minutes);
});

const published = { is_published: 1, start: '2027-03-05 16:00:00', publish_date: '2027-03-04 17:30:00' } as const;

test.each<[string, Row, string]>([
  ['published at once', published, '2027-03-04 17:00:00'],
  ['published by schedule', { ...published, schedule_publish: 1 }, published.publish_date],
  ['not published', { ...published, is_published: 0 }, published.publish_date],
])('what is %s does not wait for a publish date without need', (_, values, publish_date) => {
  // An empty result replaces nothing in the spread, so the publish date stays at 17:30.
  expect({ ...values, ...shownFromNow(recordOf('Corvanta.Event', values)) }).toMatchObject({ publish_date });
});

test('an event that residents see stays in sight when it moves, and a draft that has waited past its deadline opens with its bookings', () => {
  const shown = recordOf('Corvanta.Event', { ...published, schedule_publish: 1, publish_date: '2027-03-01 10:00:00' });
  // A week before the new start is 24 April, which would hide the event until then.
  expect(startAt(shown, '2027-05-01 18:00:00', 60).get('publish_date')).toBe('2027-03-01 10:00:00');
  const deadlineOf = (rsvp_deadline: string) => {
    const draft = recordOf('Corvanta.Event', { start: published.start, rsvp_deadline });
    renewDeadline(draft);
    return draft.get('rsvp_deadline');
  };
  // The first deadline is exactly a day before the start and passed an hour ago, so it moves to
  // the start. The second is not, so it counts as chosen and stays.
  expect([deadlineOf('2027-03-04 16:00:00'), deadlineOf('2027-03-04 12:00:00')]).toEqual([published.start, '2027-03-04 12:00:00']);
});

test.each([
  ['had closed yesterday stays closed', '2027-03-04 18:00:00', '2027-03-03 12:00:00', '2027-03-03 20:00:00'],
  ['can be booked until it starts still can be', '2027-03-04 18:00:00', '2027-03-04 18:00:00', '2027-03-04 20:00:00'],
  ['is over opens anew', '2027-02-04 18:00:00', '2027-02-03 18:00:00', '2027-03-04 20:00:00'],
])('an event that is moved to 8 pm today and %s', (_, start, rsvp_deadline, expected) => {
  const event = recordOf('Corvanta.Event', { is_published: 1, start, end: `${start.slice(0, 10)} 19:00:00`, rsvp_deadline });
  // A day before 20:00 today has passed, so an open or finished event gets its start as the
  // deadline. One that is closed but not over gets yesterday at 20:00.
  expect(startAt(event, '2027-03-04 20:00:00', 60).get('rsvp_deadline')).toBe(expected);
});

test.each([
  ['an hour later', '2027-03-13 10:00:00', '2027-03-12 10:00:00', '2027-03-06 10:00:00'],
  ['two days before', '2027-03-11 09:00:00', '2027-03-10 09:00:00', '2027-03-06 09:00:00'],
  ['the day on which it was to come out', '2027-03-06 18:00:00', '2027-03-05 18:00:00', '2027-02-27 18:00:00'],
])('moved to %s, a scheduled event comes out no sooner than it must', (_, start, ...dates) => {
  const scheduled = {
    schedule_publish: 1,
    start: '2027-03-13 09:00:00',
    rsvp_deadline: '2027-03-07 12:00:00',
    publish_date: '2027-03-06 09:00:00',
  } as const;
  const published = recordOf('Corvanta.Event', { ...scheduled, id: 7, is_published: 1 });
  // This first move leaves the copy with a publish date of 26 February, so a later move finds 6
  // March only in the stored record.
  const tried = startAt(published.copy(), '2027-03-05 18:00:00', 60, published);
  const typed = recordOf('Corvanta.Event', scheduled); // In the form of an event that is not stored yet.
  // For 11 March, a week before has passed, so 6 March is kept: it is ahead and before the
  // deadline. For 6 March at 18:00 the deadline is the 5th, so the week before is used after all.
  for (const event of [startAt(tried, start, 60, published), startAt(typed, start, 60, recordOf('Corvanta.Event'))])
    expect([event.get('rsvp_deadline'), event.get('publish_date')]).toEqual(dates);
});
