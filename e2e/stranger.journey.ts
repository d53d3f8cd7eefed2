import { readFile } from 'node:fs/promises';
import type { Page, Request } from '@playwright/test';
import { expect, phone, seedPassword, test as base } from './fixtures';
import { admit, press, residents, rowOf, rows, search, staff } from './residents';
import { signAndSubmit } from './documents';
import { meetStranger, strangeValues } from './stranger';

const test = base.extend<{ sent: Request[] }>({
  sent: [
    async ({ context, site }, use) => {
      await use(await meetStranger(context, site));
      await context.unrouteAll({ behavior: 'ignoreErrors' });
    },
    { auto: true },
  ],
});

const savesOf = (sent: Request[], root: string) =>
  sent.filter(request => request.method() === 'PUT' && request.url().includes(root)).map(request => request.postDataJSON());

/** Whole, with its member, and with the stranger's values as they came. */
function expectWholeResidents(sent: Request[], count: number) {
  const { enrolment_type, schedule_activate } = strangeValues;
  const whole = { enrolment_type, schedule_activate, _member_id: { firstname: 'Robin' } };
  expect(savesOf(sent, residents)).toMatchObject(Array.from({ length: count }, () => whole));
}

async function openRow(page: Page, lastname: string) {
  await search(page, lastname);
  await expect(rows(page)).toHaveCount(1);
  await rowOf(page, lastname).getByText('Robin').click();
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
    await site.request('POST', '/feature/core/core/login/local', { email: robin.email, password: seedPassword, accepted_eula: 1 });
    await app(robin.email);
    const tap = () => page.request.post('/outbox/welfare', { data: { to: robin.email, trigger: 'shoulderTap' } });
    await expect.poll(async () => (await tap()).ok(), 'the phone can be reached').toBe(true);
    await press(page, 'I need help');
    await expect(page.getByText('The team at your property has been alerted.')).toBeVisible();
    expect(await robin.stored()).toMatchObject({ status: 'Welfare Alert' });
    expectWholeResidents(sent, 2);
  });
});

test('staff see their own residents, close an alert, sign a minor in and write a note', async ({ portal, site, sent }) => {
  const robin = await admit(site, 'Outlander', { status: 'Welfare Alert' });
  const page = await portal(staff, '/residents');
  await openRow(page, 'Outlander');
  await expect(page.getByText(/Curfew at Wattle House: 10:00.*6:30/)).toBeVisible();
  await press(page, 'Close welfare alert');
  await page.getByRole('dialog').getByRole('button', { name: 'Reset status' }).click();
  await expect(rowOf(page, 'Outlander')).toContainText('Ok');

  const own = await (await site.as(staff))('GET', '/feature/corvanta/corvantaproperty/api');
  const lists = sent.map(request => new URL(request.url())).filter(({ pathname }) => pathname === residents);
  const named = new Set(lists.map(({ searchParams }) => searchParams.get('CorvantaStudent_property_id')));
  expect([...named]).toEqual([own.map(({ id }: { id: number }) => id).join('|')]);

  await page.getByRole('tab', { name: 'Sign In' }).click();
  await openRow(page, 'Outlander');
  await press(page, 'Confirm details');
  await signAndSubmit(page);
  await expect(page.getByText('Robin Outlander has been signed in.')).toBeVisible();
  expectWholeResidents(sent, 2);

  await page.goto(`/residents/auditlog/${robin.id}`);
  await press(page, 'More');
  await page.getByLabel('Notes').fill('Found well.');
  await press(page, 'Save Note');
  await expect(rows(page)).toContainText('Found well.');
});

test('a corporate manager exports one property of many, and changes their account', async ({ portal, sent }) => {
  const page = await portal('corporate@example.com', '/residents');
  await press(page, 'Export CSV');
  await page.getByRole('dialog').getByLabel('Property').selectOption('Wattle House');
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('dialog').getByRole('button', { name: 'Export' }).click(),
  ]);
  expect(await readFile(await file.path(), 'utf8')).toContain('resident@example.com');
  expect(sent.map(request => request.url())).toContainEqual(expect.stringMatching(/export_students\/\d+$/));

  const account = page.getByRole('button', { name: 'Tom Walker' });
  await expect(account.locator('img')).toBeVisible();
  await account.click();
  await press(page, 'My account');
  await expect(page.getByLabel('First name')).toHaveValue('Tom');
  await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(account.locator('img')).toBeVisible();
});

test('an administrator changes a property, and a tile in an editor that is not ours', async ({ portal, site, sent }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_property#edit/1');
  await page.getByLabel('Postcode').fill('2007');
  await press(page, 'Save Property');
  await expect(page.getByText('The property has been saved.')).toBeVisible();
  const { colour, cyclical_welfare_check_day, curfew_start } = strangeValues;
  expect(savesOf(sent, 'corvantaproperty')).toMatchObject([{ postcode: '2007', colour, cyclical_welfare_check_day, curfew_start }]);

  const [tile] = await (await site.as('admin@example.com'))('GET', '/admin/core/corehtmltile/api');
  await page.evaluate(async id => {
    const { lightbox, Core } = window.VESKA as any; // A feature stands there under its name.
    const frame = document.createElement('div');
    Object.assign(frame.dataset, { tileType: Core.tileTypes.core_html_tile_admin.slug, pageTileId: 'editor' });
    lightbox.show(frame);
    await Core.startTileApp(document.querySelector('dialog [data-tile-type]'), { action: 'edit', id });
  }, tile.id);
  await page.getByRole('dialog').getByRole('button', { name: /^Save/ }).click();
  await expect(page.getByText('The html tile has been saved.')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
