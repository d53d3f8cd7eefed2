/*
 * Drives the events calendar in a browser as staff, and the resident app and public page that show
 * its results. Each journey signs in through the `portal` or `app` fixture, works the side panel
 * and the dialogs above it, then reads the records back over the API, so that what is on screen
 * and what is stored are both checked. The steps of a journey build on each other: an event made
 * early on is published, moved, shared or sold later, and its reminder post is compared after each
 * change. Requests are refused or held on purpose, to see that the page recovers and that nothing
 * is stored twice.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import { board, button, cardOf, open, publishEvent } from './events';
import { comeBack, expect, holdRequest, phone, press, test, type Site } from './fixtures';
import { newHouse } from './house';
import { largePicture, photo } from './photo';
import { admit } from './residents';

const [staff, corporate, resident] = ['staff@example.com', 'corporate@example.com', 'resident@example.com'];
const events = '/admin/corvanta/corvantaevent/api';

const panel = (page: Page) => page.locator('.side-panel');
/**
 * Dialogs can stack, a message above the form that caused it. The last one is on top, and once it
 * is answered the same helper finds the form again.
 */
const dialog = (page: Page) => page.getByRole('dialog').last();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();
const act = (page: Page, name: string) => button(panel(page), name).click();
const answer = (page: Page, name: string) => button(dialog(page), name).click();
/**
 * The exact match keeps an event apart from its offspring: "Copy X" and "Again X" do not count as
 * entries of "X".
 */
const entry = (page: Page, name: string) => page.locator('.ec-event').filter({ has: page.getByText(name, { exact: true }) });
/**
 * Answers the first request of this method with a 422 and lets later ones through, so the same
 * button can be pressed again to succeed. Await it before the click, or the request may leave
 * before the route is in place. Each call has its own flag, so a second call on the same address
 * refuses once more.
 */
const refuseOnce = (page: Page, address: RegExp, method: string) => {
  let hasRefused = false;
  return page.route(address, route => {
    // Falling back, unlike continuing, still gives other handlers for the same address their turn,
    // such as an earlier refusal.
    if (hasRefused || route.request().method() !== method) return route.fallback();
    hasRefused = true;
    return route.fulfill({ status: 422, json: { message: 'Not just now.' } });
  });
};

/**
 * Reads as the administrator whoever is signed in on the page, so a check does not depend on what
 * that person may see.
 */
const stored = async (site: Site, path: string) => (await site.as('admin@example.com'))('GET', path);

/** Opens an event in the list of its month, where no day folds its entries away. */
async function openEvent(page: Page, { name, start }: { name: string; start: string }) {
  // Counts months through from year to year, so that a difference holds across New Year: December
  // 2025 is 24311 and January 2026 is 24312, one turn apart.
  const monthOf = (date: Date) => date.getFullYear() * 12 + date.getMonth();
  // Times may come day first or year first. "18-03-2027 18:00:00" becomes "2027-03-18T18:00:00",
  // while a text that starts with the year does not match the pattern and only gets its "T".
  const months = monthOf(new Date(start.replace(/^(\d\d)-(\d\d)-(\d{4})/, '$3-$2-$1').replace(' ', 'T'))) - monthOf(new Date());
  await press(page, 'list');
  // Turns are counted from today's month, so the calendar must still stand on it when this is
  // called. A negative difference turns back, and zero presses nothing.
  for (let turn = 0; turn < Math.abs(months); turn++) await press(page, months > 0 ? 'Next month' : 'Previous month');
  await entry(page, name).click();
}

test('staff create, publish, move and copy an event, and make another from the library', async ({ portal, site }) => {
  // The tags must show up as plain text: were they taken for markup, the exact match in `entry`
  // would find nothing. The random end tells this run's event from those of earlier runs.
  const name = `<i>Tea</i> ${randomUUID().slice(0, 4)}`;
  const year = new Date().getFullYear() + 2;
  const named = (text: string) => stored(site, `${events}?CorvantaEvent_name=${encodeURIComponent(text)}&expand=propertys`);
  const [harbour] = await (await site.as(staff))('GET', '/feature/corvanta/corvantaportfolio/api');
  const page = await portal(staff, `/events/pelbrook-staff/portfolio/${harbour.id}`);

  await press(page, 'Add event');
  await expect(panel(page).getByRole('tab')).toHaveText(['Event']);
  await panel(page).getByLabel('Title').fill(name);
  // The 15th occurs once in a month's grid, as the days of the neighbouring months at its edges do
  // not reach that far.
  const middle = page.locator('.ec-day:has([datetime$="-15"])');
  // A drag of 40 pixels inside one cell selects that whole day. Its end is exclusive, hence
  // midnight of the 16th below.
  await middle.dragTo(middle, { sourcePosition: { x: 8, y: 8 }, targetPosition: { x: 48, y: 8 } });
  await expect(panel(page).getByLabel('End').first()).toHaveValue(/^16\/.* 12:00 AM$/);
  // The start is set forward and then back, to see that the fields derived from it follow both
  // ways. From 10 March 18:00 come a deadline one day earlier and, as the stored record shows, an
  // end one hour later.
  for (const day of [12, 10]) {
    await panel(page).getByLabel('Start').fill(`${day}/03/${year} 06:00 PM`);
    await page.keyboard.press('Tab');
  }
  await middle.click({ position: { x: 8, y: 8 } }); // Only closes the calendar of "End".
  await expect(panel(page).getByLabel('RSVP deadline')).toHaveValue(`09/03/${year} 06:00 PM`);
  // With one house left out, the event no longer stands for the whole portfolio: `portfolio_id` is
  // stored as null and the two remaining houses are listed instead.
  await panel(page).getByLabel('Banksia Court').uncheck();
  await act(page, 'Create');
  await expect(entry(page, name)).toBeVisible();
  await expect(panel(page).getByRole('tab')).toHaveText(['Event', 'Details', 'Attendees', 'Report']);
  const [made] = await named(name);
  expect(made).toMatchObject({
    end: `${year}-03-10 19:00:00`,
    is_published: 0,
    portfolio_id: null,
    propertys: { length: 2 },
  });
  const reminders = () => stored(site, `/admin/corvanta/corvantapost/api?CorvantaPost_event_id=${made.id}`);

  await act(page, 'Publish');
  await expect(panel(page)).toContainText('Feature Image is required.');
  await panel(page)
    .getByLabel('Add image')
    .setInputFiles(await photo(page, 'tea.jpg', 4000, 3000));
  // The label changes once the picture has been taken into the form. Publishing before that could
  // still fail for want of an image.
  await expect(panel(page).getByLabel('Change image')).toBeAttached();
  await refuseOnce(page, /corvantaevent\/api/, 'PUT');
  await act(page, 'Publish');
  await expect(page.getByText('Not just now.')).toBeVisible();
  // A reminder must not outlive a publishing that was refused, so none may exist until the second
  // press has gone through.
  expect(await reminders()).toEqual([]);
  await act(page, 'Publish');
  await expect(page.getByText('The event has been published.')).toBeVisible();
  await expect
    .poll(reminders)
    .toMatchObject([{ title: `Upcoming Event: ${name} (10-03 18:00 to 10-03 19:00)`, type: 'alert', is_scheduled: 1 }]);

  // A save on one tab does not undo what another has saved.
  await tab(page, 'Event');
  await panel(page).getByLabel('Venue').fill('Roof');
  await tab(page, 'Details');
  await expect(panel(page)).toContainText('The changes on the tab “Event” are not saved yet.');
  await act(page, 'Save');
  await answer(page, 'OK');
  await tab(page, 'Event');
  const end = panel(page).getByLabel('End').first();
  await end.fill(`12/03/${year} 07:30 PM`); // Before the start of that day is given.
  // An end typed by hand is kept where it fits: with the start on the 12th it stays at 19:30 that
  // day, and is not pushed on by the two days it was ahead. When the start goes back to the 10th,
  // the end goes along and keeps its hour and a half.
  for (const day of [12, 10]) {
    await panel(page).getByLabel('Start').fill(`${day}/03/${year} 06:00 PM`);
    await page.keyboard.press('Tab');
    await expect(end).toHaveValue(`${day}/03/${year} 07:30 PM`);
  }
  await end.fill(`10/03/${year} 08:00 PM`);
  const empty = page.locator(`.ec-day:has([datetime="${year}-03-25"])`);
  await empty.dragTo(empty, { sourcePosition: { x: 8, y: 8 }, targetPosition: { x: 18, y: 8 } }); // A hasty click beside all entries moves none.
  await act(page, 'Save');
  await expect(page.getByText('The event has been saved.')).toBeVisible();
  // Remembered for two uses: to notice that the reminder has taken over the new poster, and to put
  // the old one back by hand afterwards.
  const [{ feature_image: formerPoster }] = await named(name);
  // The venue comes from one tab, the picture and the published state from the other. A save that
  // sent stale values of the other tab would have reset one of them.
  expect(await named(name)).toMatchObject([{ venue: 'Roof', is_published: 1, feature_image: expect.any(Number) }]);

  // The reminder follows the event's times and its picture, and keeps what was written into it.
  await expect.poll(reminders).toMatchObject([{ title: `Upcoming Event: ${name} (10-03 18:00 to 10-03 20:00)` }]);
  const ask = await site.as('admin@example.com');
  // The id is looked up at each call, so a change goes to the reminder as it is stored at that
  // moment.
  const change = async (values: object) => ask('PUT', `/admin/corvanta/corvantapost/api/${(await reminders())[0].id}`, values);
  await change({ details: 'Bring a mug.' });
  await tab(page, 'Details');
  await panel(page)
    .getByLabel('Change image')
    .setInputFiles(await photo(page, 'poster.jpg', 400, 300));
  await act(page, 'Save');
  await expect.poll(async () => (await reminders())[0].feature_image).not.toBe(formerPoster);
  // The reminder's picture now differs from the event's by choice. Like the details, it has to
  // survive the move that follows.
  await change({ feature_image: formerPoster });
  // Hovering may scroll the page, and mouse positions count from the viewport, so the target day
  // is measured only after it. The move goes in steps, so that the calendar sees a drag and not a
  // jump.
  await entry(page, name).hover();
  await page.mouse.down();
  const day = (await page.locator(`.ec-day:has([datetime="${year}-03-18"])`).boundingBox())!;
  await page.mouse.move(day.x + day.width / 2, day.y + day.height / 2, { steps: 5 });
  await page.mouse.up();
  await expect(dialog(page)).toContainText(`You are about to move "${name}". Any unsaved changes will be lost.\nIt will last one hour`);
  // Not awaited here, because the request is sent only after "Yes": waiting at this point would
  // never end. While it is held, another form is opened, which the late answer must not close.
  const moving = holdRequest(page, /corvantaevent\/api\/\d/);
  await answer(page, 'Yes');
  const held = await moving;
  await press(page, 'Add event');
  await held.continue();
  // The move from the 10th to the 18th shifts the deadline by the same eight days, from the 9th to
  // the 17th.
  await expect.poll(() => named(name)).toMatchObject([{ start: `${year}-03-18 18:00:00`, rsvp_deadline: `${year}-03-17 18:00:00` }]);
  // The reminder goes out at the time of the deadline and ends when the event starts. The two
  // values written by hand are still there.
  await expect
    .poll(reminders)
    .toMatchObject([
      { schedule_date: `17-03-${year} 18:00:00`, end_date: `18-03-${year} 18:00:00`, details: 'Bring a mug.', feature_image: formerPoster },
    ]);
  await act(page, 'Close'); // What was opened meanwhile is still there.

  await entry(page, name).click();
  await tab(page, 'Details');
  await refuseOnce(page, /corvantaevent\/api/, 'PUT');
  await act(page, 'Unpublish');
  await expect(page.getByText('Not just now.')).toBeVisible();
  // While the event is still published its reminder must stay. It goes once the second press is
  // accepted.
  expect(await reminders()).toHaveLength(1);
  await act(page, 'Unpublish');
  await expect(page.getByText('The event has been unpublished.')).toBeVisible();
  await expect.poll(reminders).toEqual([]);

  // A template and a copy have what stands in the form, also where it is not saved.
  await tab(page, 'Event');
  await panel(page).getByLabel('Custom question').fill('Milk or lemon?');
  await act(page, 'Add to library');
  await answer(page, 'Yes');
  await expect(page.getByText('added to the library')).toBeVisible();
  // Left unsaved on purpose: the copy gets one house, while the event itself keeps both and is
  // found under this house in the filter below.
  await panel(page).getByLabel('Wattle House').uncheck();
  await act(page, 'Copy');
  await dialog(page).getByLabel('Start Date').fill(`25/03/${year} 08:00 PM`);
  await page.keyboard.press('Enter');
  await act(page, 'Create');
  await expect(entry(page, `Copy ${name}`)).toBeVisible();
  expect(await named(`Copy ${name}`)).toMatchObject([{ end: `${year}-03-25 21:00:00`, venue: 'Roof', propertys: { length: 1 } }]);

  await press(page, 'All properties');
  await page.getByRole('group', { name: 'Properties' }).getByLabel('Select all').uncheck();
  await expect(entry(page, name)).toHaveCount(0);
  await page.getByRole('group', { name: 'Properties' }).getByLabel('Wattle House').check();
  await expect(entry(page, name)).toBeVisible();
  await page.keyboard.press('Escape');
  await page.setViewportSize({ width: 1280, height: 600 }); // A laptop: no day may show a mere number of events.
  await expect(entry(page, name)).toBeVisible();
  await press(page, 'Add event');
  // A new event starts with the houses of the filter, here the one that is ticked, and not with
  // the whole portfolio.
  await expect(panel(page).locator('.event-targets :checked')).toHaveCount(1);
  await expect(panel(page).getByLabel('Wattle House')).toBeChecked();
  await act(page, 'Close');

  await tab(page, 'Library');
  await page.getByRole('button', { name }).click();
  await expect(panel(page).getByRole('tab')).toHaveText(['Event', 'Details']);
  await act(page, 'Apply');
  await dialog(page).getByLabel('Title').fill(`Again ${name}`);
  await answer(page, 'Copy');
  // No house has been chosen yet. Choosing one is all that is changed before the next attempt,
  // which succeeds.
  await expect(dialog(page)).toContainText('Event details are invalid.');
  await answer(page, 'OK');
  await dialog(page).getByLabel('Banksia Court').check();
  await answer(page, 'Copy');
  await expect(page.getByText('added to the calendar')).toBeVisible();
  // The required question was typed after the last save, so it can have come here only through the
  // template.
  expect(await named(`Again ${name}`)).toMatchObject([
    { is_library: 0, custom_question_required: 1, _propertys: [{ name: 'Banksia Court' }] },
  ]);

  await act(page, 'Delete');
  await answer(page, 'Yes');
  await expect(page.getByRole('button', { name })).toHaveCount(0);

  await tab(page, 'Calendar'); // On the month that was left, with its filter.
  await expect(entry(page, name)).toBeVisible();

  // A colleague puts it off while the calendar stands open.
  await ask('PUT', `${events}/${made.id}`, { start: `${year}-06-18 18:00:00`, end: `${year}-06-18 19:00:00` });
  // The calendar shows March. Once it has fetched the events again, the one now in June has to be
  // gone from it.
  await comeBack(page);
  await expect(entry(page, name)).toHaveCount(0);
});

test('an event that moves to another house takes its reminder along, and its template starts unpublished on a day to come', async ({
  portal,
  site,
}) => {
  // Houses of its own keep the posts of other journeys away from these residents, so the lists
  // they read can be compared exactly.
  const [former, next] = [await newHouse(site), await newHouse(site)];
  const residents = [await former.admit(), await next.admit()];
  // Publishing asks for a picture, so one is borrowed from a template. At least one library event
  // must exist.
  const [{ feature_image }] = await stored(site, `${events}?CorvantaEvent_is_library=1`);
  const event = await publishEvent(site, { is_published: 0, property_id: former.id, portfolios: [former.portfolio_id], feature_image });
  const page = await portal(corporate, '/events/corporate');
  await openEvent(page, event);
  await expect(entry(page, event.name)).toHaveAccessibleDescription(/hidden from residents/);
  // With forced colours a tint is lost, so the dashed border has to tell an unpublished event from
  // the others.
  await page.emulateMedia({ forcedColors: 'active' });
  await expect(entry(page, event.name)).toHaveCSS('border-top-style', 'dashed');
  await tab(page, 'Details');
  await act(page, 'Publish');
  await expect(page.getByText('The event has been published.')).toBeVisible();
  await expect(entry(page, event.name)).not.toHaveAccessibleDescription(/hidden from residents/);
  await page.emulateMedia({ forcedColors: 'none' });
  await tab(page, 'Event');
  // The new house is ticked before the old one is cleared, so the form has a house at every
  // moment.
  await panel(page).getByLabel(next.name).check();
  await panel(page).getByLabel(former.name).uncheck();
  await act(page, 'Save');

  const reminder = `/admin/corvanta/corvantapost/api`;
  const reminders = () => stored(site, `${reminder}?CorvantaPost_event_id=${event.id}&expand=propertys`);
  await expect.poll(async () => (await reminders())[0].propertys).toEqual([next.id]);
  const [{ id }] = await reminders();
  // Put into the past and published by hand, so that residents can read it now and the journey
  // need not wait for its date.
  await former.admin('PUT', `${reminder}/${id}`, { schedule_date: '2025-01-01 10:00:00', is_published: 1 });
  const read = await Promise.all(
    residents.map(async ({ email }) => (await site.as(email))('GET', '/feature/corvanta/corvantapost/api?student_session_posts=1')),
  );
  expect(read.map(posts => posts.map((post: { id: number }) => post.id))).toEqual([[], [id]]);

  await act(page, 'Add to library');
  await answer(page, 'Yes');
  await expect(page.getByText('added to the library')).toBeVisible();
  const [template] = await stored(site, `${events}?CorvantaEvent_is_library=1&CorvantaEvent_name=${event.name}`);
  // A template's own time may have long passed. Setting it back makes the copy start from a date
  // that must be refused.
  await former.admin('PUT', `${events}/${template.id}`, { start: '2025-01-01 10:00:00', end: '2025-01-01 11:00:00', rsvp_deadline: null });
  await page.reload();
  await tab(page, 'Library');
  await page.getByRole('button', { name: event.name }).click();
  await act(page, 'Apply');
  await dialog(page).getByLabel(next.name).check();
  await answer(page, 'Copy');
  await answer(page, 'OK');
  await expect(dialog(page)).toContainText('Start Date must not be in the past');
  const year = new Date().getFullYear() + 1;
  // Only the day is typed. The time of the template stays, which gives 10:00 on 5 March in the
  // stored copy.
  await dialog(page).getByLabel('Start Date').fill(`05/03/${year}`);
  await page.keyboard.press('Tab');
  await answer(page, 'Copy');
  await expect(page.getByText(`added to the calendar on`)).toContainText(`5 March ${year}, unpublished.`);
  const copies = await stored(site, `${events}?CorvantaEvent_is_library=0&CorvantaEvent_name=${event.name}`);
  // The event and its copy share a name, so the copy is the one with another id. It is unpublished
  // although the event it descends from was published.
  expect(copies.find((copy: { id: number }) => copy.id !== event.id)).toMatchObject({ start: `${year}-03-05 10:00:00`, is_published: 0 });

  await portal('admin@example.com', `/admin/corvanta_event#edit/${event.id}`);
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Late tea');
  await press(page, 'Save Event');
  // The date that was chosen for it stays.
  const renamed = { title: expect.stringContaining('Upcoming Event: Late tea'), schedule_date: '01-01-2025 10:00:00' };
  await expect.poll(reminders).toMatchObject([renamed]);
  // Each save leads back to the list, so the form is opened anew for each round. Unpublishing
  // removes the reminder and publishing makes one again.
  for (const isPublished of [false, true]) {
    await page.goto(`/admin/corvanta_event#edit/${event.id}`);
    await page.getByLabel('Is published').setChecked(isPublished);
    await press(page, 'Save Event');
    await expect(page).toHaveURL('/admin/corvanta_event'); // The reminder belongs to the save.
    expect(await reminders()).toHaveLength(isPublished ? 1 : 0);
  }
  await former.admin('DELETE', `${events}/${event.id}`);
  expect(await reminders()).toEqual([]);
});

test('staff share photos of a finished event once, and residents and visitors see them', async ({ portal, app, site }) => {
  // Three days back leaves room for the gap between UTC, in which this date is written, and local
  // time: the event is over in any time zone.
  const day = new Date(Date.now() - 3 * 86_400_000).toISOString().slice(0, 10);
  const event = await publishEvent(site, { start: `${day} 16:00:00`, end: `${day} 17:00:00`, is_published: 0 });
  const page = await portal(corporate, '/events/corporate');
  await openEvent(page, event);
  await tab(page, 'Share');
  await act(page, 'Share');
  await expect(dialog(page)).toContainText('Please add a post summary');
  await answer(page, 'OK');
  await panel(page).getByLabel('Post event summary').fill('Forty <b>mugs</b>.');
  // Clicked and not checked, because this box asks first and "No" leaves it empty, whereas `check`
  // would insist on a tick.
  await panel(page).getByLabel('Share on Corporate Facebook').click();
  await answer(page, 'No');
  await panel(page).getByLabel('Share on Website Newsfeed').check();
  await panel(page).getByLabel('Share on mobile app').check();
  // Waiting for the count after each upload shows that the second picture joins the first and does
  // not replace it.
  for (const count of [1, 2]) {
    await panel(page)
      .getByLabel('Add image')
      .setInputFiles(await largePicture(page));
    await expect(panel(page).getByLabel('Remove image')).toHaveCount(count);
  }
  // Leaving the tab with an unfinished share asks first. "No" stays, and the share below goes on
  // from the same form.
  await tab(page, 'Report');
  await answer(page, 'No');

  // The photos of a share that was refused are not stored again by the next one.
  await refuseOnce(page, /is_posting=true/, 'PUT');
  await act(page, 'Share');
  await answer(page, 'Yes');
  await expect(page.getByText('Not just now.')).toBeVisible();
  await panel(page).getByLabel('Remove image').first().click();
  await answer(page, 'Yes');
  // Both clicks fall into one turn of the page, before it can disable the button. The next line
  // looks for a dialog without `last`, so it fails if two have opened.
  await button(panel(page), 'Share').evaluate((share: HTMLElement) => [share.click(), share.click()]);
  await expect(page.getByRole('dialog')).toContainText('places: Pelbrook Website Newsfeed, student mobile app.');
  await answer(page, 'Yes');
  await expect(page.getByText('The event has been shared.')).toBeVisible();
  await tab(page, 'Report');
  await expect(panel(page)).toContainText(`e-${event.id}p-${event.property_id}`);
  const shared = await stored(site, `${events}/${event.id}?expand=has_images|has_images.image`);
  // Two pictures were added and one was removed after the refusal, so exactly one may be stored.
  // Leftovers of the refused attempt would raise the count.
  expect(shared).toMatchObject({ shared_on_facebook: 0, has_images: { length: 1 } });
  expect(shared._has_images[0]._image.size).toBeLessThanOrEqual(300_000); // Each phone loads them all.

  await portal(null, '/whats-on');
  await page.getByRole('link', { name: 'News' }).click();
  await press(page, event.name);
  await expect(dialog(page)).toContainText('Properties: Wattle House');
  await expect(dialog(page).getByRole('img')).toHaveCount(1);

  await app(resident, `${board}/posts`);
  // What staff typed is shown with its tags as text. Were they rendered as markup, the tags would
  // be missing from the text compared here.
  await expect(cardOf(page, event.name)).toContainText('Forty <b>mugs</b>.');
  await expect(cardOf(page, event.name).getByRole('img')).toHaveCount(1);
});

test('the guest list for the door is printed whole: paper is as narrow as a phone, and does not scroll', async ({ portal, site }) => {
  const [admin, event] = [await site.as('admin@example.com'), await publishEvent(site, {})];
  const { items } = await admin('GET', `/admin/corvanta/corvantastudent/api?CorvantaStudent_property_id=${event.property_id}&page=1`);
  // Extra guests are stored as JSON text within their host's registration, so they add no row of
  // their own to the list.
  const additional_attendees = JSON.stringify([{ first_name: 'Omar', last_name: 'Haddad' }]);
  for (const { id } of items)
    await admin('POST', '/admin/corvanta/corvantastudentevent/api', { event_id: event.id, student_id: id, additional_attendees });
  const page = await portal(staff, `/events/pelbrook-staff/property/${event.property_id}`);
  await openEvent(page, event);
  await tab(page, 'Attendees');
  await expect(panel(page).getByRole('time')).toContainText(/day \d+\w\w \w+ \d+:\d\d/); // Next week's list has the same name.
  const guests = panel(page).getByRole('listitem');
  await expect(guests).toHaveCount(25);
  await page.setViewportSize({ width: 718, height: 1000 });
  await page.emulateMedia({ media: 'print' });
  await expect(guests.last().getByText('Omar Haddad')).toBeVisible(); // He has a ticket, and would be turned away.
  // Visibility alone does not tell whether a row is cut off. If the panel still scrolled inside
  // itself, the last row would end below the document and the difference would be negative; a
  // document 3000 high with the row ending at 2900 gives 100.
  const below = await guests.last().evaluate(row => document.documentElement.scrollHeight - row.getBoundingClientRect().bottom);
  expect(below).toBeGreaterThan(0);
});

test.describe('phone', () => {
  test.use(phone);

  test('a resident pays for themselves and a guest, and is charged once although the answer is lost', async ({ app, site }) => {
    const asks = { custom_question: 'Any allergies?', custom_question_required: 1, custom_answer_required: 1 };
    const [{ id, name }, second] = [
      await publishEvent(site, { ticket_price: 12.5, max_tickets: 4, ...asks }),
      await publishEvent(site, { ticket_price: 5 }),
    ];
    // Payments are picked by the event's name in their body, so those for other events do not
    // count.
    const charged = async (item: string) => (await site.outbox({ kind: 'payment' })).filter(({ body }) => body.includes(item));
    const page = await app(resident, board);
    await button(await open(page, name), 'Get Tickets').click();
    await answer(page, 'Agree To Waiver');
    await page.getByLabel('Response').fill('Nuts');
    await answer(page, 'Next');
    // Three tickets at 12.50 make 37.50: the resident and two guests. One guest is dropped again
    // further down, which leaves 25.00.
    await page.getByLabel('Ticket Amount: (max. 4)').fill('3');
    await expect(dialog(page)).toContainText('$37.50');
    await page.keyboard.press('Enter');
    await page.getByPlaceholder('First Name').first().fill('Sam');
    await answer(page, 'Back');
    await answer(page, 'One fewer');
    await answer(page, 'Proceed to Payment');
    await answer(page, 'Next');
    await expect(dialog(page)).toContainText('All attendees must be completed!');
    await answer(page, 'OK');
    await expect(dialog(page)).toContainText('Last name must be set');
    // Without `first`, this fails if more than one guest is still asked for. The first name typed
    // before going back is not typed again, yet has to be in the stored record.
    await page.getByPlaceholder('Last Name').fill('Li');
    await answer(page, 'Next');
    await expect(page.getByLabel('Test card')).toBeVisible();
    await answer(page, 'Pay Now');
    await expect(dialog(page)).toContainText(/Card Ending In:\s*1111/);
    // A picture that failed to load has a natural width of 0, so this proves that the receipt's
    // image has arrived.
    await expect(dialog(page).locator('.receipt img')).toHaveJSProperty('naturalWidth', 24);
    await answer(page, 'Done');
    await expect(page.getByRole('main')).toContainText('More Details (1)');
    expect(await charged(name)).toMatchObject([{ subject: '$25.00' }]);
    expect(await stored(site, `/admin/corvanta/corvantastudentevent/api?CorvantaStudentEvent_event_id=${id}`)).toMatchObject([
      { status: 'PAID', quantity: 2, custom_answer: 'Nuts', additional_attendees: '[{"first_name":"Sam","last_name":"Li"}]' },
    ]);

    await press(page, 'Close');
    const card = await open(page, second.name);
    // The first card is turned down and charges nothing. With the second the payment is made but
    // its answer does not arrive, so the resident must end up as going without paying again.
    for (const [index, outcome, wayOut] of [
      [1, 'The card was declined.', 'OK'],
      [2, 'Cannot connect to the payment server', 'Close'],
    ] as const) {
      await button(card, 'Get Tickets').click();
      await answer(page, 'Agree To Waiver');
      await answer(page, 'Proceed to Payment');
      await page.getByLabel('Test card').selectOption({ index });
      await answer(page, 'Pay Now');
      await expect(dialog(page)).toContainText(outcome);
      await answer(page, wayOut);
      await expect(card.locator('[aria-busy=true]')).toHaveCount(0); // It asks whether the payment arrived after all.
    }
    await expect(button(card, 'Going')).toBeVisible();
    expect(await charged(second.name)).toHaveLength(1);
  });

  test('staff check in at the door and remove a resident, whose place goes to one who has waited', async ({ app, portal, site }) => {
    const admin = await site.as('admin@example.com');
    const feature_image = (await admin('GET', `${events}?CorvantaEvent_is_library=1`))[0].feature_image;
    const event = await publishEvent(site, { ticket_count: 2, has_waitlist: 1, feature_image });
    const neighbour = async (lastname: string) => ({ ...(await admit(site, lastname)), member_name: `Robin ${lastname}` });
    const [first, second] = [await neighbour('Early'), await neighbour('Rowdy')];
    // These two take both tickets, so the resident who comes next is offered the waitlist and no
    // ticket.
    for (const { id } of [first, second]) {
      await admin('POST', '/admin/corvanta/corvantastudentevent/api', { event_id: event.id, student_id: id, custom_answer: 'Peanuts' });
    }
    const page = await app(resident, `${board}/${event.id}`);
    await press(page, 'Join Waitlist');
    await expect(page.getByRole('button', { name: 'In Waitlist' })).toBeVisible();

    await portal(staff, `/events/pelbrook-staff/property/${event.property_id}`);
    await openEvent(page, event);
    await tab(page, 'Attendees');
    await expect(panel(page)).toContainText('2 attending out of 2 tickets');
    const rowOf = ({ member_name }: { member_name: string }) => panel(page).getByRole('listitem').filter({ hasText: member_name });
    await refuseOnce(page, /corvantastudentevent\/api/, 'PUT');
    await rowOf(first).getByRole('button', { name: 'Check In' }).click();
    await expect(page.getByText('Not just now.')).toBeVisible();
    await rowOf(first).getByRole('button', { name: 'Check In' }).click();
    await expect(rowOf(first).locator('[aria-live]')).toContainText('Checked in');

    const notices = () => admin('GET', `/admin/corvanta/corvantapost/api?expand=students&CorvantaPost_title=${event.name}`);
    await rowOf(second).getByText(second.member_name).click();
    await expect(rowOf(second)).toContainText('Answer: Peanuts');
    await refuseOnce(page, /removeResidentFromEvent/, 'POST');
    // The refused removal must tell nobody. The one that succeeds sends a single notice, to the
    // removed resident alone.
    for (const [outcome, told] of [
      ['Failed to remove resident from event', []],
      ['Resident has been removed from the event', [[second.id]]],
    ] as const) {
      await rowOf(second).getByRole('button', { name: 'Remove' }).click();
      await answer(page, 'Yes');
      await expect(dialog(page)).toContainText(outcome);
      await answer(page, 'OK');
      expect((await notices()).map(({ students }: { students: number[] }) => students)).toEqual(told);
    }
    // The free place is not filled by itself: the count drops from two to one, and whoever waits
    // has to be told and get the ticket.
    await expect(panel(page)).toContainText('1 attending out of 2 tickets');

    await act(page, 'WAITLISTED');
    const late = await neighbour('Latecomer'); // Joins after the list has been loaded.
    await admin('POST', '/admin/corvanta/corvantastudentevent/api', { event_id: event.id, student_id: late.id, status: 'WAITLISTED' });
    await act(page, 'Send Message To Waitlisted');
    // The event's name in the title is what lets `notices` find this message as well.
    await panel(page).getByRole('textbox', { name: 'Title' }).first().fill(`A place is free at ${event.name}`);
    // Another filter would change who receives the half-written message, so the page asks first,
    // and "Keep editing" leaves the waitlist selected.
    await act(page, 'GOING');
    await answer(page, 'Keep editing');
    await expect(button(panel(page), 'WAITLISTED')).toHaveAttribute('aria-pressed', 'true');
    await act(page, 'Create');
    await expect(dialog(page)).toContainText('Post has been sent to selected residents');
    // The newest post comes first. The message may have gone to others who wait, so its list only
    // has to contain the latecomer, while the notice of removal still has its one reader.
    expect((await notices()).map(({ students }: { students: number[] }) => students)).toEqual([
      expect.arrayContaining([late.id]),
      [second.id],
    ]);

    // A message that was missed is offered as soon as the app opens.
    await page.context().clearCookies();
    await app(resident, board);
    await press(page, 'View');
    await expect(page.getByRole('main')).toContainText(`A place is free at ${event.name}`);
    await page.goto(`/app/#${board}/${event.id}`);
    await press(page, 'Get Tickets');
    await press(page, 'Agree To Waiver');
    await expect(page.getByRole('main').getByRole('listitem')).toHaveCount(2);
  });
});
