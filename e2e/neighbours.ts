import type { Browser, Page } from '@playwright/test';
import { expect, phone, type Site } from './fixtures';
import { api, unique } from './house';
import { logIn, newAccount } from './login';

/** A property of the journey's own, so that nothing sent here reaches another journey's residents. */
export async function newHouse(site: Site) {
  const admin = await site.as('admin@example.com');
  const [{ id: portfolio_id }] = await admin('GET', `${api('portfolio')}?sort=id&direction=DESC`);
  const { id, name } = await admin('POST', api('property'), { name: unique('House'), portfolio_id });

  async function admit(values = {}) {
    const { email, member } = await newAccount(site);
    const resident = await admin('POST', api('student'), { member_id: member, property_id: id, ...values });
    return { email, member, id: resident.id as number };
  }
  return { id: id as number, name: name as string, portfolio: portfolio_id as number, admin, admit };
}

/** A second device beside the journey's page. It is answered when notifications reach it. */
export async function phoneOf(browser: Browser, site: Site, email: string) {
  const page = await (await browser.newContext({ ...phone, baseURL: site.address })).newPage();
  await page.addInitScript(() => localStorage.setItem('VESKA.hasSeenProductTour', 'true'));
  await page.goto('/app/#corvanta_login_tile');
  await Promise.all([page.waitForResponse(/registerPushEndpoint/), logIn(page, email)]);
  await expect(mainTab(page, 'Notices')).toBeVisible();
  return page;
}

export const mainTab = (page: Page, name: string) => page.getByRole('navigation', { name: 'Main' }).getByRole('link', { name });
