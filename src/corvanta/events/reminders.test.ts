/*
 * These tests run the reminder functions against a small test firm and then list the posts left
 * for one event. Posts are added as rows beforehand, so each test decides which of them count as
 * the reminder and which are the staff's own messages. In updateReminder the second argument is
 * the former state, and the difference between the two states decides whether a post is retitled,
 * replaced or left alone. followPublishing compares nothing and starts afresh.
 */
import { expect, test } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { recordOf } from '../../lib/data';
import { yearFirst } from '../../lib/entity';
import '../model';
import { followPublishing, updateReminder } from './reminders';

test('only publishing itself replaces the messages that wait for an event, not a save after a colleague has published it', async () => {
  const { near, feature_image, add, stored, list } = firmForTest('corporate');
  const waiting = { event_id: near.Event, feature_image, type: 'alert', is_scheduled: 1, schedule_date: at(1) };
  add('Post', { ...waiting, title: 'Upcoming Event: Near film', details: 'Bring a cushion.' });
  add('Post', { ...waiting, title: 'The film begins later' });

  const postsLeft = () => list('Post', `CorvantaPost_event_id=${near.Event}&sort=title`);
  const event = recordOf('Corvanta.Event').set(stored('Event', near.Event), { fromServer: true });
  // Passed as the former state: unpublished and under another name, as if a colleague had
  // published in between. Only the name counts as a change here, so the post with the usual title
  // is retitled and keeps its details.
  const draft = event.copy().set({ is_published: 0, name: 'Film' });
  await updateReminder(event, draft);
  expect(await postsLeft()).toMatchObject([
    { title: 'The film begins later' },
    { title: expect.stringContaining('Upcoming Event: Near film ('), details: 'Bring a cushion.' },
  ]);

  // Deletes both waiting posts, whatever their titles, and saves one new reminder.
  await followPublishing(event);
  expect(await postsLeft()).toMatchObject([{ title: expect.stringContaining('Upcoming Event: ') }]);
});

test('a reminder moves with its event also under a title that staff have given it, and their message to those who go stays', async () => {
  const { near, feature_image, add, stored, list } = firmForTest('corporate');
  const event = recordOf('Corvanta.Event').set(stored('Event', near.Event), { fromServer: true });
  const waiting = {
    event_id: near.Event,
    feature_image,
    type: 'alert',
    is_scheduled: 1,
    schedule_date: at(1),
    end_date: event.get('start'),
  };
  add('Post', { ...waiting, title: 'A film, tomorrow at half past seven!' });
  // The list of students sets this one apart, although its end date matches too.
  add('Post', { ...waiting, title: 'Bring a cushion', students: [near.Student] });

  const titles = async () => (await list('Post', `CorvantaPost_event_id=${near.Event}&sort=title`)).map(({ title }) => title);
  // A new name moves nothing, so only a post with the usual title would be rewritten, and there is
  // none.
  await updateReminder(event.copy().set({ name: 'Film' }), event);
  expect(await titles()).toEqual(['A film, tomorrow at half past seven!', 'Bring a cushion']);
  // A new start replaces the reworded reminder with a new post under the usual title.
  await updateReminder(event.copy().set({ start: at(6, '21:00'), end: at(6, '23:00') }), event);
  expect(await titles()).toEqual(['Bring a cushion', expect.stringContaining('Upcoming Event: ')]);
});

test('nobody is reminded of an event before they may see it, also when its publish date changes', async () => {
  const { near, stored, list } = firmForTest('corporate');
  const event = recordOf('Corvanta.Event').set({ ...stored('Event', near.Event), schedule_publish: 1 }, { fromServer: true });
  const dates: string[] = [];
  for (const publish_date of [at(2, '12:00'), at(2, '15:00'), at(0)]) {
    const before = event.copy();
    event.set({ publish_date }, { fromServer: true });
    // The first pass has no reminder to move yet, so it publishes; the later two compare with the
    // copy taken before the new date was set.
    await (dates.length ? updateReminder(event, before) : followPublishing(event));
    // Adds each post found, so three dates at the end also show that no pass left two.
    dates.push(...(await list('Post', `CorvantaPost_event_id=${near.Event}`)).map(({ schedule_date }) => yearFirst(schedule_date)));
  }
  // A publish date of at(0) no longer holds the reminder back, so it returns to at(1, '19:30').
  expect(dates).toEqual([at(2, '12:00'), at(2, '15:00'), at(1, '19:30')]);
});

test('nobody is reminded of an event that came without a time, and what staff tell of it stays when it is given one', async () => {
  const { near, feature_image, add, stored, idsOf } = firmForTest('corporate');
  const event = recordOf('Corvanta.Event').set({ ...stored('Event', near.Event), start: '0000-00-00 00:00:00' }, { fromServer: true });
  const reminders = () => idsOf('Post', `CorvantaPost_event_id=${near.Event}`);
  await followPublishing(event);
  await updateReminder(event.copy().set({ name: 'Film' }), event);
  expect(await reminders()).toEqual([]);
  const told = add('Post', {
    event_id: near.Event,
    feature_image,
    type: 'alert',
    is_scheduled: 1,
    schedule_date: at(1),
    title: 'Bring a cup',
  });
  // The former start is empty, so the alert without an end date is not taken for a reminder. With
  // none to replace, no new one is made either.
  await updateReminder(event.copy().set({ start: at(6, '21:00') }), event);
  expect(await reminders()).toEqual([told]);
});
