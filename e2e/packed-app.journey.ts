/*
 * Browser journeys for the app when it is loaded from a shell's origin while its server has
 * another address. The shell hands out the settings and records which paths were asked of it. The
 * long journey is one chain: log in online, check in, stop the server, check in again from what
 * the device holds, then restart the server and sync. Its steps share `page` and `site`, both
 * reassigned on the way, so each stage depends on the one before.
 */
import type { Page } from '@playwright/test';
import { filesHold } from './device';
import { fillInCheckIn, newRoomChange } from './documents';
import { button, open, publishEvent } from './events';
import { expect, phone, press, Site, test } from './fixtures';
import { logIn } from './login';
import { mainTab } from './neighbours';
import { makePage } from './pages';
import { startShell } from './shell';

test.use(phone);

async function checkIn(page: Page, room: string) {
  await fillInCheckIn(page, room);
  await press(page, 'Finish');
  await expect(page.getByText(room)).toBeVisible();
}

test('the packed app works from an origin of its own, starts without its server, and catches up with it', async ({ context }) => {
  const shell = await startShell();
  // The shell has to run first, because its origin goes into the list that the server is started
  // with.
  let site = await Site.start({ APP_ORIGINS: `capacitor://localhost, ${shell.origin}` });
  let page = await context.newPage();
  // A new page in the same context keeps what the browser has stored for the origin, so this
  // restarts the app without losing its data.
  async function startAgain(route = '') {
    await page.close();
    page = await context.newPage();
    await page.goto(`${shell.origin}/#${route}`);
  }

  try {
    const event = await publishEvent(site, { ticket_count: 5 });
    const { route, submitted } = await newRoomChange(site);
    const leaflet = await makePage(site, { HtmlTile: { html: '<img src="/site/img/plan.png" alt="Plan"><a href="/app/">Further</a>' } });
    const documents = `examples_room_change_documents_tile/${route}`;

    Object.assign(shell.settings, { serverUrl: site.address });
    await page.goto(`${shell.origin}/#corvanta_login_tile`);
    await logIn(page, 'resident@example.com');
    await expect(page.getByRole('heading', { name: /^Good \w+, Mia$/ })).toBeVisible();
    await mainTab(page, 'Events').click();
    const card = await open(page, event.name);
    await button(card, 'Get Tickets').click();
    await expect(page.getByRole('link', { name: 'View waiver form' })).toHaveAttribute('href', `${site.address}/appwaiver`);
    await press(page, 'Agree To Waiver');
    await press(page, 'Close');
    await expect(button(card, 'Going')).toBeVisible();

    await page.goto(`${shell.origin}/#core_app_page_tile/${leaflet}`);
    await expect(page.getByAltText('Plan')).toHaveAttribute('src', `${site.address}/site/img/plan.png`);
    // The wait for the new page is set up together with the click, so that a page which opens
    // quickly is not missed.
    const [outside] = await Promise.all([context.waitForEvent('page'), page.getByRole('link', { name: 'Further' }).click()]);
    await outside.waitForURL(`${site.address}/app/**`, { waitUntil: 'commit' });
    await outside.close();
    // The rules must be on the device before the server stops, since they are read without it
    // further down.
    await expect.poll(() => filesHold(page, 'Quiet hours'), { timeout: 60_000 }).toBe(true);
    expect(shell.asked.filter(path => path.includes('examples'))).toEqual([]);

    // No screen of the product's app starts a document.
    Object.assign(shell.settings, { optionalFeatures: ['Examples'] });
    await startAgain(documents);
    await checkIn(page, 'A101');
    // The first check-in has to reach the server before it stops, or both would be waiting at the
    // sync.
    await expect.poll(submitted).toHaveLength(1);
    expect(shell.asked).toContainEqual(expect.stringContaining('examples'));

    await site.stop({ keepsData: true });
    await startAgain();
    await expect(page.getByText('The server could not be reached')).toBeVisible(); // The home screen is not kept on the device.
    await press(page, 'Menu');
    await page.getByRole('link', { name: 'House rules' }).click();
    await expect(page.getByRole('heading', { name: 'Quiet hours' })).toBeVisible();
    await startAgain(documents);
    await checkIn(page, 'B202');
    await expect(page.getByText('saved locally')).toBeVisible();

    // The app still has the first address in its settings, so the new server takes over the same
    // port, and the same folder to keep room A101.
    site = await Site.start({ APP_ORIGINS: shell.origin, DATA: site.folder, PORT: new URL(site.address).port });
    await page.getByRole('button', { name: /^Sync/ }).click();
    // The list must match in length too, so a check-in sent twice would fail here.
    await expect.poll(submitted).toMatchObject([{ 'Room number': { text: 'A101' } }, { 'Room number': { text: 'B202' } }]);
    await expect(page.getByRole('button', { name: 'Sync', exact: true })).toBeVisible();
    await startAgain(documents);
    await page.getByRole('link', { name: 'Room check-in' }).click();
    await expect(page.getByText(/A101|B202/)).toHaveCount(2);
    expect(shell.missing).toEqual([]);
  } finally {
    await page.close();
    shell.stop();
    await site.stop();
  }
});

test('a packed app whose settings name no server, or a number for emergencies that it would not call, says so', async ({
  page,
  pageErrors,
}) => {
  const shell = await startShell();
  for (const wrong of [{ serverUrl: 'portal.example.org' }, { serverUrl: 'https://example.org', emergencyNumber: 0 }]) {
    Object.assign(shell.settings, wrong);
    await page.goto(shell.origin);
    await expect(page.getByRole('dialog')).toContainText('settings.js');
    // Emptying the list lets the second round count its own error alone; otherwise it would find
    // two.
    expect(pageErrors.splice(0)).toHaveLength(1);
  }
  shell.stop();
});
