/*
 * Edits a property's settings and team in the portal, then checks what was stored and what a
 * resident or a colleague gets to see. The tests start from properties of their own, made by
 * `newHouse`, whose result carries the addresses of the settings and team pages along with
 * functions that talk to the server directly. Editing goes through the browser, while stored rows
 * are mostly read past it, since a form can look right when something else was saved. Some tests
 * hold back, delay or cut off a request with `page.route` to force an order of events that would
 * otherwise depend on luck.
 */
import type { Page } from '@playwright/test';
import { expect, press, seedPassword, test } from './fixtures';
import { api, corporate, field, hasLogin, newHouse, openRow, openTab, unique } from './house';
import { newAccount } from './login';
import { rowOf } from './residents';

/**
 * Waits for the message and then dismisses it. If it stayed, a second save with the same message,
 * as happens with the notification settings below, would be satisfied by the old one before its
 * own request was answered.
 */
async function save(page: Page, message: string) {
  await press(page, 'Save');
  await page.getByText(message).waitFor();
  await press(page, 'Dismiss');
}

test("colour, links, curfew and an alert's text are changed, and reach a resident's phone", async ({ portal, app, site }) => {
  const house = await newHouse(site);
  const resident = await house.admit();
  const page = await portal(corporate, `/residents/corporate/property/${house.id}`);
  await page.getByRole('link', { name: 'Settings' }).click();
  // Not saved before the tab is left. The choice has to outlast the visit to Links, and is looked
  // at again on the return to Branding.
  await page.getByRole('radio', { name: 'Sky blue' }).check();

  await openTab(page, 'Links');
  await press(page, 'Add');
  // A name with tags must be shown letter by letter, in the portal's list and later on the phone.
  await field(page, 'Name').fill('<b>Bins</b>');
  // A script in place of an address is refused. The form stays open with its name, so only the
  // address is entered again.
  await field(page, 'Url').fill('javascript:alert(1)');
  await press(page, 'Save');
  await expect(page.getByText('must be a web address, an email address or a phone number')).toBeVisible();
  await field(page, 'Url').fill('https://example.org/bins');
  await press(page, 'Save');
  await expect(rowOf(page, '<b>Bins</b>')).toBeVisible();

  await openTab(page, 'Branding');
  await expect(page.getByRole('radio', { name: 'Sky blue' })).toBeChecked();
  // The path is relative to the directory in which the tests are started.
  await page.locator('input[type=file]').setInputFiles('server/corvanta/seed/pictures/sun.svg');
  await save(page, 'Branding settings saved');
  await expect(page.getByRole('link', { name: house.name }).locator('img')).toBeVisible();

  await openTab(page, 'Notification Configuration');
  const check = page.getByRole('group', { name: 'Welfare Check Notice', exact: true });
  await check.getByRole('button', { name: 'Reset to default' }).click();
  await save(page, 'Notification settings saved');
  // Ten characters thirty times make 300. Leaving the tab then raises a question instead of
  // showing Links, and `Keep editing` leads back to the same field.
  await check.getByLabel('Title').fill('All good? '.repeat(30)); // A text too long is asked about, and stays to be shortened.
  await page.getByRole('tab', { name: 'Links' }).click();
  await press(page, 'Keep editing');
  await check.getByLabel('Title').fill('All good up there?');
  await save(page, 'Notification settings saved');
  // An array must match in length as well, so the two saves have to end in a single row. The
  // button text was not typed here and still is stored after the reset, while the header of the
  // late notice, which was left alone, stays null.
  expect(await house.ask('GET', `${api('alertsettings')}?CorvantaAlertSettings_property_id=${house.id}`)).toMatchObject([
    { welfare_check_confirm_button_text: 'I am fine', late_notice_header: null },
  ]);

  await page.goto(`/corporate/property/edit/${house.id}`);
  await field(page, 'Curfew applies').check();
  await field(page, 'Curfew Start').fill('22:30');
  await field(page, 'Curfew End').fill('06:00');
  await press(page, 'Update');
  // The list appears after the update, so the curfew is saved before the session is ended below.
  await expect(page).toHaveURL('/corporate/property');

  // The resident uses the same browser context, so the manager's session has to go first.
  await page.context().clearCookies();
  await page.setViewportSize({ width: 390, height: 844 });
  // The phone must be registered for push messages before an alert is sent to it. Listening starts
  // ahead of opening the app, so that an early answer is not missed.
  await Promise.all([page.waitForResponse(/registerPushEndpoint/), app(resident.email)]);
  await expect(page.locator('body')).toHaveClass(/branding-sky-blue/);
  await page.getByRole('button', { name: 'Quick Links' }).click();
  await expect(page.getByRole('button', { name: '<b>Bins</b>' }).last()).toBeVisible();
  // Asked as the resident, to see what reaches that account. The start of the curfew is compared
  // in part, as the stored time may hold more than hours and minutes.
  const own = await (await site.as(resident.email))('GET', `${api('student', resident.id)}?expand=property`);
  expect(own).toMatchObject({ curfew_configuration: 1, _property_id: { curfew_start: expect.stringContaining('22:30') } });

  // A second tab, so that the app stays open in the first and can receive the alert while it is
  // sent from here.
  const outbox = await page.context().newPage();
  await outbox.goto('/outbox');
  await outbox.getByLabel('Resident', { exact: true }).selectOption(resident.email);
  await press(outbox, 'Shoulder tap');
  await expect(page.getByRole('dialog', { name: 'All good up there?' })).toBeVisible();
});

test('StarRez and the welfare question are set up; Cancel and a failed switch leave what is stored', async ({ portal, site }) => {
  // The property begins with a time of synchronisation so that the save below can be seen to clear
  // it: `last_sync_time` has to be null afterwards.
  const house = await newHouse(site, { last_sync_time: '2026-01-01 10:00:00' });
  const page = await portal(corporate, house.settings);
  await openTab(page, 'StarRez');
  await page.getByRole('group', { name: 'Synchronisation' }).getByRole('button', { name: 'Enable' }).click();
  await expect(page.getByText('only an administrator can switch the sync off')).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Starrez Site is required', { exact: true })).toBeVisible();
  await field(page, 'Starrez Site').selectOption('pelbrook-south');
  // Keys that are whole numbers come in rising order, so 7, which fits no category, is tried
  // before 12. The order matters, because the last one stays in the form and is stored as the
  // category.
  for (const [id, name] of Object.entries({ 7: 'No Matching Category', 12: 'Undergraduate residences' })) {
    await field(page, 'Category Id').fill(id);
    // Leaving the field starts the lookup of the name.
    await page.keyboard.press('Tab');
    await expect(field(page, 'Category Name')).toHaveValue(name);
  }
  // Changes the beds behind the open form. The save that follows must not write back the older
  // number it was loaded with, so 77 has to be there afterwards.
  await house.ask('PUT', api('property', house.id), { id: house.id, number_of_beds: 77 });
  const [sent] = await Promise.all([page.waitForRequest(request => request.method() === 'PUT'), save(page, 'StarRez sync settings saved')]);
  expect(sent.postDataJSON()).toMatchObject({ starrez_domain: 'pelbrook-south' });
  expect(sent.postDataJSON()).not.toHaveProperty('_starrez_domain');
  expect(await house.stored()).toMatchObject({ sync_with_starrez: 1, category: 12, last_sync_time: null, number_of_beds: 77 });

  // The placeholder means no choice and has to be stored as null, not as its text.
  await field(page, 'Starrez Site').selectOption('Please select a starrez site');
  await save(page, 'StarRez sync settings saved');
  expect(await house.stored()).toMatchObject({ starrez_domain: null });

  // Cuts off one request and lets later ones through. The switch must then still read `Disabled`,
  // not run ahead of a change that never arrived.
  await page.route(`**${api('property', house.id)}*`, route => route.abort(), { times: 1 });
  await press(page, 'Enable');
  await press(page, 'Yes');
  await expect(page.getByText('An unknown error has occurred.')).toBeVisible();
  await expect(page.getByRole('group', { name: 'Portal' })).toContainText('Disabled');

  await openTab(page, 'Cyclical Welfare');
  await press(page, 'Export CSV');
  await expect(page.getByRole('dialog')).toContainText('No data currently exists');
  await press(page, 'OK');
  await press(page, 'Enable');
  await expect(page.getByRole('dialog')).toContainText(`enable cyclical welfare alert for ${house.name}?`);
  await press(page, 'Yes');
  // Without a cycle it would read "Enabled", and nobody would be asked.
  await expect(field(page, 'Cycle Start Day')).toHaveValue('monday');
  await field(page, 'Cycle Start Day').selectOption('Friday');
  await expect(page.getByRole('group', { name: 'SMS Notification' })).toContainText('Nobody gets a text message');
  await field(page, "Toggle text messages about 'Poor' responses").uncheck();
  // Takes back the day too: Friday is dropped, and the row checked below still holds `monday`.
  await press(page, 'Cancel');
  // Left as it is, a resident who is not well would have told nobody.
  await expect(field(page, "Toggle text messages about 'Poor' responses")).toBeChecked();
  await page.locator('#cycleFrequency').selectOption('2');
  await press(page, 'Save');
  // No message is awaited after this save, so the stored row is read repeatedly until it fits.
  // `house.stored` is passed as a function for that reason; calling it here would give one
  // reading.
  await expect.poll(house.stored).toMatchObject({
    cyclical_welfare_check_enabled: 1,
    cyclical_welfare_check_frequency: 2,
    cyclical_welfare_check_day: 'monday',
    cyclical_welfare_notify_poor: 1,
    show_starrez_section: 0,
  });

  const reportEmail = field(page, 'Cyclical Welfare Report Email:');
  // An unusable address has to stop the switch and be marked in the field. Emptied, the field is
  // acceptable and the switch can go on.
  await reportEmail.fill('nobody');
  await press(page, 'Disable');
  await press(page, 'Yes');
  await expect(reportEmail).toHaveAttribute('aria-invalid', 'true');
  await reportEmail.fill('');
  // Holds one request back for half a second, long enough to change tabs while the switch is still
  // on its way. On the return the tab has to show the new state, not the one it was left with.
  await page.route(`**${api('property', house.id)}*`, route => setTimeout(() => void route.continue(), 500), { times: 1 });
  await press(page, 'Disable');
  await press(page, 'Yes');
  await openTab(page, 'StarRez');
  await expect(page.getByRole('group', { name: 'Portal' })).toBeVisible();
  await openTab(page, 'Cyclical Welfare');
  await expect(page.getByRole('group', { name: 'Welfare question' })).toContainText('Disabled');
});

test('of two overlapping visits the later one is shown and saved, beside what a colleague has saved first', async ({ portal, site }) => {
  const first = await newHouse(site);
  // Both share the portfolio of the first property, so that their links stand beside its page.
  const [slow, quick] = [
    await newHouse(site, { portfolio_id: first.portfolio_id }),
    await newHouse(site, { portfolio_id: first.portfolio_id }),
  ];
  const page = await portal(corporate, first.settings);
  // Fulfilled once the browser asks for the alert settings of `slow`, with a function that lets
  // this request go on. Until that is called the request stays unanswered.
  const held = new Promise<() => unknown>(resolve => {
    void page.route(`**/*AlertConfig_property_id=${slow.id}`, route => resolve(() => route.continue()));
  });
  await page.getByRole('link', { name: slow.name }).click();
  // Makes sure that the first visit has really sent its request before the second begins.
  const letThrough = await held;
  await page.getByRole('link', { name: quick.name }).click();
  await expect(page.getByRole('heading', { name: quick.name })).toBeVisible();
  // The answer for `slow` now arrives after `quick` is on the screen, and must not replace what is
  // shown there.
  await Promise.all([page.waitForResponse(`**/*AlertConfig_property_id=${slow.id}`), letThrough()]);

  // A colleague creates the row for `quick` after the form was opened. The save below has to add
  // to that row: a second one would break the length of the array compared, and a plain overwrite
  // would lose `resident_late_phone`.
  await first.ask('POST', api('alertconfig'), { property_id: quick.id, resident_late_phone: '+61400000003' });
  await openTab(page, 'Alert Configuration');
  const breaches = page.getByRole('group', { name: 'Curfew Breach' }).getByRole('textbox');
  await breaches.fill('0400 000 001 / 0400 000 002');
  await page.keyboard.press('Tab');
  await expect(breaches).toHaveAccessibleDescription(/without a comma/);
  // Semicolons are accepted and turned into commas: `+61400000001 ; +61400000002` is stored as
  // `+61400000001 , +61400000002`. The slash tried before was refused.
  await breaches.fill('+61400000001 ; +61400000002');
  await save(page, 'Alert settings saved');
  await expect(breaches).toHaveAccessibleDescription('');
  const numbersOf = ({ id }: { id: number }) => first.ask('GET', `${api('alertconfig')}?CorvantaAlertConfig_property_id=${id}`);
  expect(await numbersOf(quick)).toMatchObject([
    { curfew_breach_phone: '+61400000001 , +61400000002', resident_late_phone: '+61400000003' },
  ]);
  // Nothing may have been written for the property that was left.
  expect(await numbersOf(slow)).toEqual([]);
});

test('whoever ends the work of somebody who lives here, too, does not end their welfare checks unawares', async ({ portal, site }) => {
  const house = await newHouse(site);
  const { email, member } = await house.admit();
  // Gives the resident's own account a place in the team, so one login now serves two roles.
  await house.admin('POST', api('teammember'), { member_id: member, portfolio_id: house.portfolio_id, propertys: [house.id] });
  const page = await portal(corporate, house.team);
  await rowOf(page, email).getByRole('button', { name: 'Deactivate' }).click();
  await expect(page.getByRole('dialog')).toContainText('would get no more welfare checks. To end only their work, remove them');
  await press(page, 'No');
  await openRow(page, email);
  await press(page, 'Remove');
  await press(page, 'Yes');
  await expect(rowOf(page, email)).toHaveCount(0);
  // Removal ends the work alone: the login stays, because its owner still lives here.
  expect(await hasLogin(site, email)).toBe(true);
});

test('a team member is added, reused at another property, and removed from both', async ({ portal, site }) => {
  const first = await newHouse(site);
  const [second, elsewhere] = [await newHouse(site, { portfolio_id: first.portfolio_id }), await newHouse(site)];
  // The first space becomes a plus sign. Such an address is valid, but the sign can be read as a
  // space when it goes into a query string unescaped, which would make the lookup miss.
  const email = `${unique('rae').replace(' ', '+')}@example.org`;
  const page = await portal(corporate, first.team);
  const enterAddress = async (address: string) => {
    await field(page, 'Email').fill(address);
    await page.keyboard.press('Tab');
  };
  await press(page, 'Add');
  const typed = {
    Email: email,
    'First Name': 'Rae',
    'Last Name': 'Quill',
    Role: 'Porter',
    Password: seedPassword,
    'Confirm Password': seedPassword,
  };
  for (const [label, text] of Object.entries(typed)) await field(page, label).fill(text);
  await press(page, 'Save');
  await expect(rowOf(page, 'Quill')).toContainText('Porter');

  // The two cases in which the address is refused: its owner is in this team already, or belongs
  // to another portfolio. The spaces around it must not hide the match.
  for (const [house, objection] of [
    [first, 'already exists in this property'],
    [elsewhere, 'belongs to another portfolio'],
  ] as const) {
    await page.goto(house.team);
    await press(page, 'Add');
    await enterAddress(` ${email} `);
    await expect(page.getByRole('dialog', { name: 'Email exists' })).toContainText(objection);
    await press(page, 'OK');
    // The refused address is cleared, so pressing Save next asks for one instead of adding
    // anybody.
    await expect(field(page, 'Email')).toBeEmpty();
  }
  await press(page, 'Save');
  await expect(page.getByText('Email is required')).toBeVisible();

  // An address that is put right must not rename the person whom it had found.
  await page.goto(second.team);
  await press(page, 'Add');
  await enterAddress(email);
  await expect(field(page, 'Last Name')).toHaveValue('Quill');
  await enterAddress(`other.${email}`);
  // Later keys win, so the role and password are reused while the address and last name are
  // replaced.
  for (const [label, text] of Object.entries({ ...typed, Email: `other.${email}`, 'Last Name': 'Other' }))
    await field(page, label).fill(text);
  await press(page, 'Save');
  await openRow(page, 'Other');
  // Giving this member an address that has a login would put its owner on the team instead. The
  // portal asks first, and after `No` the explanation stays on the page.
  await field(page, 'Email').fill(email);
  await press(page, 'Update');
  const whoJoins = 'Rae Quill has a login already, and joins this team with it. Rae Other stays as they are.';
  await expect(page.getByRole('dialog')).toContainText(whoJoins);
  await press(page, 'No');
  await expect(page.getByRole('status').getByText(whoJoins)).toBeVisible();
  await press(page, 'Cancel');

  // Nor must what somebody goes on typing, as the form asks for it, while the address is looked up.
  const held = new Promise<() => unknown>(resolve => {
    // Holds the first lookup, so that its answer arrives in the middle of the typing below.
    void page.route(/CoreUser_email/, route => resolve(() => route.continue()), { times: 1 });
  });
  await press(page, 'Add');
  await enterAddress(email);
  // Typed at the keyboard without naming fields, so each text lands where Tab has moved the focus,
  // as for somebody who does not look up.
  for (const text of ['Ann', 'Lee', 'Cook']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
  // The password is broken off after nine characters and continued once the lookup is answered. If
  // the answer moved the focus, the rest would end up elsewhere.
  await page.keyboard.type(seedPassword.slice(0, 9));
  const letThrough = await held;
  await letThrough();
  await expect(page.getByText('Rae Quill has a login already, and joins this team with it.')).toBeVisible();
  await expect(field(page, 'First Name')).not.toBeEditable();
  await expect(field(page, 'Password')).toHaveAccessibleDescription('Left empty, it stays as it is');
  await page.keyboard.type(seedPassword.slice(9));
  await page.keyboard.press('Enter');
  // The person keeps the name and role on record; `Ann`, `Lee` and `Cook`, typed before the answer
  // came, must be dropped.
  for (const text of ['Rae', 'Quill', 'Porter'])
    await expect(rowOf(page, 'Quill').getByRole('cell', { name: text, exact: true })).toBeVisible();

  // Somebody who looks after one of the two properties only must not take it for the last one.
  const staff = await newAccount(site);
  // This member of staff is given only the second property, and so cannot see that the first one
  // has the same person in its team.
  await staff.admin('POST', api('pelbrookstaff'), { member_id: staff.member, manage_propertys: [second.id] });
  // The order carries the test. After the removal from the second property the login must still
  // work, which the next round checks at its start; after the removal from the first, the last one
  // left, it must be gone.
  for (const [who, house] of [
    [staff.email, second],
    [corporate, first],
  ] as const) {
    expect(await hasLogin(site, email)).toBe(true);
    await portal(who, house.team);
    // `No` must leave the member in place, as the next round opens the same row again to answer
    // `Yes`.
    for (const answer of ['No', 'Yes']) {
      await openRow(page, 'Quill');
      await press(page, 'Remove');
      await expect(page.getByRole('dialog')).toContainText('alerts and reports still go to them');
      await press(page, answer);
      await expect(page.getByRole('button', { name: 'Update' })).toBeHidden();
    }
    await expect(rowOf(page, 'Quill')).toHaveCount(0);
  }
  expect(await hasLogin(site, email)).toBe(false);
});
