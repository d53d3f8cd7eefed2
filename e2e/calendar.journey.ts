/*
 * Drives the calendar and the administration's list of events in a browser and checks what they
 * show. The portal fixture opens a page as a given user, while site.as gives requests that act for
 * a second person past the browser. The first test carries one weekly event from creation to
 * deletion, so its steps build on each other. The last tests set the time before the page opens.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures';

/**
 * The name has to match in full. By default Playwright is content with a part of it in any case,
 * so that No or Add could also hit a longer name.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });

test('a weekly event is made from the calendar with its pattern, changed, and deleted', async ({ portal }) => {
  const page = await portal('resident@example.com', '/examples/calendar');
  await page.setViewportSize({ width: 1440, height: 1200 }); // A day has room for two, also in a month of six weeks.
  const entries = page.locator('.ec-event').filter({ hasText: 'Choir' });
  await expect(page.getByText('Morning yoga').first()).toBeVisible();
  // Counted from zero, this is the ninth day. The click goes near the corner, because the middle
  // of a day may be covered by an entry.
  await page
    .locator('.ec-body .ec-day')
    .nth(8)
    .click({ position: { x: 10, y: 10 } });

  await page.locator('#CalendarExtensionAdminEventName').fill('Choir');
  await page.locator('#CalendarExtensionAdminEventIsFullDayEvent').uncheck();
  await page.locator('#CalendarExtensionAdminEventIsRecurring').check();
  await page.locator('#CalendarExtensionAdminEventStartTime').fill('19:00');
  await page.locator('#CalendarExtensionAdminEventEndTime').fill('18:00');
  await page.keyboard.press('Escape');
  await page.locator('#RecurringPatternCount').fill('3');
  await button(page, 'Save Event').click();
  await expect(page.locator('small.error')).toHaveText([
    'End Time must not be before Start Time',
    'Recurring Type is required',
    'Please add the pattern by which the event repeats',
  ]);

  await page.locator('#CalendarExtensionAdminEventEndTime').fill('20:30');
  await page.locator('#RecurringPatternRecurringType').selectOption({ label: 'Weekly' });
  await page.keyboard.press('Escape');
  await button(page, 'Add').click();
  await expect(button(page, 'Remove Weekly')).toBeVisible();
  // The wait begins before the click and is awaited after it. Begun later, it could miss the
  // request.
  const saving = page.waitForRequest(request => request.method() === 'POST');
  await button(page, 'Save Event').click();
  expect((await saving).postDataJSON()._event_id).toMatchObject({
    recurring_pattern_id: 0,
    _recurring_pattern_id: { recurring_type: 'weekly' },
  });
  // Three weekly days from cell 8 are the cells 8, 15 and 22, which even a month of four weeks (28
  // cells) shows.
  await expect(entries).toHaveCount(3);

  await entries.last().click();
  await button(page, 'Delete').click();
  await expect(page.getByRole('dialog')).toContainText('all its days will be deleted');
  await button(page, 'No').click();
  await button(page, 'Edit').click();
  await expect(page.getByText('A change counts for all its days.')).toBeVisible();
  await button(page, 'Remove Weekly').click();
  await button(page, 'Yes').click();
  await button(page, 'Save Event').click();
  await expect(entries).toHaveCount(1);

  await entries.click();
  await button(page, 'Delete').click();
  await button(page.getByRole('dialog'), 'Yes').click();
  await expect(entries).toHaveCount(0);
});

test('an entry that a colleague has deleted leaves the calendar when it is pressed', async ({ portal, site }) => {
  const request = await site.as('staff@example.com');
  // Swedish writes a date as 2027-04-03. Unlike toISOString, this takes the local day and not that
  // of UTC.
  const day = new Date().toLocaleDateString('sv'); // As it is stored.
  const _event_id = { name: 'Quiz', start_date: day, end_date: day, calendars: [1] };
  const { id } = await request('POST', '/feature/examples/examplesactivity/api', { _event_id });
  const page = await portal('resident@example.com', '/examples/calendar');
  const entry = page.locator('.ec-event').filter({ hasText: 'Quiz' });
  await expect(entry).toBeVisible();
  await request('DELETE', `/feature/examples/examplesactivity/api/${id}`);
  await entry.click();
  await expect(page.locator('.veska-message')).toContainText('It may have been deleted.');
  await expect(entry).toHaveCount(0);
});

test("an event's Reminder button says that it is not available yet, and the list stays", async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/core_event');
  await page.getByRole('link', { name: 'Reminder' }).first().click();
  await expect(page.locator('.veska-message')).toContainText('Sorry, this feature is not yet available.');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Events');
});

test.describe('in the night before the clocks change', () => {
  test.use({ timezoneId: 'Australia/Sydney' });

  // Sydney's clocks change early on 4 April and on 3 October 2027. Both moments fall on the 3rd
  // there, so one expectation serves both: a Saturday in the first case, and in the second the
  // Sunday that ends its week.
  for (const [now, week] of [
    ['2027-04-03T23:35:00+11:00', '29 Mar – 4 Apr 2027'],
    ['2027-10-03T00:30:00+10:00', '27 Sept – 3 Oct 2027'],
  ] as const) {
    test(`today is marked, and its week opens: ${now}`, async ({ portal, page }) => {
      await page.clock.setFixedTime(now);
      await portal('resident@example.com', '/examples/calendar');
      await expect(page.locator('.ec-day.ec-today time')).toHaveText('3');
      await button(page, 'week').click();
      await expect(page.locator('.ec-title')).toHaveText(week);
    });
  }
});
