/*
 * Tests what the administration of events does around checking, saving and deleting, by calling
 * its hooks in the order in which a form would. The first three tests work on single records, the
 * last on a small firm with a server of its own, where a save has effects on the posts that wait
 * for the event.
 */
import { expect, test } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { connect, recordOf } from '../../lib/data';
import '../model';
import administration from './event';

test('an event joins the portfolios of the properties that an administrator picks for it', async () => {
  const [one, other] = [7, 8].map(portfolio_id => ({ id: portfolio_id, portfolio_id }));
  // Portfolio 7 is named by the event and by a property, yet must appear once; 8 comes only from
  // the second property.
  const event = recordOf('Corvanta.Event', { portfolios: [7], _property_id: one, _propertys: [one, other] });
  await administration.beforeSave(event);
  expect(event.get('portfolios')).toEqual([7, 8]);
});

test('an administrator cannot take the picture from an event that is published', async () => {
  const stored = recordOf('Corvanta.Event').set({ id: 4, is_published: 1, feature_image: 5 }, { fromServer: true });
  const event = stored.copy().set({ feature_image: null });
  // Puts the check on the event, which `validate` then runs.
  await administration.beforeCheck(event, stored);
  expect(event.validate()).toMatchObject({ feature_image: 'Feature Image is required.' });
});

test('an event that an administrator deletes takes along its reminders, also where the server then forgets whose they were', async () => {
  const deleted: string[] = [];
  connect({
    send(address, { method }) {
      if (method === 'DELETE') deleted.push(address);
      // Once anything is deleted the post has lost its event, so a search for event 4 finds
      // nothing.
      const event_id = deleted.length ? null : 4;
      return Response.json(address.includes(`event_id=${event_id}`) ? [{ id: 9, event_id, is_scheduled: 1 }] : []);
    },
  });
  const event = recordOf('Corvanta.Event', { id: 4 });
  // The reminders are looked up here, while the server still knows them; the returned function
  // deletes them after the event is gone.
  const afterwards = await administration.beforeDelete([event]);
  await event.destroy();
  await afterwards();
  expect(deleted.map(address => address.split('/').slice(-3).join('/'))).toEqual(['corvantaevent/api/4', 'corvantapost/api/9']);
});

// The numbers are `is_published` when the form opened, on the server at saving, and as the
// administrator leaves it; then come the titles that remain. In the last row 0 stays 0, so the
// administrator switched nothing and the post stays.
test.each([
  ['publishes', 0, 0, 1, ['Upcoming Event']],
  ['withdraws', 1, 1, 0, []],
  ['only renames', 1, 1, 1, ['Doors open at 7']],
  ['renames while a colleague publishes', 0, 1, 0, ['Doors open at 7']],
] as const)('what waits for an event that an administrator %s', async (_, opened, present, wanted, left) => {
  const { near, feature_image, add, stored, list, site } = firmForTest('administrator');
  add('Post', { event_id: near.Event, feature_image, type: 'alert', is_scheduled: 1, schedule_date: at(1), title: 'Doors open at 7' });
  site.server.records('Corvanta.Event').store({ is_published: present }, near.Event);
  const model = recordOf('Corvanta.Event').set({ ...stored('Event', near.Event), is_published: opened }, { fromServer: true });
  // Must come before `beforeSave`, which compares the draft with the copy that is kept here.
  administration.beforeForm(model);
  const draft = model.copy().set({ name: 'Film', is_published: wanted });
  await administration.beforeSave(draft);
  await administration.afterSave(await draft.save());
  // Keeps the part of a title before its first colon.
  const titles = (await list('Post', `CorvantaPost_event_id=${near.Event}`)).map(({ title }) => title.split(':')[0]);
  expect(titles).toEqual(left);
});
