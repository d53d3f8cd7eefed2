/*
 * Drives the residents' app at phone size through real pages, and changes the data behind it over
 * the server's API while the app is open. Most journeys follow one path: a house and a resident
 * are made, the app is opened as that resident, something is altered from outside, and the screen
 * must catch up without a fresh login. The fresh houses keep those journeys from disturbing one
 * another. Where requests are recorded, the listener has to be in place before the step that might
 * send them. The last two journeys open the staff portal instead, with the same phone settings.
 */
import type { Page } from '@playwright/test';
import { board, button, cardOf, open, publishEvent } from './events';
import { comeBack, expect, phone, press, seedPassword, test } from './fixtures';
import { api, newHouse } from './house';
import { mainTab } from './neighbours';

test.use(phone);

test('the ID card opens without a connection and fills the screen, and the bars return however it is left', async ({ app, site }) => {
  const house = await newHouse(site);
  // A birthday on 1 January has passed on whatever day the test runs, so the age is exactly 20: in
  // 2030 the year is 2010 and the card must say 20.
  const year = new Date().getFullYear() - 20;
  const { id, email, member, stored } = await house.admit({ dob: `01-01-${year}`, lease_start: '06-02-2027' });
  const page = await app(email);
  const openCard = () => press(page, 'Resident ID');
  await press(page, 'Personal details'); // It stays open.
  // What the card needs must have arrived before the connection is cut, or the test would fail for
  // want of data and not for a fault of the card.
  await page.waitForLoadState('networkidle');
  await page.context().setOffline(true);
  // The card is opened afresh in each round, so both ways out start from the same state and the
  // bars are checked after each.
  for (const leave of [() => press(page, 'Close'), () => page.goBack()]) {
    await openCard();
    // A list given to toHaveText also fixes the number and order of the matches: four definitions,
    // no more.
    await expect(page.getByRole('definition')).toHaveText([/Noa Kim\s*20 years old/, `01 January ${year}`, house.name, '06-02-2027']);
    await expect(page.getByText('Studying at')).toBeHidden();
    await expect(mainTab(page, 'Events')).toBeHidden();
    await leave();
    await expect(page.getByRole('banner')).toContainText('Home');
    await expect(mainTab(page, 'Events')).toBeVisible();
  }
  await page.context().setOffline(false);

  const next = await newHouse(site);
  // The card is already open when the record changes, so the new house has to appear in it without
  // its being opened again.
  await openCard();
  // The record is read again and sent back whole. The changed fields stand after the spread, since
  // the later value of a key wins.
  await house.ask('PUT', api('student', id), { ...(await stored()), property_id: next.id, _member_id: { id: member, firstname: 'Nora' } });
  await comeBack(page);
  await expect(page.getByRole('definition').getByText(next.name)).toBeVisible();
  await press(page, 'Close');
  await expect(page.getByText(next.name)).toBeVisible();
  await expect(page.getByRole('heading', { name: /^Good \w+, Nora$/ })).toBeVisible();

  await press(page, 'Profile');
  await house.ask('PUT', api('student', id), { ...(await stored()), room_number: 'Z9' });
  await comeBack(page);
  await expect(page.getByText('Z9')).toBeVisible();
});

test('whoever has moved reads at which house the event is that they have booked, under the logo of the new one', async ({ app, site }) => {
  const house = await newHouse(site);
  const [{ logo }] = await house.ask('GET', `${api('property')}?name=Wattle House`);
  // The new house borrows the logo of Wattle House, which makes it recognisable below by the word
  // in the address of the picture.
  const next = await newHouse(site, { logo });
  const { id, email, stored } = await house.admit();
  const { name } = await publishEvent(site, { property_id: house.id, portfolios: [house.portfolio_id] });
  const page = await app(email, board);
  const card = await open(page, name);
  await button(card, 'Get Tickets').click();
  await press(page, 'Agree To Waiver');
  await press(page, 'Close');
  // A plain string must match the whole text, so before the move the place is "Kitchen" alone.
  // Afterwards the name of the house has to follow it.
  await expect(card.getByRole('definition').filter({ hasText: 'Kitchen' })).toHaveText('Kitchen');
  await house.ask('PUT', api('student', id), { ...(await stored()), property_id: next.id });
  await comeBack(page);
  await expect(card).toContainText(`Kitchen, ${house.name}`);
  await expect(page.getByRole('banner').locator('img')).toHaveAttribute('src', /wattle/);
});

// One test is made for each entry. The satisfies clause checks the pairs and also gives the
// untyped page parameters their type.
for (const [when, look] of [
  ['the phone shows the app again', comeBack],
  ['they open the market place', page => page.evaluate(() => location.assign('#corvanta_market_place_tile'))],
  ['they refresh the events', page => press(page, 'Refresh')],
] satisfies [string, (page: Page) => Promise<unknown>][]) {
  test(`whoever is a resident no more is told so and signed out when ${when}`, async ({ app, site }) => {
    const house = await newHouse(site);
    const { id, email } = await house.admit();
    const { name } = await publishEvent(site, { property_id: house.id, portfolios: [house.portfolio_id] });
    const page = await app(email, board);
    await cardOf(page, name).getByRole('heading').click(); // Who goes is asked for again with the rest.
    await house.admin('DELETE', api('student', id)); // Removed by staff, they would be signed out at once.
    await look(page);
    await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
    await expect(page.getByText('There is nothing in the app for this account.')).toBeVisible();
  });
}

test('a resident changes their profile and password; one that was abandoned is never sent', async ({ app, site }) => {
  const { email } = await (await newHouse(site)).admit();
  const page = await app(email, 'corvanta_student_profile_tile');
  const sent: string[] = [];
  // Keeps the body of each PUT from here on, in the order sent, so that later steps can tell what
  // left the phone and what did not.
  page.on('request', request => request.method() === 'PUT' && sent.push(request.postData()!));
  const open = (name: string) => page.getByRole('link', { name, exact: true }).click();
  // Without a second argument both fields get the same text. With one they differ, which is how
  // the mismatch is provoked.
  const type = async (password: string, again = password) => {
    await page.getByLabel('Password', { exact: true }).fill(password);
    await page.getByLabel('Confirm password').fill(again);
  };

  await open('Password');
  await press(page, 'Save');
  await expect(page.getByText('Please enter a new password')).toBeVisible();
  await type('an abandoned password', 'another');
  await press(page, 'Save');
  await expect(page.getByText('Passwords must be equal')).toBeVisible();
  // This pair would be accepted, so nothing but the discarding that follows keeps it from being
  // sent.
  await type('an abandoned password');
  await press(page, 'Back');
  await press(page, 'Discard');

  await open('Edit');
  await page.getByLabel('First name').fill('Noam');
  await page.getByLabel('Phone').fill('0491 570 156');
  await press(page, 'Save');
  await expect(page.getByRole('heading', { name: 'Noam Kim' })).toBeVisible();
  // One body exactly: the two refused attempts sent nothing, and saving the profile did not carry
  // the discarded password along.
  expect(sent).toEqual([expect.not.stringContaining('abandoned')]);

  await open('Password');
  // The two fields agree here, so the complaint must be about the password itself and not about a
  // mismatch.
  await type('abc');
  await press(page, 'Save');
  await expect(page.getByLabel('Password', { exact: true })).toHaveAttribute('aria-invalid', 'true');
  await type('a new long password');
  await press(page, 'Save');
  await expect(page.getByText('0491 570 156')).toBeVisible();
  // The last PUT is the one that changed the password. It is read after the profile has come back,
  // when the saving is over.
  expect(JSON.parse(sent.at(-1)!)._member_id).toMatchObject({ password: 'a new long password', confirm_password: 'a new long password' });
  await site.login(email, 'a new long password');
  // The new password working is not enough: the old one must have stopped working too.
  await expect(site.login(email, seedPassword)).rejects.toThrow();
  await mainTab(page, 'Explore').click();
  await expect(page.getByRole('heading', { name: /Noam$/ })).toBeVisible();
});

test('notifications that were turned off stay off until they are turned on', async ({ app }) => {
  const page = await app('resident@example.com', 'corvanta_student_settings_tile');
  const push = page.getByLabel('Push notifications');
  await push.click();
  await press(page, 'Yes');
  await expect(push).not.toBeChecked();

  // Recording starts after the switch is off and before the reload, so what it catches can only
  // come from the app starting again.
  const streams: string[] = [];
  page.on('request', request => request.url().includes('/push/messages') && streams.push(request.url()));
  await page.reload();
  await expect(push).not.toBeChecked();
  expect(streams).toEqual([]);
  await mainTab(page, 'Notices').click();
  await expect(page.getByText('They are turned off on this phone.')).toBeVisible();
  await page.goBack();
  // The wait is set up before the click, since a quick response could otherwise be over before
  // anyone listened.
  await Promise.all([page.waitForResponse(/registerPushEndpoint/), push.check()]);
});

test('notifications that do not reach the phone are shown as turned off', async ({ app, context }) => {
  // Registered before the app opens, so that its very first attempt to listen for messages fails.
  await context.route('**/push/messages?*', route => route.abort());
  const page = await app('resident@example.com', 'corvanta_student_settings_tile');
  await expect(page.getByLabel('Push notifications')).not.toBeChecked();
});

test('above the keyboard of an iPhone one can scroll to all of the login', async ({ app }) => {
  const page = await app(null, 'corvanta_login_tile');
  await page.setViewportSize({ width: 390, height: 508 });
  // No on-screen keyboard opens in an automated browser, so the test lowers the window and sets
  // the class itself.
  await page.evaluate(() => document.body.classList.add('keyboard-shown'));
  // A click scrolls its target into view first and fails if it cannot be brought there, so it
  // proves that the button can be reached.
  await page.getByRole('button', { name: 'Forgotten Password?' }).click();
  await expect(page.getByText('To reset your password')).toBeVisible();
});

test('an iPhone neither enlarges nor reloads the page on which staff write an event', async ({ portal }) => {
  const page = await portal('corporate@example.com', '/events/corporate/property/1');
  await press(page, 'Add event');
  const title = page.getByRole('textbox', { name: 'Title' });
  await expect(title).toBeVisible();
  // evaluateAll takes the fields present at that moment and does not wait, hence the wait for the
  // title before it.
  const sizes = await page
    .locator('input:visible, select:visible, textarea:visible')
    .evaluateAll(fields => fields.map(field => getComputedStyle(field).fontSize));
  // Comparing sets allows any number of fields but just one size, and it fails as well if no field
  // was found.
  expect(new Set(sizes)).toEqual(new Set(['16px'])); // For smaller text it enlarges the page, and leaves it so.
  await title.fill('Quiz');
  await expect(page.locator('html')).toHaveCSS('overscroll-behavior-y', 'none'); // Or it reloads what is pulled down, and asks nothing.
});

test("a phone's Back closes an open calendar, and the form only after it", async ({ portal }) => {
  const page = await portal('corporate@example.com', '/events/corporate/property/1');
  await press(page, 'Add event');
  const start = page.getByRole('combobox', { name: 'Start' });
  await start.click();
  await expect(start).toHaveAttribute('aria-expanded', 'true');
  await page.goBack();
  await expect(start).toHaveAttribute('aria-expanded', 'false');
  await page.waitForFunction(() => history.state.isSpare); // Until the first Back is over the browser drops the next one.
  await page.goBack();
  await expect(start).toBeHidden();
});
