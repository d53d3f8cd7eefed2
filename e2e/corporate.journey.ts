/*
 * Drives the corporate manager's screens in a real browser and compares what they show with what
 * the server holds. `portal` opens a page signed in as someone, while `site.as` gives a client
 * that asks the API directly, so a step on the page can be checked against the stored record. The
 * tests make records under unique names or through `newHouse` where they change things, and lean
 * on seeded ones such as Myrtle Row where they mostly read. Steps inside a test build on each
 * other: what is added early is edited, refused, retried and removed later. A refusal is set up
 * with `page.route` before the press that runs into it, and lifted before the retry.
 */
import type { Page } from '@playwright/test';
import { comeBack, expect, press, seedPassword, test } from './fixtures';
import { api, corporate, field, hasLogin, newHouse, openRow, openTab, unique } from './house';
import { newAccount } from './login';
import { rowOf } from './residents';

/**
 * The name is matched anywhere in the row, and `td` leaves out the row's `th`, so `.first()` on
 * the result is the first figure and not the label.
 */
const figuresOf = (page: Page, property: string) => page.locator('.chart-figures tr', { hasText: property }).locator('td');
/**
 * Handed to `route.fulfill`, which answers in the browser: the server never sees the request, so
 * its record stays as it was.
 */
const refuse = { status: 409, json: { message: 'Not now.' } };

test('a corporate manager reads both dashboards, and no selector asks the server', async ({ portal, site }) => {
  const ask = await site.as(corporate);
  const [{ _property_stats: stats, number_of_beds: beds }] = await ask('GET', `${api('property')}?name=Myrtle Row&expand=property_stats`);
  const page = await portal(corporate, '/corporate/no/such/screen');
  await expect(page).toHaveURL('/corporate/dashboard/events');
  // An array given to `toHaveText` also fixes the number of cells, so exactly these two figures
  // must be there, free first and paid second.
  await expect(figuresOf(page, 'Myrtle Row')).toHaveText([stats.free.event_count.all, stats.paid.event_count.all].map(String));
  await expect(page.locator('canvas')).toBeVisible();

  const asked: string[] = [];
  // Listening starts after the first screen has loaded. The list is checked further down, so it
  // covers the selectors as well as the change to the residents' tab.
  page.on('request', request => request.url().includes('/api') && asked.push(request.url()));
  await field(page, 'Date Range').selectOption('last month');
  await field(page, 'Display').selectOption('revenue');
  // Whole amounts lose their cents and others keep both digits: 1250 is expected as $1250, and
  // 1250.5 as $1250.50.
  await expect(figuresOf(page, 'Myrtle Row')).toHaveText([`$${stats.revenue.month.toFixed(2).replace('.00', '')}`]);
  await field(page, 'Region').selectOption('Port Alder');
  await expect(page.locator('.chart-figures tbody th')).toHaveText(['Bluegum Yard', 'Mulga Point', 'Myrtle Row']);

  await openTab(page, 'Residents');
  await expect(page).toHaveURL('/corporate/dashboard/residents');
  // `allTextContents` reads at once without waiting, so both the total and a row have to be on the
  // page before it is called.
  await page.getByText('Total In Scope').waitFor();
  await figuresOf(page, 'Myrtle Row').first().waitFor();
  const totals = await page.locator('.chart-figures tbody td:first-of-type').allTextContents();
  // The total must equal the sum of the first figure in each row shown: cells of 12, 0 and 7 call
  // for "Total In Scope: 19".
  await expect(page.getByText('Total In Scope')).toHaveText(`Total In Scope: ${totals.reduce((sum, one) => sum + Number(one), 0)}`);
  await field(page, 'Display').selectOption('percentage over bed counts');
  // Rounds to two decimals and drops trailing zeros: 7 residents in 9 beds give 7777.78, rounded
  // to 7778, hence 77.78%, while 1 in 2 gives 50%.
  await expect(figuresOf(page, 'Myrtle Row').first()).toHaveText(`${Math.round((stats.resident_counts.total / beds) * 10_000) / 100}%`);
  expect(asked).toEqual([]);

  // The filter comes off first, because the house made next need not lie in the region picked
  // above and could be missing from the table.
  await field(page, 'Region').selectOption('Filter by Region');
  const { name } = await newHouse(site);
  const statistics = /property_stats/;
  await page.route(statistics, route => route.abort());
  // The wait has to start along with `comeBack`; begun afterwards, it could miss a request that
  // has failed already.
  await Promise.all([page.waitForEvent('requestfailed'), comeBack(page)]);
  await expect(figuresOf(page, 'Myrtle Row').first()).toBeVisible(); // The network often comes back after the page.
  await page.unroute(statistics);
  await comeBack(page);
  // The house was made after the page had loaded, so its row proves that the figures were fetched
  // again. The percentage display is still selected, and a house without residents comes to 0%.
  await expect(figuresOf(page, name).first()).toHaveText('0%');
});

test('a property is made with a portfolio of its own and a sub-region, moved to a real portfolio, and removed', async ({
  portal,
  site,
}) => {
  const [ask, name] = [await site.as(corporate), unique('Aster House')];
  const page = await portal(corporate, '/corporate/property');
  await page.context().grantPermissions(['geolocation']);
  // Permission and position belong to the browser context, so a page that asks where it is gets
  // these coordinates instead of a denial.
  await page.context().setGeolocation({ latitude: -33.88, longitude: 151.19 });
  await press(page, 'Add');
  await field(page, 'Name').fill(name);
  await press(page, 'Save');
  await expect(page.getByText('Region must be set')).toBeVisible();
  await field(page, 'Region').selectOption('Kingsmere');

  await field(page, 'Location tracking').check();
  await press(page, 'Plot new sub-region');
  // Positions are pixels from the map's top left corner, x to the right and y downwards.
  const corner = (x: number, y: number) => page.locator('.veska-map').click({ position: { x, y } });
  // Two corners make a line and no area, so Confirm is turned down. After OK the same drawing goes
  // on: a third corner, then a click on the first one again to close the shape.
  await corner(100, 100);
  await corner(200, 100);
  await press(page, 'Confirm');
  await expect(page.getByRole('dialog')).toContainText('your drawing is not finished');
  await press(page, 'OK');
  await corner(200, 200);
  await corner(100, 100);
  await press(page, 'Confirm');
  await field(page, 'Sub Region Name').fill('Yard');
  await press(page, 'Create Sub Region');
  await field(page, 'SubRegion').selectOption('Yard');
  // The rename happens before the property itself has been saved, so the form must carry the new
  // name into the first save.
  await press(page, 'Edit');
  await field(page, 'Sub Region Name').fill('Garden');
  await press(page, 'Save Sub Region');
  await expect(field(page, 'SubRegion')).toContainText('Garden');
  await expect(page.locator('.veska-map polygon')).toHaveCount(1);
  await press(page, 'Save');

  await expect(page.locator('.veska-message')).toContainText(`${name} has been saved. Until its settings hold phone numbers, nobody`);
  await expect(rowOf(page, name)).toContainText('Kingsmere');
  const [made] = await ask('GET', `${api('property')}?name=${name}&expand=portfolio|sub_regions|polygon`);
  // No portfolio was picked, yet the stored property has one, without a name. Its id is kept in
  // `made` to see later whether it is cleared away.
  expect(made._portfolio_id).toMatchObject({ name: null });
  // Arrays in `toMatchObject` must agree in length, so this asks for exactly one sub-region with
  // three coordinates. Four clicks were made, and the closing one on (100, 100) adds no fourth
  // point.
  expect(made._sub_regions).toMatchObject([{ name: 'Garden', _polygon_id: { name: 'Garden', _coordinates: [{}, {}, {}] } }]);

  await page.getByRole('link', { name: `Edit ${name}` }).click();
  await expect(page.locator('.veska-map polygon')).toHaveCount(1);
  await press(page, 'Plot new sub-region');
  // Three corners and the first again: a closed shape that has not been confirmed, which must hold
  // up the update.
  for (const [x, y] of [
    [20, 20],
    [60, 20],
    [60, 60],
    [20, 20],
  ] as const)
    await corner(x, y);
  await press(page, 'Update');
  await expect(page.getByRole('dialog')).toContainText('Your drawing is not confirmed yet.');
  // Going back keeps the drawing, otherwise the Confirm that follows would have nothing to
  // confirm.
  await press(page, 'Keep editing');
  await press(page, 'Confirm');
  await field(page, 'Sub Region Name').fill('Shed');
  await press(page, 'Create Sub Region');
  await field(page, 'SubRegion').selectOption('Garden');
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(field(page, 'SubRegion')).not.toContainText('Garden');
  await field(page, 'Portfolio').selectOption('Riverside');
  // Refuses the PUT alone and lets other methods through, so the form can still read the property
  // and whatever else happens around the save is real.
  const refuseSave = () =>
    page.route(`**${api('property', made.id)}?*`, route => (route.request().method() === 'PUT' ? route.fulfill(refuse) : route.fallback()));
  await refuseSave();
  await press(page, 'Update');
  await expect(page.getByText('Saving unexpectedly failed')).toBeVisible();
  // This passes when the request succeeds: after a refused update the property still belongs to
  // its nameless portfolio, so that one must not have been deleted ahead of the save.
  await ask('GET', api('portfolio', made.portfolio_id));
  await page.unrouteAll();
  await press(page, 'Update');
  await expect(rowOf(page, name)).toContainText('Redgum Valley');
  // Once the property has really moved to Riverside, the portfolio it left behind is gone.
  await expect(ask('GET', api('portfolio', made.portfolio_id))).rejects.toThrow('404');

  await openRow(page, name);
  await expect(field(page, 'SubRegion')).toContainText('Shed');
  await field(page, 'Portfolio').selectOption('No portfolio');
  await refuseSave();
  // Choosing no portfolio creates one with a POST before the property's PUT, which is refused
  // here. The answer to the POST is the way to learn the id of the portfolio that is now needed by
  // nobody.
  const [answer] = await Promise.all([page.waitForResponse(response => response.request().method() === 'POST'), press(page, 'Update')]);
  const { id: unneeded } = await answer.json();
  // The clearing up may end after the failed save has been reported, so the question is put again
  // until the answer is 404.
  await expect(() => expect(ask('GET', api('portfolio', unneeded))).rejects.toThrow('404')).toPass();
  await page.unrouteAll();
  await press(page, 'Update');
  await expect(field(page, 'Portfolio')).toBeHidden();
  // The id has to be read while the property exists; after the removal there is nothing left to
  // ask for it.
  const { portfolio_id: ghost } = await ask('GET', api('property', made.id));

  await page.route(`**${api('property', made.id)}`, route => route.fulfill(refuse), { times: 1 });
  // The route above serves one request, so the first round is refused and leaves the row, with its
  // message, and the second round removes it.
  for (const rowsLeft of [1, 0]) {
    await rowOf(page, name).getByRole('button', { name: 'Remove' }).click();
    await press(page, 'Yes');
    if (rowsLeft) await expect(page.getByText('Not now.')).toBeVisible();
    await expect(rowOf(page, name)).toHaveCount(rowsLeft);
  }
  await expect(() => expect(ask('GET', api('portfolio', ghost))).rejects.toThrow('404')).toPass();
});

test('switches reach every resident, past a failure in the middle and a new welfare alert', async ({ portal, site }) => {
  const house = await newHouse(site, { bottom_lat: -33.8, left_long: 151.2, top_lat: -33.9, right_long: 151.1 });
  // A birthday on 1 January means the younger one has turned 16 on whatever day the test runs: in
  // 2030 the date is 01-01-2014.
  const [adult, minor] = [await house.admit({ dob: '01-01-1999' }), await house.admit({ dob: `01-01-${new Date().getFullYear() - 16}` })];
  const page = await portal(corporate, `/corporate/property/edit/${house.id}`);
  await field(page, 'Curfew applies').check();
  await field(page, 'Curfew Start').fill('22:30');
  await press(page, 'Update');
  await expect(page.getByRole('dialog')).toContainText('curfew start and end time is required');
  await press(page, 'OK');
  // The focus must land on the empty field by itself, since the keys typed next go to whatever has
  // it.
  await expect(field(page, 'Curfew End')).toBeFocused();
  await page.keyboard.type('0600AM');
  await field(page, 'Location tracking').check();
  await field(page, 'Allow opting out').check();
  await page.getByRole('radio', { name: 'Opt-in' }).check();

  // The first request about the younger resident fails and later ones get through, so one of two
  // is left over for the second attempt.
  await page.route(`**${api('student', minor.id)}*`, route => route.fulfill(refuse), { times: 1 });
  await press(page, 'Update');
  await expect(page.getByRole('dialog')).toContainText('1 of 2 residents could not be updated: Noa Kim.');
  // The record changes on the server between the two attempts. The retry must not write back a
  // status the page read earlier, and the stored status is checked below.
  await house.ask('PUT', api('student', minor.id), { id: minor.id, status: 'Welfare Alert' });
  await press(page, 'Try again');
  await expect(page).toHaveURL('/corporate/property');
  expect(await adult.stored()).toMatchObject({ curfew_configuration: 1, location_tracking: 1, opt_out: 1, status: null });
  // The same save leaves `opt_out` at 1 for the adult and at 0 for the 16-year-old.
  expect(await minor.stored()).toMatchObject({ curfew_configuration: 1, location_tracking: 1, opt_out: 0, status: 'Welfare Alert' });
  expect(await house.stored()).toMatchObject({ curfew_start: expect.stringContaining('22:30'), opt_out_in: 'opt-in' });

  // Picks the given rules one after the other in a single visit, saves, and returns the adult's
  // stored `opt_out`. Waiting for the list's address makes sure the save is through before the
  // record is read.
  const pickRules = async (...rules: string[]) => {
    await page.getByRole('link', { name: `Edit ${house.name}` }).click();
    for (const rule of rules) await page.getByRole('radio', { name: rule }).check();
    await press(page, 'Update');
    await expect(page).toHaveURL('/corporate/property');
    return (await adult.stored()).opt_out;
  };
  expect(await pickRules('Opt-out')).toBe(0);
  await house.ask('PUT', api('student', adult.id), { id: adult.id, opt_out: 1 });
  // The adult was just set to 1 directly, against the house's rule. Opt-in and back to Opt-out
  // ends where the form began, so that 1 must survive; counted as a change, it would have become 0
  // as in the step before.
  expect(await pickRules('Opt-in', 'Opt-out')).toBe(1);

  // Whoever slips and puts it back at once has changed nothing, neither for the house nor for those who have it otherwise.
  const own = { curfew_configuration: 0, location_tracking: 0, opt_out: 1 };
  // Taken before the switches are touched, to compare the house's hours and opting-out rules with
  // what is stored after the save.
  const rules = await house.stored();
  await house.ask('PUT', api('student', adult.id), { id: adult.id, ...own });
  await page.getByRole('link', { name: `Edit ${house.name}` }).click();
  for (const name of ['Curfew applies', 'Location tracking', 'Allow opting out']) {
    await field(page, name).uncheck();
    await field(page, name).check();
  }
  await press(page, 'Update');
  // Two of the three switches lead to a question. Answering No must leave the adult's own settings
  // alone.
  for (const title of ['Curfew', 'Location tracking']) {
    await expect(page.getByRole('dialog', { name: title })).toContainText('Switch it on for residents who have it off, too?');
    await press(page, 'No');
  }
  await expect(page).toHaveURL('/corporate/property');
  expect(await adult.stored()).toMatchObject(own);
  const { curfew_start, curfew_end, allow_optout, opt_out_in } = rules;
  expect(await house.stored()).toMatchObject({ curfew_start, curfew_end, allow_optout, opt_out_in });

  // Those who live there do not wait for all who ever did.
  await house.ask('PUT', api('student', adult.id), { id: adult.id, lease_start: '01-02-2020', lease_end: '01-12-2020' });
  const switched: string[] = [];
  // Just the path is noted, without the query, so that it can be compared with a plain address
  // below.
  page.on('request', request => request.method() === 'GET' && switched.push(new URL(request.url()).pathname));
  await page.getByRole('link', { name: `Edit ${house.name}` }).click();
  await field(page, 'Location tracking').uncheck();
  await press(page, 'Update');
  await expect(page).toHaveURL('/corporate/property');
  // The adult was admitted first, but the lease ended in 2020, so the younger resident has to come
  // before. The comparison covers the order and also a second reading of either one.
  expect(switched.filter(path => path.startsWith(api('student')))).toEqual([minor, adult].map(({ id }) => api('student', id)));
  // The past resident is still reached, and switching tracking off takes `opt_out` from 1 to 0 as
  // well.
  expect(await adult.stored()).toMatchObject({ location_tracking: 0, opt_out: 0 });
});

test('a member of staff is added, changed, switched off, invited again and removed', async ({ portal, site }) => {
  const lastname = unique('Adler');
  const email = `${lastname.replace(' ', '.')}@example.org`.toLowerCase();
  const page = await portal(corporate, '/corporate/admin');
  // The list stays narrowed to Priya while somebody else is added. The search is cleared later,
  // before the new row is opened.
  await page.getByRole('searchbox').fill('Priya');
  await page.keyboard.press('Enter');
  await press(page, 'Add');
  // Keys are the labels of the fields. Three things are wrong on purpose and come up one per Save:
  // the missing confirmation, then the spaces in the number, then an address already in use.
  const typed = {
    'First Name': 'Ada',
    'Last Name': lastname,
    Email: 'staff@example.com',
    Password: seedPassword,
    'Contact number': '+61 400 000 000',
  };
  for (const [label, text] of Object.entries(typed)) await field(page, label).fill(text);
  await expect(field(page, 'Password')).toHaveAccessibleDescription(/give it to them/);
  await field(page, 'Assigned Properties').fill('mulga');
  await page.getByRole('option', { name: 'Mulga Point' }).click();
  await press(page, 'Save');
  await expect(page.getByRole('dialog')).toContainText('Password must match confirmation');
  await press(page, 'OK');
  await field(page, 'Confirm Password').fill(seedPassword);
  await press(page, 'Save');
  // The field's description must still begin with its standing hint and have the error after it,
  // so the one may not replace the other.
  await expect(field(page, 'Contact number')).toHaveAccessibleDescription(/^With the country code, .* should contain country code/);
  await field(page, 'Contact number').fill('+61400000000');
  await press(page, 'Save');
  await expect(page.locator('.veska-message')).toHaveText('This email address is already in use.');
  await field(page, 'Email').fill(email);
  await press(page, 'Save');
  await expect(page.locator('.veska-message')).toHaveText(`Ada ${lastname} has been saved.`);
  await page.getByRole('searchbox').clear();

  await openRow(page, lastname);
  // These edits are thrown away with Cancel; opening the row again must show the saved number and
  // property.
  await field(page, 'First Name').fill('Nobody');
  await field(page, 'Contact number').fill('+1');
  await press(page, 'Remove Mulga Point');
  await press(page, 'Cancel');
  await openRow(page, lastname);
  await expect(field(page, 'Contact number')).toHaveValue('+61400000000');
  await expect(page.locator('.veska-chip')).toHaveText('Mulga Point');
  await field(page, 'First Name').fill('Adele');
  await press(page, 'Update');
  await expect(page.locator('.veska-message')).toHaveText(`Adele ${lastname} has been saved.`);
  await expect(rowOf(page, lastname)).toContainText('Adele');

  const goesOn = /scheduled posts still go out.*alerts and reports still go to them/;
  await rowOf(page, lastname).getByRole('button', { name: 'Deactivate' }).click();
  await expect(page.getByRole('dialog')).toContainText(goesOn);
  await press(page, 'Yes');
  // `disabled: false` makes the locator match once the button can be used, so the click waits for
  // the deactivation to take effect.
  await rowOf(page, lastname).getByRole('button', { name: 'Re-invite', disabled: false }).click();
  await expect.poll(() => site.outbox({ to: email })).toHaveLength(1);
  // The pattern is tied to the start because a plain "Activate" also matches "Deactivate": names
  // given as strings are compared in part and without regard to case.
  await rowOf(page, lastname)
    .getByRole('button', { name: /^Activate/ })
    .click();
  await expect(rowOf(page, lastname)).toContainText('Deactivate');
  expect(await hasLogin(site, email)).toBe(true);

  await openRow(page, lastname);
  await press(page, 'Remove');
  await expect(page.getByRole('dialog')).toContainText(goesOn);
  await press(page, 'Yes');
  await expect(rowOf(page, lastname)).toHaveCount(0);
  expect(await hasLogin(site, email)).toBe(false);
});

test('whoever was promoted leaves the list of staff, and goes on signing in', async ({ portal, site }) => {
  const lastname = unique('Okoye');
  const { email, member, admin } = await newAccount(site, {}, { lastname });
  // One member gets both roles, so taking the first away must leave the second and the login,
  // unlike in the test before, where the login went with the person.
  for (const role of ['pelbrookstaff', 'corporatemanager']) await admin('POST', api(role), { member_id: member });
  const page = await portal(corporate, '/corporate/admin');
  await openRow(page, lastname);
  await press(page, 'Remove');
  await expect(page.getByRole('dialog')).toContainText(
    `${lastname} will be deleted, and can no longer log in unless they have another role here.`,
  );
  // The request is caught as it leaves, since its headers are what matters.
  const [deletion] = await Promise.all([page.waitForRequest(request => request.method() === 'DELETE'), press(page, 'Yes')]);
  expect(deletion.headers()).not.toHaveProperty('x-member-delete'); // Another server would take the login away.
  await expect(rowOf(page, lastname)).toHaveCount(0);
  await openTab(page, 'Corporate Admins.');
  await expect(rowOf(page, lastname)).toHaveCount(1);
  expect(await hasLogin(site, email)).toBe(true);
});

test('staff lose sight of a property once neither they nor its portfolio are said to look after it', async ({ portal, site }) => {
  const house = await newHouse(site);
  const lastname = unique('Ngata');
  const { email, member } = await newAccount(site, {}, { lastname });
  // Access comes in two ways here: this list names the house directly, and the portfolio changed
  // below names the same person. The test takes them away one at a time.
  const values = { member_id: member, member_name: `Noa ${lastname}`, manage_propertys: [house.id] };
  const { id } = await house.admin('POST', api('pelbrookstaff'), values);
  const { name } = await house.admin('PUT', api('portfolio', house.portfolio_id), { id: house.portfolio_id, pelbrook_staff_id: id });
  const page = await portal(corporate, '/corporate/portfolio');
  await openRow(page, name);
  await expect(page.getByText(`Also assigned to properties here: Noa ${lastname}.`)).toBeVisible();

  await page.getByRole('link', { name: 'Users' }).click();
  await openRow(page, lastname);
  await press(page, `Remove ${house.name}`);
  await expect(page.getByText(`Also looks after every property in these portfolios: ${name}.`)).toBeVisible();
  await press(page, 'Update');
  await expect(field(page, 'Assigned Properties')).toBeHidden();

  await page.getByRole('link', { name: 'Properties' }).click();
  // The direct assignment is gone, but the property still shows this person by way of its
  // portfolio.
  await expect(rowOf(page, house.name)).toContainText(lastname);
  await page.getByRole('link', { name: 'Portfolios' }).click();
  await openRow(page, name);
  await expect(field(page, 'Pelbrook Staff')).toHaveValue(String(id));
  // With this choice emptied the second way ends too, and asking for the house as that person must
  // give a 404.
  await field(page, 'Pelbrook Staff').selectOption('Select');
  await press(page, 'Update');
  await expect(field(page, 'Pelbrook Staff')).toBeHidden();
  const ask = await site.as(email);
  await expect(ask('GET', api('property', house.id))).rejects.toThrow('404');
});

test('a university is added and read by staff, a region keeps its name, what is in use stays, and the report is downloaded', async ({
  portal,
  site,
}) => {
  const name = unique('Acacia College');
  const ask = await site.as(corporate);
  const unused = await ask('POST', api('region'), { name: unique('Lone Coast') });
  await ask('POST', api('portfolio'), { region_id: unused.id }); // Without a name, as a property may have left it behind.
  const page = await portal('admin@example.com', '/corporate/portfolio');
  await expect(rowOf(page, 'Harbour').locator('td').nth(2)).toHaveText(/[1-9]/);
  // The result is not kept because the same `page` goes on being used, now signed in as the
  // corporate manager.
  await portal(corporate, '/corporate/portfolio');
  await openRow(page, 'Harbour');
  await press(page, 'Remove');
  await expect(page.getByText('Harbour cannot be deleted while properties belong to it')).toBeVisible();
  await page.getByRole('link', { name: 'Properties' }).click();
  await openTab(page, 'Regions');
  await openRow(page, unused.name);
  await field(page, 'Name').fill('');
  await press(page, 'Update');
  await expect(page.getByText('Name is required')).toBeVisible();
  // Removal works with the name still empty in the form, and although the nameless portfolio made
  // above points to this region.
  await press(page, 'Remove');
  await press(page, 'Yes');
  await expect(rowOf(page, unused.name)).toHaveCount(0);
  await openRow(page, 'Tallow Bay');
  await press(page, 'Remove');
  await expect(page.getByText('Tallow Bay cannot be deleted while')).toBeVisible();

  await openTab(page, 'Universities');
  await press(page, 'Add');
  await field(page, 'Name').fill('Dropped');
  // A second Add while "Dropped" is typed asks before losing it; Discard then has to give an empty
  // form.
  await press(page, 'Add');
  await press(page, 'Discard');
  await expect(field(page, 'Name')).toBeEmpty();
  await field(page, 'Name').fill(name);
  await field(page, 'Email Preference').selectOption('Daily report');
  await field(page, 'Reporting Properties').fill('saltbush');
  await page.getByRole('option', { name: 'Saltbush Terrace' }).click();
  await press(page, 'Save');
  await expect(page.getByText('Email is required')).toBeVisible(); // The reports would reach nobody.
  await field(page, 'Email').fill('u18@example.org');
  await press(page, 'Save');
  await expect(rowOf(page, name)).toContainText('Daily report');

  await openTab(page, 'Reports');
  await field(page, 'Report Name').selectOption('Property Event Data');
  // Waiting for the download begins with the press, or a quick file could arrive unnoticed.
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, 'Export CSV')]);
  expect(file.suggestedFilename()).toMatch(/^property.event.data.*\.csv$/);

  await page.goto('/property-lists/corporate/property/3');
  await openRow(page, name);
  await field(page, 'Email Preference').selectOption('Weekly report');
  await press(page, 'UPDATE');
  await expect(page.getByRole('button', { name: 'UPDATE' })).toBeHidden();
  await expect(rowOf(page, name)).toContainText('Weekly report');

  await portal('staff@example.com', '/property-manager/property/3/universities');
  await expect(page).toHaveURL('/universities/pelbrook-staff/property/3');
  await expect(rowOf(page, name).locator('td').nth(3)).toHaveText('0');
  await expect(page.getByRole('heading', { name: 'Universities that require curfew management' })).toBeVisible(); // Else its figures contradict the residents' list.
  await openRow(page, name);
  await expect(page.locator('.veska-chip')).toHaveText('Saltbush Terrace');
  // A count of 0 is also true of a form that has not appeared yet, so the chip is awaited first.
  await expect(page.getByRole('button', { name: /^(Add|Update|Remove)/ })).toHaveCount(0);
});
