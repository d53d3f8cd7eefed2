import { expect, test } from './fixtures';

for (const [side, address] of [
  ['app', 'examples_calendar_tile'],
  ['portal', '/examples/calendar'],
] as const) {
  test(`in the ${side} a late tile says that its script did not arrive, and opens at the next try`, async ({ app, portal, page }) => {
    await page.route(/assets\/late-/, route => route.abort());
    await { app, portal }[side]('resident@example.com', address);
    await expect(page.getByRole('main')).toContainText('could not be opened.');

    await page.unrouteAll();
    await page.getByRole('button', { name: 'Try again' }).first().click();
    await expect(page.getByText('Morning yoga').first()).toBeVisible();
  });
}
