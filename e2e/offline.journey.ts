/*
 * Runs the app as a phone with a poor network or a full disk, and checks what is kept on the
 * device, what is sent later and what a logout wipes. The app syncs first, so that the stored copy
 * is there before the network is cut. What reached the server is read through a separate office
 * session, and what is on disk through filesHold, so these checks do not rely on what the app
 * shows. The disk is polled, since it may lag behind the screen.
 */
import type { Page } from '@playwright/test';
import { filesHold, synced } from './device';
import { expect, phone, test } from './fixtures';
import { makePage } from './pages';

test.use(phone);

const submissions = '/feature/core/coresubmission/api';

/** The forms come with the documents; until then a submission is saved as they will save it. */
const answer = (page: Page, filename: string, more = {}) =>
  page.evaluate(
    `new VESKA.Core.Model.Submission(${JSON.stringify({ filename, _submission_datas: [{ data: 'Well' }], ...more })}).save().then(() => {})`,
  );

async function choose(page: Page, entry: string) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText(entry, { exact: true }).click();
}

test('a resident in a lift reads a page and answers; the app is closed, and the answer arrives once', async ({
  app,
  page,
  context,
  site,
}) => {
  const office = await site.as('admin@example.com');
  const arrived = () => office('GET', `${submissions}?filename=lift&expand=submission_datas`);
  await synced(page, () => app('resident@example.com', 'core_app_page_tile/home'));

  await context.setOffline(true);
  await choose(page, 'House rules');
  await expect(page.getByRole('heading', { name: 'Quiet hours' })).toBeVisible();
  await answer(page, 'lift');
  await expect(page.getByRole('button', { name: 'Sync (offline, changes not sent)' })).toBeVisible();
  await choose(page, 'Support');
  await expect(page.getByText('Not sent yet: 1 submission')).toBeVisible();
  // With the page closed before the network returns, the answer can only be sent from what the
  // device has kept.
  await page.close();
  expect(await arrived()).toEqual([]);

  // The server takes the first try, but its answer never comes.
  await context.setOffline(false);
  const again = await context.newPage();
  // The fetch lets the submission reach the server and the abort hides the result, for one
  // request. The next try goes through, and the list must still have one entry, not two.
  await again.route(`**${submissions}?*`, route => route.fetch().then(() => route.abort()), { times: 1 });
  await synced(again, () => again.goto('/app/#core_app_page_tile/home'));
  expect(await arrived()).toMatchObject([{ _submission_datas: [{ data: 'Well' }] }]);
  await expect(again.getByRole('button', { name: 'Sync', exact: true })).toBeVisible();

  const second = await context.newPage();
  await second.goto('/app/#core_app_page_tile/contact');
  await expect(second.getByRole('heading', { name: 'After hours' })).toBeVisible();
  await expect(second.getByText('The app is open in another tab')).toBeVisible();
  // The first tab is still open, yet an answer given in this one is sent too: the one from the
  // lift and this one make 2.
  await answer(second, 'lift');
  expect(await arrived()).toHaveLength(2);
});

test('a page that stands open says whom to call by now once the phone is back', async ({ app, page, context, site }) => {
  const office = await site.as('admin@example.com');
  const slug = await makePage(site, { HtmlTile: { html: 'Call 5550 0142' } });
  await synced(page, () => app('resident@example.com', `core_app_page_tile/${slug}`));
  await context.setOffline(true);
  // Ordered by id from the highest, the first row is the newest tile, taken to be the one that
  // makePage has just stored.
  const [tile] = await office('GET', '/admin/core/corehtmltile/api?sort=id&direction=DESC');
  await office('PUT', `/admin/core/corehtmltile/api/${tile.id}`, { html: 'Call 5550 0124' });
  await context.setOffline(false);
  await expect(page.getByText('Call 5550 0124')).toBeVisible();
});

test('a logout leaves nothing on a full device either', async ({ app, page, context, site }) => {
  await synced(page, () => app('resident@example.com', 'core_app_page_tile/home'));
  // The text has to be on disk first, or its absence after the logout would prove nothing.
  await expect.poll(() => filesHold(page, 'Quiet hours')).toBe(true);
  const quotaSize = await page.evaluate(async () => (await navigator.storage.estimate()).usage);
  // A quota equal to the present usage leaves no room for further writes, so the logout has to
  // manage without storing more.
  await (await context.newCDPSession(page)).send('Storage.overrideQuotaForOrigin', { origin: site.address, quotaSize });
  await choose(page, 'Logout');
  for (const text of ['Quiet hours', 'resident@example.com']) await expect.poll(() => filesHold(page, text)).toBe(false);
});

test('a refused change can be dropped, and a logout names what is unsent and leaves nothing on the device', async ({
  app,
  page,
  context,
}) => {
  await synced(page, () => app('resident@example.com', 'core_app_page_tile/home'));

  await answer(page, 'In the name of another', { user_id: 1 });
  await expect(page.getByRole('alert')).toContainText('This user is not there. It may have been deleted.');
  await choose(page, 'Support');
  await page.getByRole('button', { name: 'Drop' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Up to date')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();

  await context.setOffline(true);
  await answer(page, 'A private matter');
  await expect.poll(() => filesHold(page, 'A private matter')).toBe(true);
  await choose(page, 'Logout');
  await expect(page.getByText('Your changes to 1 submission have not been sent yet')).toBeVisible();
  // Submissions stay cut off when the network comes back; otherwise the waiting one might be sent
  // before Yes is pressed, and nothing unsent would be left to throw away.
  await context.route(`**${submissions}?*`, route => route.abort());
  await context.setOffline(false); // A browser has to fetch the login screen.
  await page.getByRole('button', { name: 'Yes' }).click();
  for (const text of ['A private matter', 'Quiet hours', 'resident@example.com'])
    await expect.poll(() => filesHold(page, text)).toBe(false);
});
