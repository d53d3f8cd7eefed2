import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import { expect, press, seedPassword, type Site } from './fixtures';

export const loginForm = (page: Page) => page.locator('#LoginExtensionLogin');

/** The product's form asks for consent before anything else. */
export async function giveConsent(page: Page) {
  await loginForm(page).waitFor();
  for (const box of await loginForm(page).getByRole('checkbox').all()) await box.check();
}

export async function logIn(page: Page, email: string, password = seedPassword) {
  await giveConsent(page);
  await page.locator('#LoginExtensionLoginEmail').fill(email);
  await page.locator('#LoginExtensionLoginPassword').fill(password);
  await press(page, 'Login');
}

/** Whom the app has stored, or the portal's page names. */
export async function expectLoggedIn(page: Page, email: string | null) {
  const whose = () =>
    page.evaluate(() => {
      const hosted = JSON.parse(document.getElementById('veskaConfig')!.textContent!);
      return (hosted.isApp ? JSON.parse(localStorage.getItem('VESKA.user') ?? 'null') : hosted.user)?.email ?? null;
    });
  await expect(async () => expect(await whose()).toBe(email)).toPass();
  if (email) await expect(loginForm(page)).toBeHidden();
}

/** A login that the journey may spoil. */
export async function newAccount(site: Site, ofUser = {}, ofMember = {}) {
  const admin = await site.as('admin@example.com');
  const email = `${randomUUID().slice(0, 8)}@example.com`;
  const member = await admin('POST', '/admin/core/coremember/api', { firstname: 'Noa', lastname: 'Kim', email, ...ofMember });
  const usual = { email, password: seedPassword, active: 1, accepted_eula: 1, member_id: member.id };
  const user = await admin('POST', '/admin/users/api', { ...usual, ...ofUser });
  return { email, member: member.id as number, user: user.id as number, admin };
}

/** Lets visitors register, which the seeded site does not. It stays on for the journeys that share the site. */
export async function offerRegistration(site: Site) {
  const admin = await site.as('admin@example.com');
  const [setting] = await admin('GET', '/admin/core/coresetting/api');
  await admin('PUT', `/admin/core/coresetting/api/${setting.id}`, { ...setting, register_enable: 1 });
}
