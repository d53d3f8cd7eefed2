/*
 * Drives the app under /app/ as a resident on a phone: by taps, by the browser's back and reload,
 * and by addresses after the hash. The first journey does the tour and the login by hand; the
 * others get a page from the `app` fixture, which takes an email and, where wanted, a route. Pages
 * with special tiles come from makePage, and their slug is the part of the route behind
 * core_app_page_tile. Content is looked for in main and the title in the banner, so a menu link of
 * the same name cannot satisfy a check.
 */
import type { Page } from '@playwright/test';
import { expect, phone, plainApp, seedPassword, test } from './fixtures';
import { makePage, offerApp } from './pages';

// Playwright refuses tap() in a context without touch, so the options set here for all journeys
// have to switch it on.
test.use({ ...phone, ...plainApp });

const resident = 'resident@example.com';
/**
 * A name given as a string also matches as part of a longer heading, whatever its case.
 */
const heading = (page: Page, name: string) => page.getByRole('main').getByRole('heading', { name });
const backButton = (page: Page) => page.getByRole('banner').getByRole('button', { name: 'Back' });

/**
 * Opens the menu before each choice, and looks for the link only inside it, because a page may
 * hold a link of the same name.
 */
async function choose(page: Page, name: string) {
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.getByRole('navigation', { name: 'Menu' }).getByRole('link', { name }).tap();
}

test('from the first start through the tour and the login to a page, and out again', async ({ page }) => {
  await page.goto('/app/');
  await page.getByRole('button', { name: 'Slide 3' }).tap();
  await page.getByRole('button', { name: "Let's Get Started" }).tap();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByLabel('Email').fill(resident);
  await page.getByLabel(/^Password/).fill(seedPassword);
  await page.getByLabel(/^Password/).press('Enter');
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await expect(backButton(page)).toBeHidden();

  // A reload wipes what the app holds in memory, so the login and the finished tour must have been
  // stored to survive it.
  await page.reload();
  await expect(heading(page, 'Welcome home')).toBeVisible();
  // An absence passes at once on an empty screen. It means something only because the heading was
  // awaited first.
  await expect(page.getByText('skip tour')).toHaveCount(0);

  await choose(page, 'Logout');
  await expect(page.getByLabel('Email')).toBeVisible();
  await expect(heading(page, 'Welcome home')).toHaveCount(0);
});

test('the menu leads to pages; the title bar and the browser both lead back', async ({ app }) => {
  const page = await app(resident);
  await choose(page, 'House rules');
  await expect(heading(page, 'Quiet hours')).toBeVisible();
  await expect(page.getByRole('banner')).toHaveText('House rules');
  await choose(page, 'Contact');
  await expect(heading(page, 'After hours')).toBeVisible();
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();

  // The history is now home, House rules, Contact: the browser's step back leads to House rules,
  // and the button in the title bar takes the second one, to home.
  await page.goBack();
  await expect(heading(page, 'Quiet hours')).toBeVisible();
  await backButton(page).tap();
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await expect(page).toHaveURL(/#core_app_page_tile$/);
  await expect(backButton(page)).toBeHidden();

  await choose(page, 'Contact');
  await expect(heading(page, 'After hours')).toBeVisible();
  // The app starts anew on Contact while the browser keeps its history, so the step back reaches
  // home in an app that has not seen the way there.
  await page.reload();
  await page.goBack();
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await expect(backButton(page)).toBeHidden(); // It would lead forward again.
});

test('the menu leads to a page whatever its address is', async ({ app, site }) => {
  const request = await site.as('admin@example.com');
  // The slash in the slug is also what parts a route, as in core_app_page_tile/2027/parking.
  // Unlike makePage, this leaves out `show: 0`, since the menu has to offer the page.
  const { id } = await request('POST', '/admin/core/corepage/api', { name: 'Parking', slug: '2027/parking' });
  const page = await app(resident);
  await choose(page, 'Parking');
  await expect(page.getByRole('banner')).toHaveText('Parking');
  await request('DELETE', `/admin/core/corepage/api/${id}`);
});

test('the bars that a tile shows go with its page, and come back with it', async ({ app, site }) => {
  const tiles = { HtmlTile: { html: '<a href="/contact">Write to us</a>' }, 'Corvanta.HomeTile': {} };
  const page = await app(resident, `core_app_page_tile/${await makePage(site, tiles)}`);
  // The inner text leaves out what is not displayed, so a bar that is merely hidden does not count
  // as part of the title.
  const bar = (title: string) => expect(page.getByRole('banner')).toHaveText(title, { useInnerText: true });
  await bar('Home');
  await page.getByRole('link', { name: 'Write to us' }).tap();
  await bar('Contact');
  await backButton(page).tap();
  await bar('Home');
});

test('a page opens by its address, with its tiles running', async ({ app, site }) => {
  const name = await offerApp(site);
  // The 5 is a further part of the route; it must not keep the page from being found by its slug.
  const page = await app(resident, `core_app_page_tile/${await makePage(site, { AppSelectorTile: {} })}/5`);
  await expect(page.getByRole('main').getByRole('link', { name })).toBeVisible();
  await choose(page, 'Dashboard');
  await expect(heading(page, 'Welcome home')).toBeVisible();
  // The names are joined to one string, so a key that merely contains app_selector fails, too.
  // This looks once, without retrying, and therefore comes after the wait for the next page.
  expect(await page.evaluate(() => Object.keys(window.VESKA.tileApplications).join())).not.toContain('app_selector');
});

test('a link to a part of a page leads there, and one to a part of another page opens that page', async ({ app, site }) => {
  // Three meanings of a hash: an id on this page, a route of the app, and a part of another page.
  // The tall paragraph keeps the heading out of view until something scrolls to it.
  const links = '<a href="#late">Late</a> <a href="#core_app_page_tile">Home</a> <a href="/house-rules#guests">Guests</a>';
  const html = `${links} <p style="height: 2000px"></p> <h2 id="late">Coming home late</h2>`;
  const slug = await makePage(site, { HtmlTile: { html } });
  const page = await app(resident, `core_app_page_tile/${slug}`);
  await page.getByRole('link', { name: 'Late' }).tap();
  await expect(heading(page, 'Coming home late')).toBeInViewport();
  // The hash holds the route, so a jump to #late must not replace it; otherwise the address would
  // no longer name the page.
  await expect(page).toHaveURL(new RegExp(`/app/#core_app_page_tile/${slug}$`));
  await page.getByRole('main').getByRole('link', { name: 'Home' }).tap();
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await page.goBack();
  await page.getByRole('link', { name: 'Guests' }).tap();
  await expect(page).toHaveURL(/\/app\/#core_app_page_tile\/house-rules$/);
});

test('a link opens a page in the app whatever signs its address has', async ({ app, site }) => {
  const request = await site.as('admin@example.com');
  const { id } = await request('POST', '/admin/core/corepage/api', { name: 'Café', slug: 'café & bar', show: 0 });
  // The parser makes `&amp;` an `&`, and decoding makes `%C3%A9` an é, which gives the slug `café
  // & bar`. The query is no part of it.
  const slug = await makePage(site, { HtmlTile: { html: '<a href="/caf%C3%A9 &amp; bar?table=1">Coffee</a>' } });
  const page = await app(resident, `core_app_page_tile/${slug}`);
  await page.getByRole('link', { name: 'Coffee' }).tap();
  await expect(page.getByRole('banner')).toHaveText('Café');
  await request('DELETE', `/admin/core/corepage/api/${id}`);
});

test('an address that nobody knows is said to be unknown', async ({ app }) => {
  const page = await app(resident, 'no_such_tile/5');
  await expect(page.getByRole('alert')).toHaveText('That page could not be found.');
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await expect(page).toHaveURL(/#core_app_page_tile$/);

  // One could be a slug and the other an id. Here the tile is known and only its page is missing,
  // so the message stands in main and the address stays, whereas an unknown tile leads home with
  // an alert.
  for (const missing of ['no-such-page', '999999']) {
    await page.goto(`/app/#core_app_page_tile/${missing}`);
    await expect(page.getByRole('main')).toHaveText('That page could not be found.');
    await backButton(page).tap();
    await expect(heading(page, 'Welcome home')).toBeVisible();
  }
});

test('without a network the app says so, keeps its page, and goes on afterwards', async ({ app, context }) => {
  const page = await app(resident);
  await expect(heading(page, 'Welcome home')).toBeVisible();
  await context.setOffline(true);
  // Awaited before the sync is asked for, so that the app already knows that it is offline.
  await expect(page.getByRole('banner').getByLabel(/offline/i)).toBeVisible();
  // `void` drops the result, which evaluate would otherwise wait for and try to send back.
  await page.evaluate(() => void window.VESKA.vent.trigger('trigger:app:sync'));
  // The page's picture is a late tile. If its script was still on its way, it has an alert of its own.
  await expect(page.getByRole('alert').filter({ hasText: 'Sorry, syncing is unavailable while offline!' })).toBeVisible();
  await expect(heading(page, 'Welcome home')).toBeVisible();

  // Only the hash changes, so the browser keeps the loaded document and needs no network for this
  // step.
  await page.goto('/app/#core_app_page_tile/on-no-device');
  await expect(page.getByRole('main')).toContainText(
    'This page could not be opened. You are offline. Try again when you have a connection.',
  );
  await context.setOffline(false);
  await expect(page.getByRole('banner').getByLabel(/offline/i)).toHaveCount(0);
  await choose(page, 'Contact');
  await expect(heading(page, 'After hours')).toBeVisible();
});

test('a tile that throws while starting leaves a message and a way back', async ({ app }) => {
  const page = await app(resident);
  await expect(heading(page, 'Welcome home')).toBeVisible();
  const body = 'export default { start() { throw new Error("A fault"); } }';
  // Must be in place before the app first asks for this script, because a module that has been
  // loaded is not fetched again.
  await page.route('**/assets/screens-*.js', route => route.fulfill({ contentType: 'text/javascript', body }));
  await page.goto('/app/#core_app_selector_tile');
  await expect(page.getByRole('main').getByRole('alert')).toContainText('This page could not be opened.');
  await page.getByRole('main').getByRole('button', { name: 'Back' }).tap();
  await expect(heading(page, 'Welcome home')).toBeVisible();
});
