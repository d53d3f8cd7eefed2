import { expect, test } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { recordOf } from '../../lib/data';
import '../model';
import { followPublishing, updateReminder } from './reminders';

test('only publishing itself replaces the messages that wait for an event, not a save after a colleague has published it', async () => {
  const { near, feature_image, add, stored, list } = firmForTest('corporate');
  const waiting = { event_id: near.Event, feature_image, type: 'alert', is_scheduled: 1, schedule_date: at(1) };
  add('Post', { ...waiting, title: 'Upcoming Event: Near film', details: 'Bring a cushion.' });
  add('Post', { ...waiting, title: 'The film begins later' });

  const postsLeft = () => list('Post', `CorvantaPost_event_id=${near.Event}&sort=title`);
  const event = recordOf('Corvanta.Event').set(stored('Event', near.Event), { fromServer: true });
  const draft = event.copy().set({ is_published: 0, name: 'Film' });
  await updateReminder(event, draft);
  expect(await postsLeft()).toMatchObject([
    { title: 'The film begins later' },
    { title: expect.stringContaining('Upcoming Event: Near film ('), details: 'Bring a cushion.' },
  ]);

  await followPublishing(event);
  expect(await postsLeft()).toMatchObject([{ title: expect.stringContaining('Upcoming Event: ') }]);
});
