/*
 * Cuts off script files to see how pages cope when a part that is loaded later does not arrive.
 * Routes answer in place of the server, by an aborted request or a 404, until a retry or reload is
 * due. The pages must then offer a way on that works and does not silently drop entered text.
 */
import { expect, press, test } from './fixtures';
import { admit, rowOf, search, staff } from './residents';

for (const [side, address] of [
  ['app', 'examples_calendar_tile'],
  ['portal', '/examples/calendar'],
] as const) {
  test(`in the ${side} a late tile says that its script did not arrive, and opens at the next try`, async ({ app, portal, page }) => {
    // Must be in place before the page opens. `app` and `portal` both drive this same `page`, so
    // the route holds for either.
    await page.route(/assets\/late-/, route => route.abort());
    await { app, portal }[side]('resident@example.com', address);
    await expect(page.getByRole('main')).toContainText('could not be opened.');

    await page.unrouteAll();
    await page.getByRole('button', { name: 'Try again' }).first().click();
    await expect(page.getByText('Morning yoga').first()).toBeVisible();
  });
}

for (const [who, address, press, wayOn] of [
  ['corporate@example.com', '/corporate', 'Properties', 'Try again'],
  ['staff@example.com', '/events/pelbrook-staff/portfolio/1', 'Add event', 'Try again'],
  ['staff@example.com', '/residents/pelbrook-staff/portfolio/1', 'Export CSV', 'Reload'],
] as const) {
  test(`after an upgrade "${press}" asks for scripts that are gone, and "${wayOn}" brings the new page`, async ({ portal }) => {
    const page = await portal(who, address);
    const pressed = page.getByRole('link', { name: press, exact: true }).or(page.getByRole('button', { name: press, exact: true }));
    await pressed.waitFor();
    // Lets background loading finish, so that only what the press itself asks for meets the
    // missing files.
    await page.waitForLoadState('networkidle');
    let isUpgraded = false;
    await page.route('**/assets/**', route => (isUpgraded ? route.fallback() : route.fulfill({ status: 404 })));
    // A full page load counts as the upgrade: from that request on, assets are served again. Other
    // requests to these addresses, such as data, leave the flag as it is.
    await page.route(/\/(corporate|events|residents)/, route => {
      isUpgraded ||= route.request().isNavigationRequest();
      return route.fallback();
    });

    await pressed.click();
    await page.getByRole('button', { name: wayOn }).click();
    await expect.poll(() => isUpgraded).toBe(true);
    await expect(pressed).toBeVisible();
  });
}

test('"Reload" asks before it drops what somebody has entered, also where the browser does not', async ({ portal, site, page }) => {
  // Registered ahead of the page's own scripts, this listener keeps later ones on the window from
  // running, so the browser has no reason to ask and the page must do so itself.
  await page.addInitScript(() => addEventListener('beforeunload', event => event.stopImmediatePropagation()));
  await portal(staff, (await admit(site, 'Halfwritten')).list);
  await search(page, 'Halfwritten');
  await rowOf(page, 'Halfwritten').getByText('Robin').click();
  const room = page.getByRole('textbox', { name: 'Room' });
  await room.fill('B12');
  await page.route('**/assets/**', route => route.fulfill({ status: 404 }));
  await press(page, 'Export CSV');
  await press(page, 'Reload');
  await press(page, 'Keep editing');
  await expect(room).toHaveValue('B12');
});
