/*
 * Finds and opens event cards by their text, and creates an event through the admin API so that a
 * journey need not share one.
 */
import { randomUUID } from 'node:crypto';
import type { Locator, Page } from '@playwright/test';
import type { Site } from './fixtures';

export const board = 'corvanta_student_stream_tile';

export const button = (within: Locator, name: string) => within.getByRole('button', { name, exact: true });
export const cardOf = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name });

/**
 * The card is looked up anew for the return value, so the caller gets a locator that still finds
 * it after the click has redrawn it.
 */
export async function open(page: Page, name: string) {
  await cardOf(page, name).getByRole('heading').click();
  return cardOf(page, name);
}

/** A free event of the journey's own at Wattle House, three weeks from now. */
export async function publishEvent(site: Site, values = {}): Promise<{ id: number; name: string; start: string; property_id: number }> {
  const admin = await site.as('admin@example.com');
  const [house] = await admin('GET', '/admin/corvanta/corvantaproperty/api?name=Wattle House');
  // The day is cut from the UTC time: run on 2 May in UTC, it gives 23 May.
  const day = new Date(Date.now() + 21 * 86_400_000).toISOString().slice(0, 10);
  return admin('POST', '/admin/corvanta/corvantaevent/api', {
    name: `Tea ${randomUUID().slice(0, 8)}`,
    venue: 'Kitchen',
    summary: 'bring <b>a mug</b>.',
    start: `${day} 16:00:00`,
    end: `${day} 17:00:00`,
    is_published: 1,
    property_id: house.id,
    portfolios: [house.portfolio_id],
    ...values,
  });
}
