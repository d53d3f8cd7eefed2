/*
 * Leads residents, staff, managers and administrators through the app and the portal, and checks
 * what their pages send back as well as what they show. For most journeys an automatic fixture
 * collects the requests in `sent`; `savesOf` picks the bodies of the PUT requests, which are
 * compared with `strangeValues` to see that fields nobody touched return as they came. The last
 * two journeys run against an `Operator` instead, whose `changes()` tells what was stored.
 */
import { readFile } from 'node:fs/promises';
import type { Page, Request } from '@playwright/test';
import type { Row } from '../src/lib/entity';
import { dayOf } from '../src/lib/entity/dates';
import { comeBack, expect, phone, press, seedPassword, test as base } from './fixtures';
import { admit, residents, rowOf, rows, search, staff, thisYear } from './residents';
import { fillInCheckIn, newRoomChange, next, signAndSubmit } from './documents';
import { board, button, open, publishEvent } from './events';
import { api, corporate, field, newHouse, unique } from './house';
import { logIn, loginForm, newAccount } from './login';
import { mainTab } from './neighbours';
import { Operator } from './operator';
import { expectToldForms, meetStranger, strangeValues } from './stranger';

/**
 * `auto` starts the recording also for tests that never name `sent`. The code after `use` runs
 * when the test body is done, so the forms are checked against everything sent until then. The
 * routes go last, and errors are ignored because a handler may still be busy with a request at
 * that moment.
 */
const test = base.extend<{ sent: Request[] }>({
  sent: [
    async ({ context, site }, use) => {
      const sent = await meetStranger(context, site);
      await use(sent);
      sent.forEach(expectToldForms);
      await context.unrouteAll({ behavior: 'ignoreErrors' });
    },
    { auto: true },
  ],
});

/**
 * `root` may be a whole path or just a part of one, such as 'corvantaevent'. The order of sending
 * is kept, so a test can take the first and second save apart by position.
 */
const savesOf = (sent: Request[], root: string) =>
  sent.filter(request => request.method() === 'PUT' && request.url().includes(root)).map(request => request.postDataJSON());

/** Expects each save of a resident to be whole: with its member, and with the stranger's values as they came. */
function expectWholeResidents(sent: Request[], count: number) {
  // Matching an array also compares its length, so one save too many or too few fails. `count`
  // covers the whole test so far, not the saves since the last check. What `admit` and `Site.as`
  // send leaves from Node and is not counted. The first name fits only residents made by `admit`.
  const { enrolment_type, schedule_activate } = strangeValues;
  const whole = { enrolment_type, schedule_activate, _member_id: { firstname: 'Robin' } };
  expect(savesOf(sent, residents)).toMatchObject(Array.from({ length: count }, () => whole));
}

async function openRow(page: Page, lastname: string) {
  await search(page, lastname);
  // Until the search has taken effect the old list may still stand there. Waiting for a single row
  // keeps the click off it, and requires a last name that only one resident has.
  await expect(rows(page)).toHaveCount(1);
  await rowOf(page, lastname).getByText('Robin').click();
}

/**
 * Needs the form for a new resident to be open already. It does not wait for the outcome after the
 * last press, because that differs: one caller expects a new resident, the other a question about
 * an address in use.
 */
async function addNoor(page: Page, email: string) {
  await page.getByLabel('First name').fill('Noor');
  await page.getByLabel('Last name').fill('Newcomer');
  await page.getByRole('textbox', { name: /^Email/ }).fill(email);
  await field(page, 'Property').selectOption('Wattle House');
  await page.getByLabel('Date of birth').fill('05-03-2005');
  await page.getByLabel('Lease start').fill(`01-01-${thisYear}`);
  await page.getByLabel('Lease end').fill(`31-12-${thisYear}`);
  for (const label of ['Password', 'Confirm password']) await field(page, label).fill(seedPassword);
  await press(page, 'Save');
  await press(page, 'Yes'); // To the curfew.
}

test.describe('on a phone', () => {
  test.use(phone);

  test('a visitor finds an event', async ({ app }) => {
    const page = await app(null, 'corvanta_student_stream_tile');
    await expect(page.getByText(/trivia/i).first()).toBeVisible();
  });

  test('a resident sees their photo and calls for help', async ({ app, site, sent }) => {
    const page = await app('resident@example.com', 'corvanta_student_id_card_tile');
    await expect(page.getByRole('img', { name: 'Photo of Mia Reed' })).toBeVisible();

    const robin = await admit(site, 'Faraway', { status: 'Late', password: seedPassword, confirm_password: seedPassword });
    // `Site.login` sends no `accepted_eula`, so this first login is written out by hand, before
    // the app signs in as Robin.
    await site.request('POST', '/feature/core/core/login/local', { email: robin.email, password: seedPassword, accepted_eula: 1 });
    await app(robin.email);
    const tap = () => page.request.post('/outbox/welfare', { data: { to: robin.email, trigger: 'shoulderTap' } });
    // Each try posts the trigger again. An answer that is not ok does not throw here but yields
    // false, so the poll goes on until the server accepts one.
    await expect.poll(async () => (await tap()).ok(), 'the phone can be reached').toBe(true);
    await press(page, 'I need help');
    await expect(page.getByText('Your call for help has been sent to the team at your property.')).toBeVisible();
    expect(await robin.stored()).toMatchObject({ status: 'Welfare Alert' });
    // Mia was signed in earlier in this test, but a save of hers would fail here, since both saves
    // must carry the first name Robin.
    expectWholeResidents(sent, 2);
  });

  test('a resident who looks at who goes sees it also when others have booked meanwhile', async ({ app, page, site }) => {
    const { id } = await publishEvent(site);
    const admin = await site.as('admin@example.com');
    const students: number[] = []; // This server names them in each answer.
    // The handler reads `students` anew for each answer, so a later booking reaches an open page
    // only when that page asks again. The array must therefore be changed in place and not
    // replaced.
    await page.route(/corvantaevent\/api\?/, async route => {
      const rows = await (await route.fetch()).json();
      await route.fulfill({ json: rows.map((row: Row) => ({ ...row, students })) });
    });
    async function book(lastname: string) {
      const { id: student_id } = await admit(site, lastname);
      await admin('POST', api('studentevent'), { event_id: id, student_id });
      // The name is added once the booking is stored, so no answer names a student whose booking
      // does not exist yet. The newest goes to the front.
      students.unshift(student_id);
    }
    await book('Early');
    await app('resident@example.com', `${board}/event/${id}/attendees`);
    const attendees = page.getByRole('main').getByRole('listitem');
    await expect(attendees).toHaveCount(1);
    await book('Later');
    // Nothing else touches the page between the two counts, so the second attendee has to come
    // from what the page fetches on the return.
    await comeBack(page);
    await expect(attendees).toHaveCount(2);
  });

  test('a resident books an event, then fills in a document and changes one answer', async ({ app, site }) => {
    const { name } = await publishEvent(site);
    const page = await app('resident@example.com', board);
    await button(await open(page, name), 'Get Tickets').click();
    await press(page, 'Agree To Waiver');
    await expect(page.getByRole('heading', { name: `${name} Going` })).toBeFocused();

    const { route, submitted } = await newRoomChange(site);
    await app('resident@example.com', `examples_room_change_documents_tile/${route}`);
    async function finishInRoom(room: string) {
      await press(page, 'Finish');
      await expect(page.getByText(room)).toHaveCount(1);
      // Exactly one document is expected after the first finish and again after the edit: changing
      // the room from B7 to C12 has to replace the submitted answers, not add a second set.
      await expect.poll(submitted).toMatchObject([{ 'Room number': { text: room }, Signature: { entity: 'Mia Reed' } }]);
    }
    await fillInCheckIn(page, 'B7');
    await finishInRoom('B7');
    await page.getByRole('button', { name: /^Edit Mia Reed/ }).click();
    await page.getByLabel('Room number').fill('C12');
    await next(page, 'Your room');
    await page.getByLabel('As new').check();
    await next(page, 'About you');
    await next(page, 'Sign');
    await finishInRoom('C12');
  });
});

test.describe('on a page that names no way after the login', () => {
  test.use({ hosted: { loginRedirect: null } });

  test('the login leads to "/user"', async ({ portal }) => {
    const page = await portal(null, '/login');
    // The wait is set up before the login begins, as the request for "/user" could otherwise pass
    // unnoticed.
    await Promise.all([page.waitForRequest('**/user'), logIn(page, staff)]);
  });
});

test("staff add a resident although the page has no settings for their tile, and the server won't give them", async ({
  page,
  portal,
  sent,
}) => {
  // Matches the list page at "/residents" but not "/residents/add". Renaming the first "model" key
  // leaves the page with settings it cannot recognise, so it has to ask the server for them.
  await page.route('**/residents', async route => {
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replace('"model":', '"unknown":') });
  });
  await page.route(/corvantaresidentstile/, route => route.fulfill({ status: 403, json: { message: 'Not for you.' } }));
  // Waiting for this response proves that the page did ask and was refused; without it the test
  // could pass although the settings had been found in the page.
  await Promise.all([page.waitForResponse(/corvantaresidentstile/), portal(staff, '/residents')]);
  await expect(rows(page).first()).toBeVisible();

  await page.goto('/residents/add');
  await addNoor(page, `${crypto.randomUUID()}@example.org`);
  // Yields undefined until the request has been sent, which is why it is polled. `addNoor` fills
  // in no title, so 'Mr' has to be supplied by the app.
  const added = () => sent.find(request => request.method() === 'POST' && request.url().includes(residents))?.postDataJSON();
  await expect.poll(added).toMatchObject({ _member_id: { title: 'Mr', firstname: 'Noor' } });
});

test('staff who free an address read who loses their tickets, also where a search knows no addresses', async ({ page, portal, site }) => {
  const robin = await admit(site, 'Ticketholder', { password: seedPassword, confirm_password: seedPassword });
  // With every general search answered by an empty list, the page has to find out in another way
  // that the address belongs to Robin.
  await page.route(/general_search=/, route => route.fulfill({ json: [] }));
  await portal(staff, '/residents/add');
  await addNoor(page, robin.email);
  await press(page, 'Clear account data');
  await expect(page.getByRole('dialog')).toContainText(
    'Robin Ticketholder, Wattle House will be deleted with their audit log and any paid tickets.',
  );
});

test('staff see the events and posts of their portfolio alone, and change one of each', async ({ portal, site, sent }) => {
  const [admin, elsewhere] = [await site.as('admin@example.com'), await newHouse(site)];
  const [{ feature_image }] = await admin('GET', `${api('post')}?CorvantaPost_is_library=1`);
  const [{ pelbrook_staff_id }] = await admin('GET', `${api('portfolio')}?name=Harbour`);
  const now = new Date();
  // The 15th of next month, which is where one press on "Next month" leads. In December the month
  // index becomes 12, and Date carries it over: from December 2030 to 15 January 2031.
  const day = dayOf(new Date(now.getFullYear(), now.getMonth() + 1, 15));
  const times = { start: `${day} 16:00:00`, end: `${day} 17:00:00`, feature_image };
  // The two events share their times and picture and differ in where they belong, so a missing
  // foreign event cannot be explained by its date.
  const own = await publishEvent(site, { ...times, pelbrook_staff_id });
  const foreign = await publishEvent(site, { ...times, property_id: elsewhere.id, portfolios: [elsewhere.portfolio_id] });
  const [title, foreignTitle] = [unique('Lift'), unique('Bins')];
  await admin('POST', api('post'), { title, feature_image, pelbrook_staff_id, propertys: [own.property_id], portfolios: [1] });
  await admin('POST', api('post'), { title: foreignTitle, feature_image, propertys: [elsewhere.id], portfolios: [elsewhere.portfolio_id] });

  const page = await portal(staff, '/events/pelbrook-staff/portfolio/1');
  await button(page.getByRole('main'), 'list').click();
  await press(page, 'Next month');
  await page.getByText(own.name).click();
  // Comes after the click on the own event, when the list has certainly loaded. On a list that is
  // still empty, a count of zero would prove nothing.
  await expect(page.getByText(foreign.name)).toHaveCount(0);
  await page.getByRole('tab', { name: 'Event', exact: true }).click();
  await page.getByRole('checkbox', { name: 'Sport' }).check();
  await button(page.locator('.side-panel'), 'Save').click();
  await expect(page.getByText('The event has been saved.')).toBeVisible();
  // Ticking 'Sport' has to append to the categories the event came with, including those the form
  // may not know, and the times must return exactly as they were stored.
  expect(savesOf(sent, 'corvantaevent')).toMatchObject([
    { venue: 'Kitchen', start: times.start, end: times.end, event_categories: [...strangeValues.event_categories, 'Sport'] },
  ]);

  await page.goto('/posts/pelbrook-staff/portfolio/1');
  await rowOf(page, title).click();
  await expect(rowOf(page, foreignTitle)).toHaveCount(0);
  await press(page, 'Preview');
  await button(page.getByRole('main'), 'Publish').click();
  await expect(page.getByRole('tab', { name: 'Published' })).toHaveAttribute('aria-selected', 'true');
  expect(savesOf(sent, 'corvantapost')).toMatchObject([{ title, is_published: 1 }]);
});

test("a corporate manager reads a total that is a sum, and changes a property's colour", async ({ portal, site, sent }) => {
  const page = await portal(corporate, '/corporate/dashboard/residents');
  const totals = page.locator('.chart-figures tbody td:first-of-type');
  await expect(totals.first()).toBeVisible();
  // Reading all texts does not wait, hence the check for a visible cell before it. Each cell must
  // hold a plain number: 3 and 4 give "Total In Scope: 7", while a thousands separator would turn
  // the sum into NaN.
  const sum = (await totals.allTextContents()).reduce((all, one) => all + Number(one), 0);
  await expect(page.getByText('Total In Scope')).toHaveText(`Total In Scope: ${sum}`);

  await page.goto((await newHouse(site)).settings);
  await page.getByRole('radio', { name: 'Sky blue' }).check();
  await press(page, 'Save');
  await expect(page.getByText('Branding settings saved')).toBeVisible();
  expect(savesOf(sent, 'corvantaproperty')).toMatchObject([{ colour: '#029ddd', curfew_start: strangeValues.curfew_start }]);
});

test('staff see their own residents, close an alert, sign a minor in and write a note', async ({ portal, site, sent }) => {
  const robin = await admit(site, 'Outlander', { status: 'Welfare Alert' });
  const page = await portal(staff, '/residents');
  await openRow(page, 'Outlander');
  await press(page, 'Close welfare alert');
  await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  await expect(rowOf(page, 'Outlander')).toContainText('Ok');

  const own = await (await site.as(staff))('GET', '/feature/corvanta/corvantaproperty/api');
  // Comparing the whole path leaves out requests for a single resident, whose path goes on with an
  // id.
  const lists = sent.map(request => new URL(request.url())).filter(({ pathname }) => pathname === residents);
  const named = new Set(lists.map(({ searchParams }) => searchParams.get('CorvantaStudent_property_id')));
  // The set folds equal filters into one, so each list request must have named the same
  // properties. With the ids 1 and 2 that is "1|2", in the order the server gives them. A request
  // without the filter would add null and fail.
  expect([...named]).toEqual([own.map(({ id }: { id: number }) => id).join('|')]);

  await page.getByRole('tab', { name: 'Sign In' }).click();
  await openRow(page, 'Outlander');
  await press(page, 'Confirm details');
  await signAndSubmit(page);
  await expect(page.getByText('Robin Outlander has been signed in.')).toBeVisible();
  // One save closed the alert and the other signed Robin in; both had to send the whole resident,
  // not just the changed status.
  expectWholeResidents(sent, 2);

  await page.goto(`/residents/auditlog/${robin.id}`);
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByLabel('Notes').fill('Found well.');
  await press(page, 'Save Note');
  await expect(rows(page)).toContainText('Found well.');
});

test('a resident whom somebody has deleted is said to be gone, to who saves them and to who opens them', async ({ portal, site }) => {
  const robin = await admit(site, 'Nowhere');
  const page = await portal(staff, `/residents/edit/${robin.id}`);
  await field(page, 'Room').fill('C12');
  // Deleted only after the form has been opened and filled, so the page holds a resident whom the
  // server no longer has.
  await (
    await site.as('admin@example.com')
  )('DELETE', `${residents}/${robin.id}`);
  await press(page, 'Update');
  await expect(page.getByText('It may have been deleted.')).toBeVisible();
  // The failed save must not empty the form: what was typed is still there.
  await expect(field(page, 'Room')).toHaveValue('C12');
  // Removing somebody who is already gone ends like an ordinary deletion, with the same message
  // and the way back to the list.
  await press(page, 'Remove');
  await press(page, 'Yes');
  await expect(page.getByText('Robin Nowhere has been deleted.')).toBeVisible();
  await expect(page).toHaveURL('/residents');
  await page.goto(`/residents/auditlog/${robin.id}`);
  await expect(page.getByText('This cannot be shown. It may have been deleted, or be meant for others.')).toBeVisible();
});

test('a corporate manager exports one property of many, and changes their account', async ({ portal, sent }) => {
  const page = await portal(corporate, '/residents');
  await press(page, 'Export CSV');
  await page.getByRole('dialog').getByLabel('Property').selectOption('Wattle House');
  // The download is awaited alongside the click that causes it, so that a quick one is not missed.
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('dialog').getByRole('button', { name: 'Export' }).click(),
  ]);
  expect(await readFile(await file.path(), 'utf8')).toContain('resident@example.com');
  // The address has to end in a single number, so the export was requested for one property and
  // not for the whole list.
  expect(sent.map(request => request.url())).toContainEqual(expect.stringMatching(/export_students\/\d+$/));

  const account = page.getByRole('button', { name: 'Tom Walker' });
  await expect(account.locator('img')).toBeVisible();
  await account.click();
  await press(page, 'My account');
  await expect(page.getByLabel('First name')).toHaveValue('Tom');
  await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The picture was there before the dialog was opened; saving an account in which nothing was
  // changed must not lose it.
  await expect(account.locator('img')).toBeVisible();
});

test('a team member whose person is gone is listed by name, and takes a new person', async ({ page, portal, site }) => {
  const { id, portfolio_id, team } = await newHouse(site);
  const { admin, member: member_id } = await newAccount(site);
  await admin('POST', api('teammember'), { member_id, portfolio_id, propertys: [id] });
  // Takes the nested person out of each listed row, so 'Noa Kim' can only be shown from what the
  // row itself holds. The question mark limits this to lists; a request for one member by id
  // passes untouched.
  await page.route(/corvantateammember\/api\?/, async route => {
    const rows = await (await route.fetch()).json();
    await route.fulfill({ json: rows.map(({ _member_id, ...row }: Row) => row) });
  });
  await portal(corporate, team);
  await rowOf(page, 'Noa Kim').click();
  for (const [label, text] of Object.entries({ Email: `${crypto.randomUUID()}@example.org`, 'First Name': 'Ann', 'Last Name': 'Lee' })) {
    await field(page, label).fill(text);
  }
  await press(page, 'Update');
  await expect(rowOf(page, 'Lee')).toContainText('Ann');
});

test('an outline that is taken off its sub-region does not travel with it, and one that is left does', async ({ portal, site, sent }) => {
  // The points are (1, 1), (2, 4) and (3, 9): the squares keep them off a straight line, so they
  // enclose an area.
  const outline = { name: 'Lawn', color: '#0a0', _coordinates: [1, 2, 3].map(at => ({ longitude: at, latitude: at * at })) };
  const region = { name: unique('Garden'), property_id: 1, _polygon_id: outline };
  const { id } = await (await site.as('admin@example.com'))('POST', api('subregion'), region);
  const page = await portal('admin@example.com', `/admin/corvanta_sub_region#edit/${id}`);
  // The reload makes the next step start from what was stored. It also clears the message, so the
  // second save cannot be taken for done because of the first one's words.
  const save = async () => {
    await press(page, 'Save SubRegion');
    await expect(page.getByText('The sub region has been saved.')).toBeVisible();
    await page.reload();
  };
  await page.locator('#CorvantaSubRegionName').fill('Front garden');
  await save();
  await press(page, 'Remove Lawn');
  await expect(page.getByRole('dialog')).toContainText('Are you sure you want to remove this Polygon?');
  await press(page, 'Yes');
  await save();
  const [renamed, emptied] = savesOf(sent, 'corvantasubregion');
  expect(renamed).toMatchObject({ name: 'Front garden', _polygon_id: { name: 'Lawn' } });
  expect(emptied).toMatchObject({ name: 'Front garden', polygon_id: null });
  // `toMatchObject` ignores additional keys, so the absence of the nested outline needs a check of
  // its own. Sent along, it would contradict the null in `polygon_id`.
  expect(emptied).not.toHaveProperty('_polygon_id');
});

test('an administrator changes a property, and a tile in an editor that is not ours', async ({ portal, site, sent }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_property#edit/1');
  await expect(page.getByLabel('Curfew end')).toHaveValue('06:30');
  await page.getByLabel('Postcode').fill('2007');
  await press(page, 'Save Property');
  await expect(page.getByText('The property has been saved.')).toBeVisible();
  const { colour, cyclical_welfare_check_day, curfew_start } = strangeValues;
  expect(savesOf(sent, 'corvantaproperty')).toMatchObject([{ postcode: '2007', colour, cyclical_welfare_check_day, curfew_start }]);

  const [tile] = await (await site.as('admin@example.com'))('GET', '/admin/core/corehtmltile/api');
  await page.waitForFunction(() => 'lightbox' in window.VESKA); // It comes with the second script.
  // This function runs inside the browser and sees nothing of the test's variables, which is why
  // the tile's id is handed over as an argument. The two dataset entries become `data-tile-type`
  // and `data-page-tile-id`; by the first, the frame is found again once the lightbox has put it
  // into its dialog.
  await page.evaluate(async id => {
    const { lightbox, Core } = window.VESKA as any; // A feature stands there under its name.
    const frame = document.createElement('div');
    Object.assign(frame.dataset, { tileType: Core.tileTypes.core_html_tile_admin.slug, pageTileId: 'editor' });
    lightbox.show([frame]); // Wrapped, as such an editor hands its elements over.
    await Core.startTileApp(document.querySelector('dialog [data-tile-type]'), { action: 'edit', id });
  }, tile.id);
  await page.getByRole('dialog').getByRole('button', { name: /^Save/ }).click();
  await expect(page.getByText('The html tile has been saved.')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.evaluate(() => window.VESKA.lightboxSlide!([{ href: 'data:image/gif;base64,', title: 'Roof' }]));
  await expect(page.getByRole('dialog').getByRole('img', { name: 'Roof' })).toBeAttached();
});

/** On pages of a server that we have only told what it has to answer. */
test('an administrator is told why a house and they themselves stay, and no server is asked to delete them', async ({ portal, sent }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_property');
  const remove = (name: string) =>
    page
      .getByRole('row', { name })
      .getByRole('button', { name: /^Delete/ })
      .click();
  await remove('Banksia Court');
  await press(page, 'Yes');
  await expect(page.getByText('Banksia Court cannot be deleted while residents belong to it')).toBeVisible();
  await page.goto('/admin/corvanta_administator');
  await remove('Jun Sato');
  // Two questions follow each other. Checking the text before each "Yes" makes sure that the
  // second press answers the second question and not the first one twice.
  for (const question of ['delete this', 'login credentials']) {
    await expect(page.getByRole('dialog')).toContainText(question);
    await press(page, 'Yes');
  }
  await expect(page.getByText('You cannot switch off or delete yourself.')).toBeVisible();
  // Looked at only after both refusals are on the page, so a DELETE sent on the way there would
  // already be in `sent`.
  expect(sent.filter(request => request.method() === 'DELETE')).toEqual([]);
});

/**
 * Extends `base` and not `test`, so the recording fixture with its checks after the test does not
 * run here.
 */
const told = base.extend<{ operator: Operator }>({
  // oxlint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs.
  operator: async ({}, use) => {
    const operator = await Operator.start();
    await use(operator);
    operator.stop();
  },
});

told.describe('at a server that knows only what it was told, on a phone', () => {
  told.use(phone);

  told('a resident signs in, books an event and signs out, and nothing but the booking is stored', async ({ page, operator }) => {
    await page.goto(`${operator.address}/app/#corvanta_login_tile`);
    await logIn(page, 'mia@example.com');
    await mainTab(page, 'Events').click();
    await button(await open(page, 'Pancakes'), 'Get Tickets').click();
    await press(page, 'Agree To Waiver');
    await expect(page.getByRole('main')).toContainText('Going');
    await mainTab(page, 'Explore').click();
    await page.getByRole('main').getByRole('button', { name: 'Logout' }).click();
    await expect(loginForm(page)).toBeVisible();
    // `changes()` is keyed by entity and then by row id. `toEqual` admits no further entity or
    // field, so signing in and out must have left nothing behind. A new row appears whole, with
    // its id.
    expect(operator.changes()).toEqual({ corvantastudentevent: { 1: { id: 1, event_id: 1, student_id: 1, status: 'GOING' } } });
  });
});

told(
  'at such a server staff move residents and publish an event, and each stored row has that change alone',
  async ({ page, operator }) => {
    await page.goto(`${operator.address}/login`);
    await logIn(page, 'priya@example.com');
    await page.waitForURL('**/user');

    await page.goto(`${operator.address}/residents/pelbrook-staff/property/1`);
    // The second has one name and no address, and of the third there is no member any more.
    for (const [from, to] of Object.entries({ B7: 'C7', B8: 'C8', B9: 'C9' })) {
      // The rows are found by room, as `rowOf` matches any text in a row and two of the three lack
      // a full name. Waiting for the new room finishes one move before the next begins.
      await rowOf(page, from).click();
      await page.getByLabel('Room').fill(to);
      await press(page, 'Update');
      await expect(rowOf(page, to)).toBeVisible();
    }
    const corvantastudent = { 1: { room_number: 'C7' }, 2: { room_number: 'C8' }, 3: { room_number: 'C9' } };
    expect(operator.changes()).toEqual({ corvantastudent });

    // A tab of the same browser context shares the session, so it needs no login of its own.
    const otherTab = await page.context().newPage();
    await otherTab.goto(`${operator.address}/events/pelbrook-staff/property/1`);
    await button(otherTab.getByRole('main'), 'list').click();
    await press(otherTab, 'Next month');
    await otherTab.getByText('Film night').click();
    await otherTab.getByRole('tab', { name: 'Details' }).click();
    await button(otherTab.locator('.side-panel'), 'Publish').click();
    await expect(otherTab.getByText('The event has been published.')).toBeVisible();
    // Changes add up over the test, so the moved residents are expected again. The poll allows for
    // the post being stored later than the message about the event appears.
    await expect
      .poll(() => operator.changes())
      .toEqual({
        corvantastudent,
        corvantaevent: { 2: { is_published: 1 } },
        corvantapost: { 1: expect.objectContaining({ event_id: 2, feature_image: 1, is_scheduled: 1 }) }, // Its reminder.
      });

    await press(page, 'Priya Nair');
    await press(page, 'Sign out');
    // Only the first tab was used to sign out; the other has to notice by itself and go to the
    // login too.
    for (const tab of [page, otherTab]) await tab.waitForURL('**/login');
  },
);
