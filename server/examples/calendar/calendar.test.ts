/*
 * Seeds the example calendar and checks that a resident still sees every day of an activity after
 * its calendar is hidden and then deleted.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../testing';
import { calendar } from '.';

test('an activity is seen on all its days, also when its calendar is not public any more, or deleted', async () => {
  const site = serverForTest();
  calendar.seed!(site.seed);
  site.as('resident@example.com');
  const days = async () => {
    const { body } = await site.request('GET', '/feature/examples/examplesactivity/api?expand=event.event_occurrences');
    return body[0]._event_id._event_occurrences.length;
  };
  const calendars = site.server.records('Core.Calendar');
  const { id } = calendars.first({ name: 'Common room' })!;
  const seen = [await days()];
  calendars.save({ public: 0 }, id);
  seen.push(await days());
  calendars.remove([id]);
  // Twelve is the count of the weekly 'Morning yoga', the first activity that is seeded.
  expect([...seen, await days()]).toEqual([12, 12, 12]);
});
