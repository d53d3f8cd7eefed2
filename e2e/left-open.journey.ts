import { dayOf } from '../src/lib/entity/dates';
import { cardOf } from './events';
import { comeBack, expect, test } from './fixtures';
import { api, newHouse, unique } from './house';

test('whoever left a page open overnight finds there what others have changed', async ({ portal, site }) => {
  const house = await newHouse(site);
  const guest = await house.admit();
  const [{ feature_image }] = await house.admin('GET', `${api('post')}?CorvantaPost_is_library=1`);
  const day = dayOf(new Date(Date.now() + 86_400_000));
  const times = { start: `${day} 18:00:00`, end: `${day} 19:00:00` };
  const event = await house.ask('POST', api('event'), {
    name: unique('Tea'),
    ...times,
    feature_image,
    is_published: 1,
    property_id: house.id,
  });

  const page = await portal(guest.email, '/event-board');
  await expect(cardOf(page, event.name)).toBeVisible();
  const name = unique('Coffee');
  await house.ask('PUT', api('event', event.id), { name });
  await comeBack(page);
  await expect(cardOf(page, name)).toBeVisible();
});
