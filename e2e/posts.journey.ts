/*
 * Follows posts from the staff who write them to the residents who read them, mostly with two
 * views of the same data: the page in the browser and the record that the API returns. A new house
 * serves as a filter in many journeys, since a query for its posts then finds just what the
 * journey made. Drafts, scheduled, published and library posts are told apart by the tab that is
 * selected after a step and by the flags in the record. The small helpers at the top and the
 * bottom find tabs and fields by their visible names and attach a picture too large to be stored
 * as it is.
 */
import type { Page } from '@playwright/test';
import { dayOf } from '../src/lib/entity/dates';
import { comeBack, expect, phone, press, test } from './fixtures';
import { api, corporate, newHouse, unique } from './house';
import { mainTab, phoneOf } from './neighbours';
import { largePicture } from './photo';
import { rowOf, rows, staff } from './residents';

const harbour = '/posts/pelbrook-staff/portfolio/1';
/**
 * Dates in the coming year lie ahead on whatever day the tests run, so a schedule built on them is
 * not refused as past.
 */
const nextYear = new Date().getFullYear() + 1;

const tab = (page: Page, name: string) => page.getByRole('tab', { name });
/**
 * A date field has a calendar to open and is therefore a combobox. The role is chosen by the end
 * of the name, so "Schedule End Date" is one and "Title" is not.
 */
const field = (page: Page, name: string) => page.getByRole(name.endsWith('Date') ? 'combobox' : 'textbox', { name, exact: true });
const actions = (page: Page) => page.locator('.action-bar button');

test('a post is drafted, scheduled and published; the resident reads and dismisses it', async ({ portal, site, browser }) => {
  const house = await newHouse(site);
  const resident = await house.admit();
  const app = await phoneOf(browser, site, resident.email);
  const page = await portal(corporate, `/posts/corporate/property/${house.id}`);
  // Takes the first post of the house, which is enough as long as the journey has made just one.
  // The expanded picture comes under the name with the underscore.
  const stored = async () => (await house.admin('GET', `${api('post')}?CorvantaPost_property_id=${house.id}&expand=feature_image`))[0];

  await press(page, 'Add');
  // Pressed on an empty form, to read both complaints together before anything is filled in.
  await press(page, 'Create');
  await expect(page.getByRole('alert')).toHaveText(['Feature Image is required.', 'Title is required']);
  await pickLargePicture(page);
  // The coupon code is typed while the post is an ad, then the type changes. The stored record
  // below must have no code left over from it.
  await press(page, 'Ad');
  await field(page, 'Coupon code').fill('FREE');
  await press(page, 'Notice');
  // Tags in a title have to come back as plain characters wherever it is shown: in the list, in
  // the notice and on the card.
  await field(page, 'Title').fill('<b>Pizza</b> night');
  await field(page, 'Details').fill('On the roof.');
  // Two quick clicks must still make one post. The list after it is compared as a whole, so a
  // second row would fail.
  await page.getByRole('button', { name: 'Create' }).dblclick();
  await expect(rows(page)).toHaveText([/<b>Pizza<\/b> night\s+Notice\s+[\d/]+\s+Tom Walker/]);
  await expect(page.getByText('The post has been saved as a draft.')).toBeVisible();
  expect(await stored()).toMatchObject({ is_published: 0, coupon_code: null });
  // 102,400 bytes are 100 times 1024. The chosen picture is about five times as large, so it must
  // have been made smaller on the way.
  expect((await stored())._feature_image.size).toBeLessThanOrEqual(102_400);

  await page.getByLabel('Schedule', { exact: true }).check();
  await field(page, 'Schedule Date').fill('01-01-2020 18:00');
  await press(page, 'Save');
  await expect(page.getByText('Schedule Date must not be in the past')).toBeVisible();
  await field(page, 'Schedule Date').fill(`05-03-${nextYear} 18:00`);
  await field(page, 'Schedule End Date').fill(`06-03-${nextYear} 18:00`);
  await press(page, 'Save');
  await expect(tab(page, 'Scheduled')).toHaveAttribute('aria-selected', 'true');
  expect(await stored()).toMatchObject({
    is_scheduled: 1,
    is_published: 0,
    schedule_date: expect.stringContaining(`05-03-${nextYear} 18:00`),
  });
  // Scheduling alone must not notify anybody; the push belongs to the publishing.
  expect(await site.outbox({ kind: 'push', to: resident.email })).toEqual([]);

  // Published by hand, it does not wait for its date any longer.
  await press(page, 'Preview');
  await expect(page.getByRole('article')).toContainText('On the roof.');
  await press(page, 'Publish now');
  await expect(page.getByText('The post has been published.')).toBeVisible();
  await expect(tab(page, 'Published')).toHaveAttribute('aria-selected', 'true');
  await expect(actions(page)).toHaveText(['Edit', 'Delete']);
  // Publishing by hand leaves the schedule in the record, so its end date still stands.
  expect(await stored()).toMatchObject({ is_scheduled: 1, end_date: expect.stringContaining(`06-03-${nextYear} 18:00`) });

  await mainTab(app, 'Notices').click();
  await expect(app.getByRole('article')).toHaveText([/notice\s+<b>Pizza<\/b> night\s+On the roof.\s+a few seconds ago/]);
  await app.getByRole('button', { name: 'Dismiss <b>Pizza' }).click();
  await expect(app.getByText('No notifications')).toBeVisible();
  // The same delivery comes twice, after the resident has dismissed the notice. It brings the
  // notice back, but once, and the badge counts 1 and not 2.
  for (const _delivery of [1, 2])
    await app.request.post('/outbox/push', { data: { member: resident.member, trigger: `trigger:app:post:${(await stored()).id}` } });
  await expect(app.getByRole('article')).toHaveCount(1);
  await expect(mainTab(app, 'Notices').locator('sup')).toHaveText('1');
  await mainTab(app, 'Explore').click();
  await press(app, 'Menu');
  await press(app, 'Market place');
  await expect(app.locator('.post-card')).toHaveText([/<b>Pizza<\/b> night/]);
  // Seeing the post in the market place counts as having read it, so the badge goes although
  // Notices was not opened.
  await expect(mainTab(app, 'Notices').locator('sup')).toBeHidden();

  const { feature_image } = await stored();
  // Published over the API while the app stands open at the market place. The card has to appear
  // by itself, and above the older one.
  const lift = await house.admin('POST', api('post'), {
    title: 'Lift',
    type: 'alert',
    feature_image,
    propertys: [house.id],
    is_published: 1,
    push_to_mobile_app: 1,
  });
  await expect(app.locator('.post-card')).toHaveText([/Lift/, /Pizza/]);

  await press(page, 'Edit');
  await field(page, 'Details').fill('In the kitchen.');
  // Saves from the preview, so what was typed in the form has to survive the change of view.
  await press(page, 'Preview');
  await press(page, 'Save');
  await expect(page.getByText('Residents are not notified of the change.')).toBeVisible();
  await press(page, 'Edit');
  await press(page, 'Unpublish');
  await expect(tab(page, 'Drafts')).toHaveAttribute('aria-selected', 'true');
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page.getByText('There are no drafts')).toBeVisible();
  // Two changes reach the app together when it is shown again: the deleted post is gone and the
  // other has a new title, in the market place and among the notices.
  await house.admin('PUT', api('post', lift.id), { ...lift, title: 'Stairs' });
  await comeBack(app);
  await expect(app.locator('.post-card')).toHaveText([/Stairs/]);
  await mainTab(app, 'Notices').click();
  await expect(app.getByRole('article')).toHaveText([/Stairs/]);
  // The resident's phone is a page besides the one of the portal, so this journey closes its
  // context itself.
  await app.context().close();
});

test('a post joins the library, and its copy goes to the ticked properties only', async ({ portal, site }) => {
  const [template, title] = [unique('Template'), unique('Copy')];
  const page = await portal(staff, harbour);
  await rows(page).filter({ hasText: 'Priya Nair' }).first().click();
  // The new title is never saved in the post. It goes into the library with the template, and the
  // post stays changed, which is why leaving it for another tab asks about discarding.
  await field(page, 'Title').fill(template);
  await press(page, 'Add to library');
  await press(page, 'Yes');
  await expect(page.getByText('added to the library')).toBeVisible();
  await tab(page, 'Library').click();
  await expect(page.getByRole('dialog')).toContainText('discard your changes');
  await press(page, 'Discard');

  await portal(corporate, '/posts/corporate');
  await tab(page, 'Library').click();
  await rowOf(page, template).click();
  await press(page, 'Apply');
  const question = page.getByRole('dialog', { name: 'Copy post into drafts' });
  await question.getByLabel('Title').fill(title);
  // Pressed before a property is ticked, to see that the copy is refused and the question stays
  // open with its title.
  await press(page, 'Copy');
  await expect(page.getByText('Please select a Property for this Post.')).toBeVisible();
  await press(page, 'OK');
  for (const name of ['Wattle House', 'Banksia Court']) await question.getByLabel(name).check();
  await press(page, 'Copy');
  await expect(rowOf(page, title)).toHaveClass(/active/);

  const ask = await site.as(staff);
  // The rest of the answer is gathered in "more" and must be empty: one copy shared by two
  // properties, not one copy for each.
  const [copy, ...more] = await ask('GET', `${api('post')}?CorvantaPost_title=${title}&expand=propertys`);
  expect([copy.is_library, copy.is_published, more]).toEqual([0, 0, []]);
  // Sorted, since the order in which the properties come back is of no importance here.
  expect(copy._propertys.map(({ name }: { name: string }) => name).toSorted()).toEqual(['Banksia Court', 'Wattle House']);
});

test('on the page of one property a template is copied to it, with the dates that were chosen', async ({ portal, site }) => {
  const house = await newHouse(site);
  const page = await portal(corporate, `/posts/corporate/property/${house.id}`);
  await tab(page, 'Library').click();
  await rowOf(page, 'Hot water back by noon').first().click();
  // Ticked in the template before it is applied, so that the question about the copy asks for the
  // dates as well.
  await page.getByLabel('Schedule', { exact: true }).check();
  await press(page, 'Apply');
  const question = page.getByRole('dialog', { name: 'Copy post into drafts' });
  await expect(question).toContainText(`Copying post to ${house.name}`);
  await question.getByRole('combobox', { name: 'Schedule End Date' }).fill(`06-03-${nextYear} 18:00`);
  // Takes the focus out of the date field before the copy is made.
  await question.getByLabel('Title').click();
  await press(page, 'Copy');
  await expect(tab(page, 'Scheduled')).toHaveAttribute('aria-selected', 'true');
  // An array in toMatchObject must also agree in length, so this says too that there is just one
  // post.
  expect(await house.admin('GET', `${api('post')}?CorvantaPost_property_id=${house.id}`)).toMatchObject([
    { is_library: 0, is_published: 0, is_scheduled: 1, end_date: expect.stringContaining(`06-03-${nextYear} 18:00`) },
  ]);
});

test('a message to the one resident on a waiting list reaches nobody else, and staff read whom one to all guests misses', async ({
  portal,
  site,
}) => {
  const house = await newHouse(site);
  // One resident for each case: on the waiting list, going, and going with a lease that has ended.
  const [waiting, going, gone] = [await house.admit(), await house.admit(), await house.admit({ lease_end: '28-02-2026' })];
  // The event is to be published, and that needs a picture, so it borrows the one of a library
  // post.
  const [{ feature_image }] = await house.admin('GET', `${api('post')}?CorvantaPost_is_library=1`);
  // Hour 24 is midnight at the start of the next day, and the date rolls over with it: from 31
  // January it becomes 1 February.
  const tomorrow = dayOf(new Date(new Date().setHours(24))); // An event of today would be over at midnight.
  const [name, start, end] = [unique('Tea'), `${dayOf()} 23:00:00`, `${tomorrow} 23:00:00`];
  const event = await house.admin('POST', api('event'), {
    name,
    start,
    end,
    feature_image,
    is_published: 1,
    has_waitlist: 1,
    property_id: house.id,
  });
  for (const { id } of [going, gone])
    await house.admin('POST', api('studentevent'), { event_id: event.id, student_id: id, status: 'GOING' });
  await house.admin('POST', api('studentevent'), { event_id: event.id, student_id: waiting.id, status: 'WAITLISTED' });

  const page = await portal(corporate, `/events/corporate/property/${house.id}`);
  await page.getByText(name).first().click();
  await tab(page, 'Attendees').click();
  await page.getByRole('button', { name: /^Waitlisted/i }).click();
  await press(page, 'Send Message To Waitlisted');
  await field(page, 'Title').fill('A place is free');
  await press(page, 'Create');
  await expect(page.getByText('Post has been sent to selected residents', { exact: true })).toBeVisible();

  // Asks as the resident in question, so the answer is what that person gets and not what staff
  // can see.
  const postsOf = async ({ email }: { email: string }) => (await site.as(email))('GET', `${api('post')}?student_session_posts=1`);
  expect(await postsOf(waiting)).toMatchObject([{ title: 'A place is free', event_id: event.id }]);
  // The resident who is going belongs to the same event and house, so an empty list shows that the
  // message was limited by status.
  expect(await postsOf(going)).toEqual([]);

  await press(page, 'OK');
  await page.getByRole('button', { name: /^Going/i }).click();
  await press(page, 'Send Message To Attendees');
  await field(page, 'Title').fill('The tea is off');
  await press(page, 'Create');
  // The pattern allows no comma between "reach" and the end, so a list of several residents would
  // not match. The one who is named must be the one whose lease has ended.
  await expect(page.getByText(/It does not reach [^,]*$/)).toContainText(`<${gone.email}>`);

  // It names no property, and its author may still want to change it or take it back.
  await page.goto(`/posts/corporate/portfolio/${house.portfolio_id}`);
  await tab(page, 'Published').click();
  await expect(page.getByRole('row', { name: 'A place is free' }).first()).toBeVisible();
});

test('what is typed outlasts a late answer and a refusal', async ({ page, portal, site }) => {
  const elsewhere = await newHouse(site);
  let answer!: () => void;
  const late = new Promise<void>(resolve => (answer = resolve));
  // Holds back the requests to the posts API until answer() is called. After that the promise is
  // settled and later requests pass without delay.
  await page.route(/corvantapost\/api\?/, async route => {
    const request = route.request();
    await late;
    // As if the property had been taken from her since the page was opened.
    await route.continue(request.method() === 'POST' ? { postData: { ...request.postDataJSON(), propertys: [elsewhere.id] } } : {});
  });
  await portal(staff, harbour);
  await press(page, 'Add');
  await field(page, 'Title').fill('Half a thou');
  answer();
  await expect(rows(page).first()).toBeVisible();
  // The list has arrived in the meantime. It must neither open another post over the form nor take
  // the focus from the field.
  await expect(field(page, 'Title')).toBeFocused();

  await pickLargePicture(page);
  await page.getByLabel('Select All').check();
  await press(page, 'Create');
  await expect(page.locator('.veska-message.alert')).toBeVisible();
  // After the refusal the text is still in the form to be sent again, and the list does not show a
  // post that was never stored.
  await expect(field(page, 'Title')).toHaveValue('Half a thou');
  await expect(rowOf(page, 'Half a thou')).toBeHidden();

  await portal(staff, `/posts/pelbrook-staff/property/${elsewhere.id}`);
  await expect(page.getByText('This is not one of your portfolios or properties.')).toBeVisible();
});

test('headings sort one way, until "Published" shows the newest again', async ({ portal }) => {
  const page = await portal(staff, '/posts/pelbrook-staff/property/2');
  await tab(page, 'Published').click();
  // The titles are read at once and without waiting, so the list has to be there first. An active
  // row shows that it is.
  await expect(rows(page).first()).toHaveClass(/active/);
  const titles = () => rows(page).locator('.leading').allInnerTexts();
  const newestFirst = await titles();
  // Two clicks leave the list sorted upwards. If the second turned the order round, the comparison
  // with the sorted titles would fail.
  await page.getByRole('button', { name: 'Title' }).dblclick();
  await expect.poll(titles).toEqual(newestFirst.toSorted());
  // Going to another tab and back drops the chosen sorting, so the order first read has to return.
  for (const name of ['Drafts', 'Published']) await tab(page, name).click();
  await expect.poll(titles).toEqual(newestFirst);
});

test('the list of published posts is printed as wide as the sheet, although one of them is always open beside it', async ({ portal }) => {
  const page = await portal(staff, harbour);
  await tab(page, 'Published').click();
  await expect(page.getByRole('complementary', { name: 'Post' })).toBeVisible();
  await page.emulateMedia({ media: 'print' });
  // Side by side the two would share the width. Equal widths on paper mean that they stand one
  // below the other.
  const [list, panel] = await page.locator('.posts-lists, .side-panel').evaluateAll(parts => parts.map(part => part.clientWidth));
  expect(list).toBe(panel);
});

test('the administrations of posts and events take a large picture, and say what a schedule and a published event lack', async ({
  portal,
  site,
}) => {
  const house = await newHouse(site);
  // Gives back the expectation itself, not a result, so that the caller can add the matcher to it.
  const refusals = (page: Page) => expect(page.locator('small.error'));
  const picture = (page: Page) => page.locator('.embedded-image input[type=file]').first();

  const page = await portal('admin@example.com', '/admin/corvanta_post#create');
  await field(page, 'Title').fill(unique('Lift'));
  await picture(page).setInputFiles(await largePicture(page));
  await page.getByLabel('Is scheduled').check();
  await press(page, 'Save Post');
  await refusals(page).toHaveText(['Schedule Date is required', 'Schedule End Date is required']);
  // With the box cleared the two dates are not needed any more, and the same form can be saved
  // without them.
  await page.getByLabel('Is scheduled').uncheck();
  await press(page, 'Save Post');
  await expect(page.getByText('The post has been saved.')).toBeVisible();

  await page.goto('/admin/corvanta_event#create');
  await field(page, 'Name').fill('Picnic');
  await page.locator('[name=start]').fill(`05-03-${nextYear} 18:00`);
  // Two hours after the start, so the form has nothing to say about the times and the missing
  // picture is the one complaint.
  await page.locator('[name=end]').fill(`05-03-${nextYear} 20:00`);
  await page.getByLabel('Property', { exact: true }).selectOption(String(house.id));
  await page.getByLabel('Is published').check();
  await press(page, 'Save Event');
  await refusals(page).toHaveText(['Feature Image is required.']);
  await picture(page).setInputFiles(await largePicture(page));
  await press(page, 'Save Event');
  await expect(page.getByText('The event has been saved.')).toBeVisible();
  const reminders = () => house.admin('GET', `${api('post')}?CorvantaPost_property_id=${house.id}`);
  // Publishing the event also makes a scheduled post that names it. It is asked for repeatedly
  // because it may come a little after the event is saved.
  await expect.poll(reminders).toMatchObject([{ title: expect.stringContaining('Picnic'), is_scheduled: 1 }]);
});

test.describe('phone', () => {
  test.use(phone);

  test('a published post covers the list only when it is asked for, and can be left', async ({ portal }) => {
    const page = await portal(staff, harbour);
    await tab(page, 'Published').click();
    // The post that is opened along with the list does not cover it on a phone; it takes this
    // click on a row to show it.
    await rows(page).first().click();
    await expect(actions(page)).toHaveText(['Edit', 'Delete']);
    await press(page, 'Back to the list');
    // Whoever uses the keyboard goes on from the row they came from, not from the top of the page.
    await expect(rows(page).first().getByRole('button')).toBeFocused();
  });
});

/** Noise of about half a megabyte. */
async function pickLargePicture(page: Page) {
  await page.getByLabel('Add image').setInputFiles(await largePicture(page));
  // Waits for the label to change, which tells that the picture has been taken in. It need only be
  // in the document, since a file field may well be hidden.
  await expect(page.getByLabel('Change image')).toBeAttached();
}
