/*
 * Takes one browser page through the event board, the drafts, the audit log and the event editor.
 * On each screen the data is changed through the API while the page stands open, then comeBack is
 * called and the new state has to appear. The house, guest and event come first because the later
 * steps use their ids.
 */
import { dayOf } from '../src/lib/entity/dates';
import { cardOf } from './events';
import { comeBack, expect, press, test } from './fixtures';
import { api, corporate, newHouse, openTab, unique } from './house';

test('whoever left a page open overnight finds there what others have changed, and what they were typing', async ({ portal, site }) => {
  const house = await newHouse(site);
  const guest = await house.admit();
  const { member_name } = await house.admin('GET', api('student', guest.id));
  const [{ feature_image }] = await house.admin('GET', `${api('post')}?CorvantaPost_is_library=1`);
  // 86,400,000 ms are 24 hours, so the event still lies ahead at whatever hour this runs.
  const day = dayOf(new Date(Date.now() + 86_400_000));
  const times = { start: `${day} 18:00:00`, end: `${day} 19:00:00` };
  const event = await house.ask('POST', api('event'), {
    name: unique('Tea'),
    ...times,
    feature_image,
    is_published: 1,
    property_id: house.id,
  });
  const change = (values: object) => house.ask('PUT', api('event', event.id), values);

  const page = await portal(guest.email, '/event-board');
  await expect(cardOf(page, event.name)).toBeVisible();
  const name = unique('Coffee');
  await change({ name });
  await comeBack(page);
  await expect(cardOf(page, name)).toBeVisible();

  await portal(corporate, `/posts/corporate/property/${house.id}`);
  await expect(page.getByText('There are no drafts')).toBeVisible();
  await house.ask('POST', api('post'), { title: 'The lift stands still', type: 'alert', feature_image, propertys: [house.id] });
  await comeBack(page);
  await expect(page.getByText('The lift stands still')).toBeVisible();

  await house.ask('PUT', api('student', guest.id), { status: 'Late' });
  await portal(corporate, `/residents/auditlog/${guest.id}`);
  const resolved = page.getByRole('row', { name: 'Late' }).locator('td.resolved').first();
  // Seen empty first, so that only the second status change can fill it.
  await expect(resolved).toBeEmpty();
  await house.ask('PUT', api('student', guest.id), { status: 'Ok', status_changed: 1 });
  await comeBack(page);
  await expect(resolved).not.toBeEmpty();

  await portal(corporate, `/events/corporate/property/${house.id}`);
  await press(page, 'list');
  // Compares year and month: run on 31 January, the event falls in 02 while today is in 01, and
  // the calendar has to be turned once.
  if (day.slice(0, 7) !== dayOf().slice(0, 7)) await press(page, 'Next month');
  await page.locator('.ec-event').click();
  // Left unsaved on purpose: the refresh has to bring in the new venue without overwriting this.
  await page.getByLabel('Summary').fill('Bring a mug');
  await openTab(page, 'Attendees');
  await expect(page.getByText('No Attendees')).toBeVisible();
  await change({ venue: 'Roof' });
  await house.admin('POST', api('studentevent'), { event_id: event.id, student_id: guest.id });
  await comeBack(page);
  await expect(page.getByRole('listitem').filter({ hasText: member_name })).toBeVisible();
  await openTab(page, 'Event');
  await expect(page.getByLabel('Venue')).toHaveValue('Roof');
  await expect(page.getByLabel('Summary')).toHaveValue('Bring a mug');
});
