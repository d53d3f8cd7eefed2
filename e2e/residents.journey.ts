/*
 * Plays whole staff tasks on the residents screens through Playwright and checks what the page
 * shows, in places against the stored record as well. A test that needs a resident of its own
 * admits one under a telling last name, logs in with `portal` or `app`, and searches for that name
 * so that `rowOf` meets the right row. The handle from `admit` also acts as the rest of the world:
 * it changes the record while the page is open, and `comeBack` then lets the page notice. Several
 * tests therefore depend on the order of change, return and check. Tests without such a resident
 * work on whatever the list already holds.
 */
import { readFile } from 'node:fs/promises';
import type { Locator } from '@playwright/test';
import { signAndSubmit } from './documents';
import { comeBack, expect, holdRequest, phone, press, test } from './fixtures';
import { newAccount } from './login';
import { admit, residents, rowOf, rows, search, staff, thisYear } from './residents';

test('the morning round: who is late is found, signed in, noted and exported', async ({ portal, site }) => {
  const robin = await admit(site, 'Morningside');
  // Taken before the browser opens anything, so that the later comparison proves that opening a
  // row writes nothing to the record.
  const untouched = await robin.stored();
  const page = await portal(staff, robin.list);
  await expect(page).toHaveURL(`${robin.list}/residents`);

  await press(page, 'Filter');
  await page.getByLabel('Under 18s').check();
  await page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Late' }).click();
  // Waits until the filter has taken hold. An empty list would pass as well, but the click on
  // Morningside's row just below would then fail.
  await expect(rows(page).filter({ hasNotText: 'Late' })).toHaveCount(0);
  await rowOf(page, 'Morningside').getByText('Robin').click();
  await expect(page.getByLabel('Last name')).toHaveValue('Morningside');
  expect(await robin.stored()).toEqual(untouched);

  await page.getByRole('tab', { name: 'Sign In' }).click();
  await search(page, 'Morningside');
  // The word stands in the row until the first sign-in and opens the form when clicked. Its
  // absence after submitting is the proof that the sign-in was taken.
  await rowOf(page, 'Morningside').getByText('Never').click();
  await press(page, 'Confirm details');
  await expect(page.locator(':focus')).toContainText('Signature');
  await signAndSubmit(page);
  await expect(rowOf(page, 'Morningside')).not.toContainText('Never');

  await page.getByRole('tab', { name: 'Residents' }).click();
  // Robin is Ok from here on, so a filter for Late that was still in force would hide the row that
  // the next steps need.
  await press(page, 'Show All');
  await search(page, 'Morningside');
  await expect(rowOf(page, 'Morningside')).toContainText(/Ok\s+Signed In/);
  await page.getByRole('link', { name: 'Edit Robin Morningside' }).click();
  await page.getByRole('link', { name: 'Audit log' }).click();
  await expect(page.getByRole('heading', { name: 'Robin Morningside - Audit Log' })).toBeVisible();
  await expect(page.locator('.page-title')).toContainText('Wattle House'); // Not a namesake's.
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByLabel('Notes').fill('Missed the last bus.');
  await press(page, 'Save Note');
  await expect(rows(page)).toContainText('Missed the last bus.');
  // With an array, `toMatchObject` also compares the length: signing in has closed the one entry,
  // and the note was added to it instead of opening a second. A string in `resolved` means closed,
  // null means open.
  expect((await robin.stored())._audit_logs).toMatchObject([
    { status: 'Late', notes: 'Missed the last bus.', resolved: expect.any(String) },
  ]);

  await press(page, 'Back');
  await press(page, 'Remove');
  // Declining must leave Robin in place, since the next steps save the record and open it again
  // from the list.
  await press(page, 'No');
  await press(page, 'Update');
  await page.getByRole('link', { name: 'Edit Robin Morningside' }).click();
  await expect(page.getByRole('heading', { name: 'Robin Morningside' })).toBeFocused();
  await press(page, 'Cancel');
  // The wait is set up before the press, because a download that began earlier would go unnoticed.
  // `path()` then resolves once the file is complete.
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, 'Export CSV')]);
  expect(await readFile(await file.path(), 'utf8')).toContain('Morningside');
});

test('a reset that fails, or that comes after a call for help, closes nothing', async ({ portal, site }) => {
  const robin = await admit(site, 'Twostaff');
  const page = await portal(staff, robin.list);
  // Checks the question before agreeing to it and leaves the outcome to the caller, as some of
  // these resets must fail. The `s` flag lets `.*` run across line breaks between the name and the
  // status.
  const reset = async (what = /Robin Twostaff, Wattle House.*Late, since \d\d:\d\d/s) => {
    await rowOf(page, 'Twostaff').getByRole('button', { name: 'Reset status' }).click();
    await expect(page.getByRole('dialog')).toContainText(what);
    await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  };
  await search(page, 'Twostaff');

  // Only writing fails here; reading still works, so the page can go on showing the true status
  // after the error.
  await page.route(`**${residents}/*`, route => (route.request().method() === 'PUT' ? route.abort() : route.continue()));
  // The default pattern of `reset` still applies, so the question must give the time of the Late
  // status even without the audit log.
  await page.route('**/corvantaauditlog/api*', route => route.fulfill({ status: 403, json: {} })); // Not everybody may read it.
  await reset();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(rowOf(page, 'Twostaff')).toContainText('Late');
  // Takes both routes away; otherwise the resets below would be aborted before the server could
  // judge them.
  await page.unrouteAll();

  // The page still shows Late and asks about that, while the record already says otherwise. The
  // room is changed too, so that the last look at the record can tell whether a reset writes back
  // more than the status.
  await robin.change({ status: 'Welfare Alert', room_number: 'Z9' });
  await reset();
  await expect(page.getByText('Nothing was reset.')).toBeVisible();
  await expect(rowOf(page, 'Twostaff')).toContainText('Welfare Alert');
  await press(page, 'Dismiss');

  // The status keeps the same word, so comparing words alone would let this reset through and
  // close an alert that nobody at the page has seen.
  await robin.alertAgain();
  await reset();
  await expect(page.getByText('Nothing was reset.')).toBeVisible();
  expect(await robin.stored()).toMatchObject({ status: 'Welfare Alert' });

  // The refusal has brought the page up to date, so the question now names both open entries, and
  // agreeing to it goes through.
  await reset(/Welfare Alert, since 31-12-\d{4} 22:00\s+Late, since \d\d:\d\d/);
  await expect(page.getByRole('status').filter({ hasText: 'Twostaff has been reset.' })).toBeVisible();
  await expect(rowOf(page, 'Twostaff').locator('.status')).toHaveText('Ok');
  // Keyboard focus must come back to the row that was being handled once the dialog is gone.
  await expect(rowOf(page, 'Twostaff').getByRole('button', { name: 'More' })).toBeFocused();
  expect(await robin.stored()).toMatchObject({ status: 'Ok', room_number: 'Z9' });

  // Another server may raise an alert and leave the time of the last reset beside it.
  await robin.change({ status: 'Late', recent_status_time: `01-01-${thisYear - 1} 09:00:00` });
  // Makes the page read the change above. With a present year of 2025 the stored time is
  // 01-01-2024 09:00:00, and "since 01-01-2024" would not match `since \d\d:\d\d`: the old reset
  // must not pass for the start of the new alert.
  await comeBack(page);
  await reset(/Late, since \d\d:\d\d/);
});

test('a call for help that comes while a reset is on its way stands', async ({ portal, site }) => {
  const robin = await admit(site, 'Justnow');
  const page = await portal(staff, robin.list);
  await search(page, 'Justnow');
  // The alert is stored after the page has sent its PUT and before the server receives it, so no
  // check in the page can catch it. Awaiting it before `continue` fixes that order, and letting
  // other methods pass keeps it from being raised by a mere read.
  await page.route(`**${residents}/${robin.id}*`, async route => {
    if (route.request().method() === 'PUT') await robin.callForHelp();
    await route.continue();
  });
  await rowOf(page, 'Justnow').getByRole('button', { name: 'Reset status' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  await expect(page.getByText('Nothing was reset.')).toBeVisible();
  // Anchored at both ends, so a leftover "Late" or "Ok" in the cell would fail.
  await expect(rowOf(page, 'Justnow').locator('.status')).toHaveText(/^\s*Welfare Alert\s+asked for help\s*$/);
  // Two entries, both still open: the one Robin was admitted with and the new alert. The refused
  // reset has closed neither.
  expect((await robin.stored())._audit_logs).toMatchObject([{ resolved: null }, { status: 'Welfare Alert', resolved: null }]);
});

test('whoever comes back to a list or a resident reads the present status, and has lost nothing that they were typing', async ({
  portal,
  site,
}) => {
  const robin = await admit(site, 'Backagain', { status: 'Ok' });
  const page = await portal(staff, robin.list);
  await search(page, 'Backagain');
  await rowOf(page, 'Backagain').getByRole('button', { name: 'More' }).click();
  // Typed but not saved. The refresh below has to replace the status and leave this field alone.
  await page.getByRole('textbox', { name: 'Room' }).fill('half typed');
  await robin.change({ status: 'Welfare Alert' });
  await comeBack(page);
  await expect(rowOf(page, 'Backagain').locator('.status')).toHaveText('Welfare Alert');
  await expect(page.getByRole('textbox', { name: 'Room' })).toHaveValue('half typed');

  // Drops the text under the row; the second half repeats the check on the resident's own page,
  // where the status stands in the title.
  await press(page, 'Cancel');
  await page.getByRole('link', { name: 'Edit Robin Backagain' }).click();
  await page.getByRole('textbox', { name: 'First name' }).fill('half typed');
  await robin.change({ status: 'Ok' });
  await comeBack(page);
  await expect(page.locator('.page-title .status')).toHaveText('Ok');
  await expect(page.getByRole('textbox', { name: 'First name' })).toHaveValue('half typed');
});

test('what is typed under a row outlasts further pages, sorting and a search', async ({ portal }) => {
  const page = await portal(staff, '/residents');
  const room = page.getByRole('textbox', { name: 'Room' });
  await rows(page).first().getByRole('button', { name: 'More' }).click();
  await room.fill('half typed');
  // Reaching the bottom asks for the next 25 rows, which takes the count from 25 to 50.
  await page.locator('.veska-super-list-list').evaluate(frame => frame.scrollTo(0, frame.scrollHeight));
  await expect(page.getByText(/^Showing 50\//)).toBeVisible();
  await press(page, 'First name');
  // Sorting starts again from the first page, so the count falls back to 25 while the open row
  // must survive.
  await expect(page.getByText(/^Showing 25\//)).toBeVisible();
  await search(page, 'nobody is called so');
  // Nobody matches, so the one row left is the open one, held by its unsaved text.
  await expect(rows(page)).toHaveCount(1);
  await expect(room).toHaveValue('half typed');
  // With the text given up nothing holds the row any longer, and the message for an empty list may
  // appear.
  await press(page, 'Cancel');
  await expect(page.getByText('There are no results at the moment.')).toBeVisible();
});

test('a row that was only read makes way for whoever is searched for, and theirs may be opened before the answer', async ({
  portal,
  site,
}) => {
  const { list } = await admit(site, 'Inahurry');
  const page = await portal(staff, list);
  const room = page.getByRole('textbox', { name: 'Room' });
  // Opened but not typed in, which is what sets this row apart from one that must be kept through
  // a search.
  await rows(page).first().getByRole('button', { name: 'More' }).click();
  await expect(room).toBeVisible();
  await search(page, 'Inahurry');
  await expect(rows(page)).toHaveText([/Inahurry/]);
  await expect(room).toBeHidden();

  // Set up before the search and awaited after it, or the request could be gone before anyone held
  // it.
  const asked = holdRequest(page, /general_search=robin/);
  await search(page, 'robin inahurry');
  const held = await asked;
  // The answer is still held back, so this is the row left from the previous search. It is the
  // only one, which the click needs, as a locator that matches several buttons throws.
  await rows(page).getByRole('button', { name: 'More' }).click();
  await expect(room).toBeVisible();
  await held.continue();
  await expect(page.getByText('Showing 1/1 residents.')).toBeVisible(); // Not while the list is asked for.
  // Looked at again after the answer has arrived: the new rows must not close what was opened in
  // the meantime.
  await expect(room).toBeVisible();
});

test('after a look at a resident the list stands where it was', async ({ portal }) => {
  const page = await portal(staff, '/residents/pelbrook-staff/portfolio/1');
  const edits = page.getByRole('link', { name: /^Edit / });
  await edits.first().waitFor();
  const frame = page.locator('.table-frame');
  // Each count is awaited before the next scroll, because the list grows only when the rows are
  // in; scrolling sooner would stop at the old bottom.
  for (const loaded of ['50/', '75/']) {
    await frame.evaluate(list => list.scrollTo({ top: list.scrollHeight }));
    await expect(page.getByText(`Showing ${loaded}`)).toBeVisible();
  }
  const { y, height } = (await frame.boundingBox())!;
  // Finds the first link below the middle of the frame. With a frame at 200 and 600 high, that is
  // the first one beyond 500. Links without a box are passed over, and if none qualifies the test
  // throws.
  const inSight = async () =>
    (await Promise.all((await edits.all()).map(async edit => ({ edit, box: await edit.boundingBox() })))).find(
      ({ box }) => box && box.y > y + height / 2,
    )!.edit;
  // Kept as text, since the list is left and drawn anew. The match is exact because a name may be
  // part of a longer one.
  const name = `Edit ${await (await inSight()).locator('xpath=ancestor::tr').getAttribute('aria-label')}`;
  await page.getByRole('link', { name, exact: true }).click();
  await press(page, 'Cancel');
  await expect(page.getByRole('link', { name, exact: true })).toBeInViewport();
});

test('a screen higher than the first page is filled, and another status is read from its top', async ({ portal, page }) => {
  // Set before the list opens, so the second page has to come without any scrolling by the test.
  await page.setViewportSize({ width: 1440, height: 1800 });
  await portal(staff, '/residents');
  const frame = page.locator('.veska-super-list-list');
  await expect(page.getByText(/^Showing 50\//)).toBeVisible();
  // Moves away from the top first; otherwise a position of 0 afterwards would prove nothing.
  await frame.evaluate(el => el.scrollTo(0, 200));
  await page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Ok' }).click();
  await expect(frame).toHaveJSProperty('scrollTop', 0);
});

test('a long family name is read to its end', async ({ portal, site }) => {
  const { list } = await admit(site, 'Abdurrahmanoğlu');
  const page = await portal(staff, list);
  await search(page, 'Abdurrahman');
  const name = rowOf(page, 'Abdurrahmanoğlu').locator('.clipped', { hasText: 'Abdur' });
  // Counts the pixels that do not fit: a text 212 wide in a box of 180 gives 32, and one that fits
  // gives 0 in both directions.
  const cut = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Element) => [
    scrollWidth - clientWidth,
    scrollHeight - clientHeight,
  ];
  expect(await name.evaluate(cut)).toEqual([0, 0]);
});

test('a printed list says first how many residents are missing', async ({ portal }) => {
  const page = await portal(staff, '/residents');
  const line = page.getByText('residents. Scroll to load more');
  await expect(line).toBeVisible();
  await page.emulateMedia({ media: 'print' });
  await expect(line).toBeVisible();
  // Measured from the top of the page, so the smaller number is the one that is read first on
  // paper.
  const top = async (part: Locator) => (await part.boundingBox())!.y;
  expect(await top(line)).toBeLessThan(await top(rows(page).first()));
});

test('nobody is added or imported where StarRez manages the residents', async ({ portal, site }) => {
  const corporate = 'corporate@example.com';
  const ask = await site.as(corporate);
  const properties = (filter: string) => ask('GET', `/feature/corvanta/corvantaproperty/api?${filter}`);
  const [property] = await properties('sync_with_starrez=1');
  const page = await portal(corporate, `/residents/corporate/property/${property.id}/registration`);
  await expect(rows(page).first().getByRole('button', { name: 'Delete' })).toBeDisabled();
  // A list of texts must match in number and order, so this also proves that there is no Import
  // tab.
  await expect(page.getByRole('tab')).toHaveText(['Residents', 'Registration', 'Sign In', 'Guardians']);
  await expect(page.getByRole('button', { name: 'Add', exact: true })).toHaveCount(0);

  // Another house of the same portfolio, whose import page is the starting point for the move to
  // the managed one.
  const neighbour = (await properties(`portfolio_id=${property.portfolio_id}`)).find(({ id }: { id: number }) => id !== property.id);
  await page.goto(`/residents/corporate/property/${neighbour.id}/import`);
  await page.getByRole('link', { name: property.name }).click();
  // The managed house has no Import tab to stay on, so the link must lead to one that exists.
  await expect(page.getByRole('tab', { selected: true })).toHaveText('Residents');
  await expect(rows(page)).not.toHaveCount(0);

  // The list of all their properties has no "Add" either, for somebody who looks after no other.
  const { admin, member, email } = await newAccount(site);
  await admin('POST', '/admin/corvanta/corvantapelbrookstaff/api', { member_id: member, manage_propertys: [property.id] });
  await portal(email, '/residents');
  // Waits for the list to load, because a page that is still empty has no "Add" button either and
  // would pass the next check too early.
  await expect(rows(page)).not.toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Add', exact: true })).toHaveCount(0);
});

test('a resident who also works here is deleted as a resident alone', async ({ portal, site }) => {
  const robin = await admit(site, 'Assistant');
  const { member_id, property_id } = await robin.stored();
  const admin = await site.as('admin@example.com');
  const team = '/admin/corvanta/corvantateammember/api';
  // Gives the same member a place in the team, so two records now hang on one account.
  const { id } = await admin('POST', team, { member_id, portfolio_id: 1, propertys: [property_id] });
  const page = await portal(staff, `${robin.list}/registration`);
  await search(page, 'Assistant');
  await press(page, 'Delete Robin Assistant');
  await press(page, 'Yes');
  await expect(page.getByText('Robin Assistant has been deleted.')).toBeVisible();
  await expect(robin.stored()).rejects.toThrow('404');
  // The resident is gone, yet the team record still points to its member: deleting must not take
  // the shared account along.
  expect(await admin('GET', `${team}/${id}`)).toMatchObject({ member_id });
});

test.describe('in the app', () => {
  test.use(phone);

  test('the sample file is saved, although a link would not bring the login along', async ({ app }) => {
    const page = await app(staff, 'corvanta_residents_tile');
    await page.getByRole('tab', { name: 'Import' }).click();
    const [file] = await Promise.all([page.waitForEvent('download'), page.getByRole('link', { name: 'here' }).click()]);
    // A download alone would not do, as a login page can be saved too; the content tells them
    // apart.
    expect(await readFile(await file.path(), 'utf8')).toContain('Sam,Sample');
  });

  test('whoever has moved out, or is still to come, stands in the list with the day of it', async ({ app, site }) => {
    // If the year turns from 2025 to 2026 during the run, 01-02-2026 is still ahead, while
    // 01-01-2026 would have come.
    const [past, ahead] = [`31-12-${thisYear - 1}`, `01-02-${thisYear + 1}`]; // A new year may begin meanwhile.
    await admit(site, 'Roll-Gone', { lease_end: past });
    await admit(site, 'Roll-Coming', { lease_start: ahead });
    await admit(site, 'Roll-Here');
    const page = await app(staff, 'corvanta_residents_tile');
    await search(page, 'Roll-');
    await expect(rows(page)).toHaveCount(3);
    // The wider one is a tablet's, and that of a sheet of paper.
    for (const width of [390, 718]) {
      await page.setViewportSize({ width, height: 1000 });
      await expect(rowOf(page, 'Roll-Gone').getByText(`Lease ended ${past}`)).toBeVisible();
      await expect(rowOf(page, 'Roll-Coming').getByText(`Lease starts ${ahead}`)).toBeVisible();
      // An ordinary lease shows no date; only one that has ended or has not begun is worth the
      // space.
      await expect(rowOf(page, 'Roll-Here').getByText(`31-12-${thisYear + 1}`)).toBeHidden();
    }
  });

  test('a resident whose name is markup is deactivated, invited again and deleted', async ({ app, site }) => {
    const name = '<img src=x onerror=alert(1)><b>Markup';
    const robin = await admit(site, name);
    const page = await app(staff, 'corvanta_residents_tile');
    await page.getByRole('tab', { name: 'Registration' }).click();
    await search(page, 'onerror');
    await expect(rows(page)).toHaveCount(1);
    // Matches only if the tags are shown as plain letters. Had the browser read them as markup,
    // they would be missing from the text.
    await expect(rows(page)).toContainText(name);

    await press(page, `Deactivate Robin ${name}`);
    await expect(page.getByRole('dialog')).toContainText(`${name}, Wattle House can no longer log in`);
    await press(page, 'Yes');
    await expect(rows(page)).toContainText('Inactive');
    await press(page, `Re-invite Robin ${name}`);
    await expect(page.getByText(`has been sent to Robin ${name}`)).toBeVisible();
    expect(await site.outbox({ to: (await robin.stored())._member_id.email })).not.toEqual([]);

    await expect(rows(page)).toContainText('Wattle House');
    await press(page, `Delete Robin ${name}`);
    await expect(page.getByRole('dialog')).toContainText(`${name}, Wattle House will be deleted with their audit log and any paid tickets`);
    await press(page, 'Yes');
    await expect(page.getByText('Showing 0/0 residents.')).toBeVisible();
    await expect(robin.stored()).rejects.toThrow('404');
    // Robin had no other role, so the account goes with the resident, unlike that of somebody who
    // also works here.
    expect(await (await site.as('admin@example.com'))('GET', `/admin/core/coremember/api?email=${robin.email}`)).toEqual([]);
  });
});

test('a list of many houses says at every width where each resident lives', async ({ portal, site }) => {
  await admit(site, 'Wherever');
  const page = await portal(staff, '/residents');
  await search(page, 'Wherever');
  // The house must not drop out at any of these widths, from a phone to a desktop, since the list
  // mixes houses.
  for (const width of [390, 674, 718, 768, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    await expect(rowOf(page, 'Wherever').getByText('Wattle House', { exact: true })).toBeVisible();
  }
});

test('an administrator, who has no role, sees where residents live', async ({ portal }) => {
  // The address names a single house, yet its name is still expected in the row for this login.
  const page = await portal('admin@example.com', '/residents/corporate/property/1');
  await expect(rows(page).first()).toContainText('Wattle House');
});
