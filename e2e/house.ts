/*
 * Creates a property with uniquely named data through the server's API, so that a journey can
 * change it without touching what others rely on, and finds fields, rows and tabs on its pages.
 * `newHouse` returns functions that stay bound to the new id and the corporate login.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import type { Site } from './fixtures';
import { newAccount } from './login';

export const corporate = 'corporate@example.com';
export const api = (name: string, id: number | '' = '') => `/feature/corvanta/corvanta${name}/api/${id}`;
export const unique = (word: string) => `${word} ${randomUUID().slice(0, 6)}`;

/**
 * The label goes into the pattern unescaped, so characters such as "(" or "?" act as syntax.
 * "Name" matches "Name*" but not "Name of owner".
 */
export const field = (page: Page, label: string) =>
  page.getByLabel(new RegExp(`^\\s*${label}\\*?\\s*$`)).and(page.locator('input, select, textarea'));
export const openRow = (page: Page, text: string) =>
  page.locator('.veska-super-list-list-row', { hasText: text }).locator('.show-extended button').click();
export const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/** Whether the address opens a login. Somebody new gets only as far as the terms of use. */
export const hasLogin = (site: Site, email: string) =>
  site.login(email).then(
    () => true,
    (problem: Error) => problem.message.includes('EulaNotAccepted'),
  );

/** A property that no other journey knows, in a portfolio of its own unless one is given. */
export async function newHouse(site: Site, values: { [field: string]: unknown } = {}) {
  const ask = await site.as(corporate);
  const portfolio_id = values.portfolio_id ?? (await ask('POST', api('portfolio'), { name: unique('Quay') })).id;
  // `values` is spread last, so a given `name` replaces the generated one.
  const { id, name } = await ask('POST', api('property'), { name: unique('House'), portfolio_id, ...values });
  return {
    id: id as number,
    name: name as string,
    portfolio_id,
    ask,
    admin: await site.as('admin@example.com'),
    settings: `/property-settings/corporate/property/${id}`,
    team: `/team/corporate/property/${id}`,
    stored: () => ask('GET', api('property', id)),

    async admit(resident: object = {}) {
      const { email, member, admin } = await newAccount(site);
      // `resident` comes last too and can override the status, the property or the member.
      const { id: student } = await admin('POST', api('student'), { member_id: member, property_id: id, status: 'Ok', ...resident });
      return { email, member, id: student as number, stored: () => ask('GET', api('student', student)) };
    },
  };
}
