/*
 * Helpers for journeys about residents: locators for the rows of a list, a search, and a function
 * that creates a resident through the server's API. What it returns is bound to the new id and
 * goes past the browser, so a journey can change or read the stored record while a page still
 * shows an older state.
 */
import type { Page } from '@playwright/test';
import type { Site } from './fixtures';

export const staff = 'staff@example.com';
export const residents = '/feature/corvanta/corvantastudent/api';
export const thisYear = new Date().getFullYear();

export const rows = (page: Page) => page.locator('.veska-super-list-list-row');
export const rowOf = (page: Page, lastname: string) => rows(page).filter({ hasText: lastname });

export async function search(page: Page, text: string) {
  await page.getByRole('searchbox').fill(text);
  await page.keyboard.press('Enter');
}

/** A resident under 18 of Wattle House whom no other journey knows. */
export async function admit(site: Site, lastname: string, values: object = {}) {
  const ask = await site.as(staff);
  const [property] = await ask('GET', '/feature/corvanta/corvantaproperty/api?name=Wattle House');
  const email = `${crypto.randomUUID()}@example.org`;
  // In 2030 this gives a birthday on 01-01-2014 and a lease from 01-01-2029 to 31-12-2031.
  // `values` comes last and replaces whole fields: a `_member_id` in it has to bring its own name
  // and address.
  const { id } = await ask('POST', residents, {
    _member_id: { firstname: 'Robin', lastname, email, active: 1 },
    property_id: property.id,
    dob: `01-01-${thisYear - 16}`,
    lease_start: `01-01-${thisYear - 1}`,
    lease_end: `31-12-${thisYear + 1}`,
    curfew_configuration: 1,
    status: 'Late',
    ...values,
  });
  const change = (changes: object) => ask('PUT', `${residents}/${id}`, { id, ...changes });
  return {
    id,
    email,
    list: `/residents/pelbrook-staff/property/${property.id}`,
    stored: () => ask('GET', `${residents}/${id}?expand=member_id|audit_logs`),
    change,
    /** As their phone saves it. */
    callForHelp: () => change({ status: 'Welfare Alert', virtual_shoulder_tap_ack: 1, virtual_shoulder_tap_response: 1 }),
    /** A colleague closes their alerts, and new ones come. */
    async alertAgain() {
      // The index becomes the hour: 'Ok' at 20:00:00, 'Late' at 21:00:00, 'Welfare Alert' at
      // 22:00:00.
      for (const [hour, status] of ['Ok', 'Late', 'Welfare Alert'].entries())
        await change({ status, recent_status_time: `31-12-${thisYear + 1} 2${hour}:00:00` });
    },
  };
}
