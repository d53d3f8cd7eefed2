import { test as base, expect, type Page, type Route } from '@playwright/test';
import { seedPassword, Site } from './site';

export { expect, seedPassword, Site };

/** For `test.use(…)`. Journeys run at desktop size unless they say otherwise. */
export const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
export const desktop = { viewport: { width: 1440, height: 900 }, hasTouch: false, isMobile: false };

/** For `test.use(…)`: an app that starts with the site's pages and the plain login, not with the product's screens. */
export const plainApp = { hosted: { defaultTile: 'core_app_page_tile', loginTile: 'core_login_tile' } };

/** Presses the button of exactly this name. */
export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/** Somebody comes back to the page, or takes out their phone again. */
export const comeBack = (page: Page) => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));

/** Makes all text twice as large, as people do in the settings of their phone. */
export async function enlargeText(page: Page) {
  const settings = await page.context().newCDPSession(page);
  await settings.send('Page.setFontSizes', { fontSizes: { standard: 32 } });
}

/** The next request to this address, which waits until the test lets it go on. */
export const holdRequest = (page: Page, address: string | RegExp) =>
  new Promise<Route>(hold => void page.route(address, hold, { times: 1 }));

/** Presses a link that leads out of the page, and stays after all when the browser asks. */
export async function stayAfterLink(page: Page, name: string) {
  const asked = page.waitForEvent('dialog');
  const leaving = page.getByRole('link', { name, exact: true }).click({ noWaitAfter: true });
  await (await asked).dismiss();
  await leaving;
}

interface Fixtures {
  /** Laid over the settings that each page comes with. */
  hosted: object;
  /** Opens a page of the portal, signed in as somebody or, with null, as a visitor. */
  portal(email: string | null, path?: string): Promise<Page>;
  /** Opens the phone app, signed in as somebody or, with null, as a visitor; the tour of the first start has been seen. */
  app(email: string | null, route?: string): Promise<Page>;
  /** What the pages have thrown. Any fails the journey, so one that expects an error takes it out. */
  pageErrors: Error[];
}

/** The journeys of one worker share a server. One that needs untouched data starts its own with `Site.start()`. */
export const test = base.extend<Fixtures, { site: Site }>({
  ...desktop,

  site: [
    // oxlint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs.
    async ({}, use) => {
      const site = await Site.start();
      await use(site);
      await site.stop();
    },
    { scope: 'worker', timeout: 120_000 },
  ],

  baseURL: ({ site }, use) => use(site.address),

  hosted: [{}, { option: true }],

  page: async ({ page, hosted }, use) => {
    await page.addInitScript(layOverSettings, hosted);
    await use(page);
  },

  pageErrors: [
    async ({ context }, use) => {
      const errors: Error[] = [];
      context.on('weberror', problem => errors.push(problem.error()));
      await use(errors);
      expect(errors, 'errors on the page').toEqual([]);
    },
    { auto: true },
  ],

  portal: ({ page }, use) =>
    use(async (email, path = '/') => {
      await page.context().clearCookies();
      const answer = email && (await page.request.post('/feature/core/core/login/local', { data: { email, password: seedPassword } }));
      if (answer) await expect(answer).toBeOK();
      await page.goto(path);
      return page;
    }),

  app: async ({ page, site }, use) => {
    await readNews(site);
    await use(async (email, route) => {
      const stored = email ? storageOf(await site.login(email)) : {};
      await page.goto('/custom/core/core/settings'); // Any address of the same origin that starts nothing.
      await page.evaluate(entries => {
        localStorage.clear();
        Object.assign(localStorage, entries, { 'VESKA.hasSeenProductTour': 'true' });
      }, stored);
      await page.goto(route ? `/app/#${route}` : '/app/');
      return page;
    });
  },
});

/** What earlier journeys have posted is no news: at its start the app would lead the seeded resident there. */
async function readNews(site: Site) {
  const ask = await site.as('resident@example.com');
  const { id } = await ask('GET', '/feature/core/coremember/api/0?email=resident@example.com');
  const resident = await ask('GET', `/feature/corvanta/corvantastudent/api/0?CorvantaStudent_member_id=${id}`);
  await ask('POST', '/custom/corvanta/corvantanotificationlog/set_notification_received', {
    student_id: resident.id,
    alert_type: 'PostNotification',
  });
}

/** Runs in the page: the document has been read, and its modules have not yet run. */
function layOverSettings(hosted: object) {
  document.addEventListener(
    'readystatechange',
    () => {
      const settings = document.getElementById('veskaConfig');
      if (settings) settings.textContent = JSON.stringify({ ...JSON.parse(settings.textContent || '{}'), ...hosted });
    },
    { once: true },
  );
}

const storageOf = ({ jwtToken, refreshToken, ...user }: { jwtToken: string; refreshToken: string }) => ({
  'VESKA.jwtToken': jwtToken,
  'VESKA.refreshToken': refreshToken,
  'VESKA.user': JSON.stringify(user),
  'VESKA.site': '',
});
