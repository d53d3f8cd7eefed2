import { expect, test } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { recordOf } from '../../lib/data';
import '../model';
import { updateReminder } from './reminders';

test('who saves an event that a colleague has published meanwhile takes away no message about it, nor the words of its reminder', async () => {
  const { near, feature_image, add, stored, list } = firmForTest('corporate');
  const waiting = { event_id: near.Event, feature_image, type: 'alert', is_scheduled: 1, schedule_date: at(1) };
  add('Post', { ...waiting, title: 'Upcoming Event: Near film', details: 'Bring a cushion.' });
  add('Post', { ...waiting, title: 'The film begins later' });

  const event = recordOf('Corvanta.Event').set(stored('Event', near.Event), { fromServer: true });
  await updateReminder(event, event.copy().set({ is_published: 0 }));
  const posts = await list('Post', `CorvantaPost_event_id=${near.Event}&sort=title`);
  expect(posts).toMatchObject([
    { title: 'The film begins later' },
    { title: expect.stringContaining('Upcoming Event: Near film ('), details: 'Bring a cushion.' },
  ]);
});
