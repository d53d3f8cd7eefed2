/*
 * Signs somebody in on a browser context of its own, whose cookies and storage are apart from the
 * first page's, and finds main navigation links by name.
 */
import type { Browser, Page } from '@playwright/test';
import { expect, phone, type Site } from './fixtures';
import { logIn } from './login';

/** A second device beside the journey's page. It is answered when notifications reach it. */
export async function phoneOf(browser: Browser, site: Site, email: string) {
  const page = await (await browser.newContext({ ...phone, baseURL: site.address })).newPage();
  await page.addInitScript(() => localStorage.setItem('VESKA.hasSeenProductTour', 'true'));
  await page.goto('/app/#corvanta_login_tile');
  // The wait starts before the login, which could otherwise be answered first.
  await Promise.all([page.waitForResponse(/registerPushEndpoint/), logIn(page, email)]);
  await expect(mainTab(page, 'Notices')).toBeVisible();
  return page;
}

export const mainTab = (page: Page, name: string) => page.getByRole('navigation', { name: 'Main' }).getByRole('link', { name });
