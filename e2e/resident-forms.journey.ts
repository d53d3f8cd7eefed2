/*
 * Covers what staff do with residents in the portal: edit, move, isolate, sign in, add, remove,
 * import and export, along with their guardians. Most tests admit a resident with a last name of
 * their own, find the row by that name, act through the form and then compare the stored record.
 * Many change the record behind the open page, through robin.change or robin.callForHelp, to play
 * a colleague or the resident acting at the same time. The order of those steps is the point of
 * such a test: the form must be open before the record changes, and saved after it.
 */
import { readFile } from 'node:fs/promises';
import type { Page, Route } from '@playwright/test';
import { timestampOf } from '../src/lib/entity';
import { signAndSubmit } from './documents';
import { expect, press, seedPassword, test } from './fixtures';
import { api, corporate, newHouse } from './house';
import { newAccount } from './login';
import { admit, residents, rowOf, rows, search, staff, thisYear } from './residents';

/**
 * Takes the first match, because the same words may stand in several places and an assertion on
 * more than one element would fail.
 */
const message = (page: Page, text: string | RegExp) => expect(page.getByText(text).first()).toBeVisible();
/**
 * Joins the lines as they are and quotes nothing, so a comma inside a value would start a new
 * column.
 */
const csv = (...lines: string[]) => ({ name: 'residents.csv', mimeType: 'text/csv', buffer: Buffer.from(lines.join('\n')) });

/**
 * Waits until the search has left exactly one row, so the click cannot hit a list that is still
 * being filtered. The last name has to be unique, and the first name has to be Robin.
 */
async function openRow(page: Page, lastname: string) {
  await search(page, lastname);
  await expect(rows(page)).toHaveCount(1);
  await rowOf(page, lastname).getByText('Robin').click();
}

/**
 * A label counts from its beginning, with upper and lower case: "Email" finds a field that starts
 * so, but not "Guardian Email". The label goes into a pattern unescaped, so it must not hold
 * characters with a meaning there.
 */
async function fill(page: Page, values: { [label: string]: string }) {
  for (const [label, value] of Object.entries(values)) await page.getByRole('textbox', { name: new RegExp(`^${label}`) }).fill(value);
}

test('a call for help goes from the phone to the staff, and back to "Ok"', async ({ app, portal, site }) => {
  const robin = await admit(site, 'Helpwanted', { status: 'Ok', password: seedPassword, confirm_password: seedPassword });
  await site.request('POST', '/feature/core/core/login/local', { email: robin.email, password: seedPassword, accepted_eula: 1 });
  const page = await app(robin.email);
  const tap = () => page.request.post('/outbox/welfare', { data: { to: robin.email, trigger: 'shoulderTap' } });
  // Repeats the tap until it is accepted, since the app may need a moment after opening before a
  // message can reach it.
  await expect.poll(async () => (await tap()).ok(), 'the phone can be reached').toBe(true);
  await press(page, 'I need help');
  // The call has to lead to two texts that name the resident. They are polled for, as they may
  // arrive after the press.
  await expect.poll(async () => (await site.outbox({ kind: 'text' })).filter(({ body }) => body.includes('Helpwanted'))).toHaveLength(2);

  // The phone number belongs to the member inside the resident, so the change has to carry that
  // member's id. The link further down drops the spaces that are stored here.
  await robin.change({ _member_id: { id: (await robin.stored()).member_id, phone: '0491 570 159' } });
  await portal(staff, robin.list);
  await page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Welfare Alert' }).click();
  await openRow(page, 'Helpwanted');
  await expect(page.getByRole('link', { name: '0491 570 159' })).toHaveAttribute('href', 'tel:0491570159');
  await expect(rowOf(page, 'Helpwanted')).toContainText('asked for help');
  // Typed but not saved yet. The room has to survive both attempts to close the alert and arrive
  // with the update at the end.
  await fill(page, { Room: 'B12' });

  // Closing the alert fails at first. The row must go on showing it, or staff would take an open
  // call for a settled one.
  await page.route(`**${residents}/*`, route => route.abort());
  await press(page, 'Close welfare alert');
  await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  await message(page, 'An unknown error has occurred');
  await expect(rowOf(page, 'Helpwanted')).toContainText('Welfare Alert');

  await page.unrouteAll();
  await press(page, 'Close welfare alert');
  await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  await expect(page.getByRole('button', { name: 'Close welfare alert' })).toBeHidden();
  // The form was opened during the alert, and must not bring it back.
  await press(page, 'Update');
  await expect(rowOf(page, 'Helpwanted')).toContainText(/B12.*Ok/s);
  // An array matches only at equal length, so there has to be exactly one entry in the log, and it
  // has to be closed.
  expect(await robin.stored()).toMatchObject({
    status: 'Ok',
    virtual_shoulder_tap_time: null,
    _audit_logs: [{ status: 'Welfare Alert', resolved: expect.any(String) }],
  });
});

test('staff set a curfew and start a self-isolation; no switch closes an alert', async ({ portal, site }) => {
  const robin = await admit(site, 'Isolde', { status: 'Curfew Off', curfew_configuration: 0 });
  const page = await portal(staff, `/residents/edit/${robin.id}`);
  const [isolation, curfew] = ['Self-isolation', 'Curfew monitoring'].map(name => page.getByRole('switch', { name }));
  await isolation!.check();
  // Switching on the isolation switches on the curfew too, although it was off when the form
  // opened.
  await expect(curfew!).toBeChecked();
  await press(page, 'Update');
  await message(page, 'Isolation end is required');
  await page.getByRole('switch', { name: 'Regular welfare question' }).uncheck();
  // A date in the next year lies ahead whenever the test runs. The day comes first, so this is the
  // tenth of January.
  await page.getByLabel('Isolation end').fill(`10-01-${thisYear + 1}`);
  await press(page, 'Update');
  await expect(page).toHaveURL(/property\/\d+\/residents$/);
  // The status was "Curfew Off". With monitoring on again that no longer holds, and the save
  // empties it.
  expect(await robin.stored()).toMatchObject({
    status: null,
    curfew_configuration: 1,
    self_isolating: 1,
    self_isolation_end: `10-01-${thisYear + 1}`,
    cyclical_welfare_notifications_disabled: 1,
  });

  await openRow(page, 'Isolde');
  await expect(page.getByRole('switch', { name: 'Self-isolation' })).toBeChecked();
  await page.getByRole('switch', { name: 'Curfew monitoring' }).uncheck();
  // Lets the server answer first, then raises the alert, and only then hands the page the older
  // answer. What the page receives thus knows nothing of the call. The row must show the alert all
  // the same, and switching off the curfew must not have overwritten it.
  const callForHelp = async (route: Route) => {
    const response = await route.fetch();
    await robin.callForHelp();
    await route.fulfill({ response });
  };
  await page.route(`**${residents}/${robin.id}*`, callForHelp, { times: 1 }); // While the form is being saved.
  await press(page, 'Update');
  await expect(rowOf(page, 'Isolde')).toContainText(/Welfare Alert\s*asked for help\s*Curfew Off/);
  expect(await robin.stored()).toMatchObject({ status: 'Welfare Alert', curfew_configuration: 0, self_isolating: 1 });
});

test('whoever moves to another property comes under its rules, and under those for their age', async ({ portal, site }) => {
  const robin = await admit(site, 'Mover', { status: 'Curfew Off', curfew_configuration: 0, location_tracking: 1, dob: '05-03-2005' });
  // The new house has a curfew and tracks location, but lets residents choose, with opting in as
  // its rule. For the adult mover this ends in opt_out 1, and for the minor further down in 0.
  const rules = { curfew_start: '22:00', curfew_end: '06:00', location_tracking: 1, allow_optout: 1, opt_out_in: 'opt-in' };
  const house = await newHouse(site);
  const stored = () => house.ask('GET', api('student', robin.id));
  const page = await portal(corporate, `/residents/edit/${robin.id}`);
  await page.getByLabel('Property').selectOption(house.name);
  await message(page, `${house.name} asks no regular welfare question.`);
  await house.ask('PUT', api('property', house.id), rules); // The page knows the property without them.
  await robin.change({ location_tracking: 0 }); // As when it is switched off for all of the former house.
  await press(page, 'Update');
  await message(page, 'Curfew applied for this property');
  await press(page, 'Yes');
  await openRow(page, 'Mover');
  expect(await stored()).toMatchObject({ curfew_configuration: 1, location_tracking: 1, opt_out: 1, status: null });

  await page.getByLabel('Date of birth').fill('');
  await page.keyboard.press('Tab'); // The calendar lies over the button.
  await press(page, 'Update');
  await message(page, 'Date of birth is required');
  // Makes the resident fifteen or sixteen, depending on the day of the run: in 2030 the year of
  // birth would be 2014. The optional tracking then no longer counts as opted out.
  await page.getByLabel('Date of birth').fill(`05-03-${thisYear - 16}`);
  await page.keyboard.press('Tab');
  await press(page, 'Update');
  // The field disappears when the form closes after saving. Reading the record before that could
  // still find the old values.
  await expect(page.getByLabel('Date of birth')).toHaveCount(0);
  expect(await stored()).toMatchObject({ curfew_configuration: 1, opt_out: 0 });
});

test('a room stays with its house, whoever moves to another one', async ({ portal, site }) => {
  const robin = await admit(site, 'Mover', { room_number: 'C820' });
  const house = await newHouse(site);
  const page = await portal(corporate, `/residents/edit/${robin.id}`);
  const [property, room] = [page.getByLabel('Property'), page.getByLabel('Room')];
  // Keeps the value of the chosen option, so the former house can be picked again without knowing
  // its name.
  const former = await property.inputValue();
  await property.selectOption(house.name);
  await expect(room).toHaveValue('');
  await property.selectOption(former); // It was picked by mistake.
  await expect(room).toHaveValue('C820');
  // Typed while the former house is still selected. A room that was merely loaded is emptied by
  // the move, but one that somebody typed goes along: C820 stays behind and B12 is stored with the
  // new house.
  await room.fill('B12');
  await page.keyboard.press('Tab');
  await property.selectOption(house.name);
  await press(page, 'Update');
  await openRow(page, 'Mover');
  expect(await house.ask('GET', api('student', robin.id))).toMatchObject({ property_id: house.id, room_number: 'B12' });
});

/**
 * The flag still says isolating while the end lies in the past year. The two disagree on purpose,
 * and the form has to go by the date.
 */
const ended = { self_isolating: 1, self_isolation_start: `01-01-${thisYear - 1}`, self_isolation_end: `08-01-${thisYear - 1}` };

test('an isolation that has ended reads as off, and goes with the next save', async ({ portal, site }) => {
  const robin = await admit(site, 'Recovered', ended);
  const page = await portal(staff, `/residents/edit/${robin.id}`);
  await expect(page.getByRole('switch', { name: 'Self-isolation' })).not.toBeChecked();
  await press(page, 'Update');
  await message(page, 'has been saved');
  // Nothing was touched in the form, yet saving clears the flag and both dates together.
  expect(await robin.stored()).toMatchObject({ status: 'Late', self_isolating: 0, self_isolation_start: null, self_isolation_end: null });
});

test('a new or prolonged isolation holds, also where a colleague has switched off the last one meanwhile', async ({ portal, site }) => {
  const robin = await admit(site, 'Relapsed', ended);
  const page = await portal(staff, robin.list);
  await openRow(page, 'Relapsed');
  // The form was loaded with the flag at 1, while the record now holds 0. Comparing with the
  // loaded values would find no difference after the switch is turned on, send nothing and leave
  // the 0 in place. The flag and the curfew therefore have to be sent regardless.
  await robin.change({ self_isolating: 0, curfew_configuration: 0 });
  await page.getByRole('switch', { name: 'Self-isolation' }).check();
  await page.getByLabel('Isolation end').fill(`10-01-${thisYear + 1}`);
  await press(page, 'Update');
  await message(page, 'has been saved');
  expect(await robin.stored()).toMatchObject({ self_isolating: 1, curfew_configuration: 1 });

  await openRow(page, 'Relapsed');
  // The same for a prolonged isolation: just the end date is changed in the form, but the flag,
  // the start and the curfew have been cleared meanwhile. All of them have to be restored, or the
  // new end would belong to no isolation.
  await robin.change({ self_isolating: 0, self_isolation_start: null, self_isolation_end: null, curfew_configuration: 0 });
  await page.getByLabel('Isolation end').fill(`20-01-${thisYear + 1}`);
  await press(page, 'Update');
  // Polls the record, because the message of the first save could still be on the page and would
  // prove nothing about this one.
  await expect.poll(robin.stored).toMatchObject({
    self_isolating: 1,
    self_isolation_start: expect.any(String),
    self_isolation_end: `20-01-${thisYear + 1}`,
    curfew_configuration: 1,
  });
});

test("a lost connection keeps what was typed, and a colleague's changes outlast the save", async ({ portal, site }) => {
  const robin = await admit(site, 'Twohands', { status: 'Ok' });
  const page = await portal(staff, robin.list);
  await openRow(page, 'Twohands');
  // The tags in the first name have to come out as plain text in the list. The empty last name
  // causes a refusal first, which must not lose the other value.
  await fill(page, { 'First name': '<b>Rob</b>', 'Last name': '' });
  await press(page, 'Update');
  await message(page, 'Lastname is required');
  await fill(page, { 'Last name': 'Twohands' });

  await page.context().setOffline(true);
  await press(page, 'Update');
  await message(page, 'The server could not be reached');
  // The row keeps the stored name while the save has not gone through.
  await expect(rowOf(page, 'Twohands')).toContainText('Robin');

  // A colleague changes status, room, phone and the active flag while the typed name waits in the
  // form. The save that follows must carry the name without putting the old values of those fields
  // back.
  await robin.change({ status: 'Late', room_number: 'Z9', _member_id: { id: (await robin.stored()).member_id, active: 0, phone: '0400' } });
  await page.context().setOffline(false);
  await press(page, 'Update');
  await expect(rowOf(page, 'Twohands')).toContainText(/<b>Rob<\/b>.*Z9.*Late/s);
  expect((await robin.stored())._member_id).toMatchObject({ firstname: '<b>Rob</b>', active: 0, phone: '0400' });
});

test('a removed resident moves in again once the account at another address is cleared; not that of a parent unnamed, nor that of a colleague', async ({
  portal,
  site,
}) => {
  const robin = await admit(site, 'Returner', { password: seedPassword, confirm_password: seedPassword });
  const { email } = await newAccount(site);
  const colleague = await newAccount(site);
  // Makes the second account one of a team member, which is what later forbids clearing it.
  await colleague.admin('POST', '/admin/corvanta/corvantateammember/api', { member_id: colleague.member, portfolio_id: 1, propertys: [1] });
  const parent = await admit(site, 'Parent', { password: seedPassword, confirm_password: seedPassword });
  const page = await portal(staff, robin.list);
  await openRow(page, 'Returner');
  await press(page, 'Remove');
  await expect(page.getByRole('dialog')).toContainText(
    'Robin Returner, Wattle House will be deleted with their audit log and any paid tickets, but not their login.\nIf they have moved out',
  );
  await press(page, 'Yes');
  await expect(rowOf(page, 'Returner')).toHaveCount(0);

  await press(page, 'Add');
  // The address belongs to another resident. That comes to light only after the form's own checks,
  // so the missing lease and the curfew question have to be dealt with first.
  await fill(page, { 'First name': 'Robin', 'Last name': 'Returner', Email: parent.email, Password: seedPassword, Confirm: seedPassword });
  await press(page, 'Save');
  await message(page, 'Lease end is required');
  await page.getByLabel('Date of birth').fill('05-03-2005');
  await page.getByLabel('Lease start').fill('01-01-2020');
  await page.getByLabel('Lease end').fill(`31-12-${thisYear}`);
  await press(page, 'Save');
  await message(page, 'Curfew applied for this property');
  await press(page, 'Yes');
  await message(page, 'This email address is already in use.');
  await press(page, 'Clear account data');
  // The question names the resident whose account would go, so staff can see that they are about
  // to hit somebody else. "No" leaves that person alone and the form open.
  await message(page, 'Robin Parent, Wattle House will be deleted with their audit log and any paid tickets.');
  await press(page, 'No');
  await fill(page, { Email: colleague.email });
  await press(page, 'Save');
  await press(page, 'Clear account data');
  // For a colleague there is nothing to agree to: the dialog offers "OK", and the account stays.
  await message(page, `${colleague.email} belongs to somebody who works here.`);
  await press(page, 'OK');
  await fill(page, { Email: email });
  await press(page, 'Save');
  await press(page, 'Clear account data');
  // This account has no resident that could be named, so the question warns in general terms.
  // "Yes" clears it.
  await message(page, 'If they live in a house of other staff');
  await press(page, 'Yes');
  await message(page, 'Existing resident data has been cleared');
  await press(page, 'OK');
  // Clearing does not save the new resident. The form is still filled in and has to be sent once
  // more.
  await press(page, 'Save');
  await message(page, 'Robin Returner has been saved.');
  // One match is expected, so the removed Returner must not turn up next to the new one.
  const found = await (await site.as(staff))('GET', `${residents}?general_search=Returner`);
  expect(found).toMatchObject([{ curfew_configuration: 1, location_tracking: 1, status: null }]);
});

test('a sign-in ends the alert that stands by then, but does not pass over a call for help', async ({ portal, site }) => {
  const robin = await admit(site, 'Doorstep');
  const page = await portal(staff, `${robin.list}/sign-in`);
  const question = page.getByRole('dialog');
  const resolved = expect.any(String);
  await openRow(page, 'Doorstep');
  await press(page, 'Confirm details');
  // The status changes after the details were confirmed. The sign-in has to end this breach too,
  // not just what stood when the form opened, which is why both entries in the log have to be
  // closed.
  await robin.change({ status: 'Curfew Breach' });
  await signAndSubmit(page);
  await message(page, 'has been signed in');
  expect(await robin.stored()).toMatchObject({ status: 'Ok', last_checkin: resolved, _audit_logs: [{ resolved }, { resolved }] });

  await openRow(page, 'Doorstep');
  await press(page, 'Confirm details');
  // Comes at the same moment as the breach above, but a call for help is not ended silently: staff
  // are asked first.
  await robin.callForHelp();
  await signAndSubmit(page);
  await expect(question).toContainText('Welfare Alert, since');
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(await robin.stored()).toMatchObject({ status: 'Welfare Alert' });
  // After cancelling, the same form is sent again without a new signature, so the first one has to
  // be kept.
  await press(page, 'Sign in');
  await question.getByRole('button', { name: 'Reset status' }).click();
  await expect.poll(async () => (await robin.stored()).status).toBe('Ok');
});

test('a screen that stands open shows a call for help by itself, and nobody as signed in any more after midnight', async ({
  portal,
  site,
  page,
}) => {
  const robin = await admit(site, 'Overnight', { status: 'Ok', last_checkin: timestampOf() });
  // A second call for help, from somebody whom the search for Overnight hides. With it the total
  // is at least two.
  await admit(site, 'Downstairs', { status: 'Welfare Alert' });
  // The clock has to be replaced before the page loads, so that the timers of the page run on it
  // from the start.
  await page.clock.install();
  await portal(staff, robin.list);
  await search(page, 'Overnight');
  await expect(rowOf(page, 'Overnight')).toContainText('Signed In');
  await robin.change({ status: 'Welfare Alert' });
  // One minute, as the format is minutes and seconds. The list has to ask again within that time,
  // with nobody touching it.
  await page.clock.fastForward('01:00');
  await expect(rowOf(page, 'Overnight')).toContainText('Welfare Alert');
  const calls = page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Welfare Alert' });
  // Accepts two or more and no exact number, since other residents of the property may have an
  // alert as well.
  await expect(calls).toHaveText(/Welfare Alert\s*([2-9]|\d\d)/); // Also whom the search hides.
  await calls.click();
  // With the filter on, the button tells how many of the calls the search lets through: one here,
  // out of the same total.
  await expect(calls).toHaveText(/1 of ([2-9]|\d\d)/);
  // A full day passes midnight at whatever hour the test runs, and yesterday's sign-in no longer
  // counts.
  await page.clock.fastForward('24:00:00');
  await expect(rowOf(page, 'Overnight')).toContainText('Sign In');
});

test("a resident's page that stands open shows their call for help by itself, or that it can not", async ({ portal, site, page }) => {
  const robin = await admit(site, 'Nightshift', { status: 'Ok' });
  await page.clock.install();
  await portal(staff, `/residents/edit/${robin.id}`);
  const title = page.locator('.page-title');
  await expect(title).toContainText('Ok');
  await robin.change({ status: 'Welfare Alert' });
  await page.clock.fastForward('01:00');
  await expect(title).toContainText('Welfare Alert');

  await page.route(`**${residents}/*`, route => route.abort());
  // A first failure stays quiet and a second one is reported. The check opens each round, so in
  // the second round it shows that one failure has raised no message.
  for (const _ of ['a moment', 'a lasting fault']) {
    await expect(page.getByText('could not be refreshed')).toBeHidden();
    // The wait has to be in place before the clock moves, or the failed request could slip by
    // unseen.
    await Promise.all([page.waitForEvent('requestfailed'), page.clock.fastForward('01:00')]);
  }
  await expect(page.getByText('The resident could not be refreshed.')).toBeVisible();
});

test('whoever is removed is no longer counted among the calls for help', async ({ portal, site }) => {
  // In a house of its own the number of calls is known, so exactly one can be expected here and no
  // number at all after the removal.
  const house = await newHouse(site);
  await house.admit({ status: 'Welfare Alert' });
  const page = await portal(corporate, `/residents/corporate/property/${house.id}`);
  const calls = page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Welfare Alert' });
  await expect(calls).toHaveText(/Welfare Alert\s*1/);
  await rows(page).getByRole('button', { name: 'More' }).click();
  await press(page, 'Remove');
  await press(page, 'Yes');
  await expect(calls).toHaveText(/Welfare Alert\s*$/);
});

test('the list does not wait for the forms: one that fails says so, and one that comes late takes the focus', async ({ portal, page }) => {
  // The forms come as a script of their own, with a changing part in its name. Blocking it leaves
  // the list itself working.
  const script = /assets\/forms-.*\.js/;
  await page.route(script, route => route.abort());
  await portal(staff, '/residents');
  const open = () => rows(page).first().getByRole('button', { name: 'More' }).click();
  await open();
  await message(page, 'This part could not be loaded.');

  await page.unroute(script);
  page.on('load', open); // Chromium up to 150 remembers that a script did not arrive. There the page is loaded anew.
  await press(page, 'Try again');
  await expect(page.getByRole('button', { name: 'Update' })).toBeVisible();
  // Without this, the reload below would open the first resident as well.
  page.off('load', open);

  // The promise resolves with the route itself, which holds the script back until continue() is
  // called. The tab can be changed and "Add" pressed in the meantime.
  const held = new Promise<Route>(hold => void page.route(script, hold));
  await page.reload();
  await page.getByRole('tab', { name: 'Registration' }).click();
  await press(page, 'Add');
  await (await held).continue();
  // The form arrives long after "Add" was pressed, and its first field still has to take the
  // focus.
  await expect(page.locator('.add-form input').first()).toBeFocused();
});

test('a guardian is added, changed and removed; staff read whose guardian it is, and "No" keeps what was typed', async ({
  portal,
  site,
}) => {
  const robin = await admit(site, 'Warded');
  const page = await portal(staff, '/residents');
  await page.getByRole('tab', { name: 'Guardians' }).click();
  await press(page, 'Add');
  await fill(page, { 'Guardian Name': 'Gwen Keeper' });
  await press(page, 'Save');
  // Written small on purpose: the search has to find "Keeper" regardless of case.
  await search(page, 'keeper');
  await rowOf(page, 'Keeper').getByText('Gwen').click();
  await expect(page.getByText('An administrator has to choose whose guardian this is.')).toBeVisible();
  await fill(page, { 'Guardian Email': 'gwen@example.net' });
  await press(page, 'Remove');
  // Refusing the removal must leave the form as it was. The address typed before it is then saved
  // by the update, and the rows are found by it further down.
  await press(page, 'No');
  await press(page, 'Update');
  const ask = await site.as(staff);
  const [gwen] = await ask('GET', '/feature/corvanta/corvantaguardian/api?CorvantaGuardian_guardian_name=Gwen Keeper');
  // Staff cannot choose the ward in the form, so the link is made through the record of the
  // resident.
  await robin.change({ guardians: [gwen.id] });
  await page.getByRole('tab', { name: 'Residents' }).click();
  await openRow(page, 'Warded');
  await expect(page.getByRole('link', { name: 'gwen@example.net' })).toBeVisible();
  await page.getByRole('tab', { name: 'Guardians' }).click();
  await search(page, 'keeper');
  await rowOf(page, 'Keeper').getByText('gwen@example.net').click();
  await expect(page.getByText('Guardian of Robin Warded')).toBeVisible();
  await press(page, 'Remove');
  await expect(page.getByRole('dialog')).toContainText('is no longer the guardian of Robin Warded, Wattle House.');
  await press(page, 'No');
  await rowOf(page, 'Keeper').getByText('gwen@example.net').click();
  await ask('DELETE', api('guardian', gwen.id)); // A colleague was faster.
  await press(page, 'Remove');
  await press(page, 'Yes');
  // The guardian is already gone when "Yes" is pressed. The row has to disappear as after an
  // ordinary removal.
  await expect(rowOf(page, 'Keeper')).toHaveCount(0);
});

test('an import with errors is mended, and whoever was imported finds their way in', async ({ portal, site }) => {
  const { list } = await admit(site, 'Importer');
  const line = (name: string, born: string) => `${name},Bulk,${name}.bulk@example.org,${born},01-01-${thisYear},31-12-${thisYear}`;
  const start = ['First name,Last name,Email,Date of birth,Lease start,Lease end', line('ana', '01-02-2004')];
  const page = await portal(staff, `${list}/import`);
  await press(page, 'Import Student(s)');
  await message(page, 'Please choose a file');
  await page.locator('input[type=file]').setInputFiles(csv(...start, line('ben', '<i>soon</i>')));
  await expect(page.getByText('Import into Wattle House')).toBeVisible(); // The letters cannot be taken back.
  await press(page, 'Import Student(s)');
  const report = page.getByRole('region', { name: 'Import report' });
  // A faulty line does not hold up the others: Ana is imported, Ben is reported, and his value is
  // shown with its tags as text.
  await expect(report).toContainText(/1 resident was imported.*Line 3.*"<i>soon<\/i>" is not a date/s);
  // The mended file holds both lines again. Ana is recognised and counted as there already, so
  // importing a whole file twice creates no second resident.
  await page.locator('input[type=file]').setInputFiles(csv(...start, line('ben', '02-02-2004')));
  await press(page, 'Import Student(s)');
  await message(page, '1 resident was imported. 1 was there already.');
  await expect(report).toBeHidden();
  await page.getByRole('tab', { name: 'Registration' }).click();
  await search(page, 'Bulk');
  // Both are inactive as long as they have not confirmed their registration.
  await expect(rows(page)).toHaveText([/Inactive/, /Inactive/]);

  const [invitation] = await site.outbox({ to: 'ben.bulk@example.org' });
  // Takes the first link in the message, up to the next white space, and opens it as somebody who
  // is not signed in.
  await portal(null, /http\S+/.exec(invitation!.body)![0]);
  await press(page, 'Confirm registration');
  await page.locator('input[name=password]').fill(seedPassword);
  await page.locator('input[name=confirm_password]').fill(seedPassword);
  await page.keyboard.press('Enter');
  await message(page, /password has been reset/i);
  await site.request('POST', '/feature/core/core/login/local', { email: 'ben.bulk@example.org', password: seedPassword, accepted_eula: 1 });
});

test('an administrator imports the residents of any property, and exports the ticked ones', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_student');
  await press(page, 'Import Student(s)');
  await page
    .locator('input[type=file]')
    .setInputFiles(
      csv(
        'First name,Last name,Email,Date of birth,Lease start,Lease end,Property',
        `Aaa,Aardvark,aardvark@example.org,01-02-2004,01-01-${thisYear},31-12-${thisYear},Banksia Court`,
      ),
    );
  await press(page, 'Import Student(s)');
  await message(page, '1 resident was imported.');
  await page
    .getByRole('row', { name: /Aardvark/ })
    .getByRole('checkbox')
    .check();
  await press(page, 'Export Student(s)');
  // Not awaited here, because the download starts with "Yes". Waiting for it first would never
  // end.
  const download = page.waitForEvent('download');
  await press(page, 'Yes');
  const lines = (await readFile(await (await download).path(), 'utf8')).trim().split('\r\n');
  // The header is cut off and a single line has to remain, so residents who were not ticked are
  // left out. The two commas in a row enclose a column that is empty for her.
  expect(lines.slice(1)).toEqual([expect.stringContaining('Aaa,Aardvark,aardvark@example.org,,Banksia Court')]);
});
