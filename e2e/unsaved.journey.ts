import type { Page } from '@playwright/test';
import { desktop, expect, press, test } from './fixtures';

test.use(desktop);

interface Way {
  tile: 'residents' | 'main_events' | 'main_nav';
  route: string;
  open(page: Page): Promise<unknown>;
  field(page: Page): ReturnType<Page['getByLabel']>;
  /** Takes the form off the page, and nothing else. */
  leave(page: Page): Promise<unknown>;
}

const typed = 'Not saved yet';
const pages = { residents: '/residents', main_events: '/events', main_nav: '/portfolio-menu' };

const pressing = (name: string) => (page: Page) => press(page, name);
const chooseTab = (name: string) => (page: Page) => page.getByRole('tab', { name, exact: true }).click();
const openRow = (position: number) => (page: Page) => page.locator('.veska-super-list-list-row .leading').nth(position).click();

const row: Omit<Way, 'leave'> = {
  tile: 'residents',
  route: 'corporate/property/1/residents',
  open: openRow(0),
  field: page => page.getByLabel('Room', { exact: true }),
};
const screen = { ...row, open: pressing('Add') };
const panel: Omit<Way, 'leave'> = {
  tile: 'main_events',
  route: 'corporate',
  open: pressing('Add event'),
  field: page => page.locator('.side-panel').getByLabel('Title'),
};
const dialog: Omit<Way, 'leave'> = {
  tile: 'main_nav',
  route: '',
  async open(page) {
    await page.locator('.veska-corvanta-main-account-nav').click();
    await press(page, 'My account');
  },
  field: page => page.getByLabel('First name'),
};

const ways: { [way: string]: Way } = {
  'another row': { ...row, leave: openRow(1) },
  'another tab': { ...row, leave: chooseTab('Guardians') },
  'a link to another screen': { ...row, leave: page => page.getByRole('link', { name: 'Audit log' }).click() },
  "the browser's Back": { ...screen, leave: page => page.goBack() },
  "the screen's Back": { ...screen, leave: page => page.getByRole('main').getByRole('button', { name: 'Back' }).click() },
  'the tab beside a panel': { ...panel, leave: chooseTab('Library') },
  'another entry for a panel': { ...panel, leave: pressing('Add event') },
  'Escape in a dialog': { ...dialog, leave: page => page.keyboard.press('Escape') },
  "a dialog's close mark": { ...dialog, leave: pressing('Close') },
  'Back over a dialog': { ...dialog, leave: page => page.goBack() },
};

for (const host of ['portal', 'app'] as const) {
  for (const [way, { tile, route, open, field, leave }] of Object.entries(ways)) {
    test(`${host}: ${way} takes nothing away unasked`, async ({ portal, app }) => {
      const staff = 'staff@example.com';
      const page = await (host === 'portal' ? portal(staff, `${pages[tile]}/${route}`) : app(staff, `corvanta_${tile}_tile/${route}`));
      const question = page.getByText('Do you want to discard your changes?');
      await open(page);
      await field(page).fill(typed);
      const address = page.url();

      await leave(page);
      await expect(question).toBeVisible();
      await press(page, 'No');
      await expect(question).toBeHidden();
      await expect(field(page)).toHaveValue(typed);
      await expect(field(page)).toBeFocused();
      await expect(page).toHaveURL(address);

      await leave(page);
      await press(page, 'Yes');
      await expect(page.locator('input').and(page.locator(`[value="${typed}"]`))).toHaveCount(0);
      await expect(question).toBeHidden();
    });
  }
}
