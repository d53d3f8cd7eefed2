/*
 * Walks the portal and the app in a browser, from the login form to the first screens that each
 * kind of account gets, and on to the account pages. The journeys of the first group are
 * registered twice, with the phone settings and with the desktop ones. `portal` and `app` open a
 * page for an email address, or for null when the test logs in by hand. Tests that need an account
 * in a particular state make one through `newAccount` or `newStaff`; the others rely on people and
 * places that are there already, so the fixed names and ids must agree with that data.
 */
import type { Page } from '@playwright/test';
import { desktop, expect, phone, press, test, type Site } from './fixtures';
import { logIn, loginForm, newAccount } from './login';

/**
 * A plain string matches part of the heading's name in either case, whereas `link` below wants the
 * whole name, letter for letter.
 */
const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name });
const link = (page: Page, name: string) => page.getByRole('link', { name, exact: true });

// The key becomes `size`. It keeps the titles of the two rounds apart, as Playwright refuses equal
// titles in a file, and tells `choosePlace` which layout to expect.
for (const [size, device] of Object.entries({ phone, desktop })) {
  test.describe(`from the door to the first screens, at ${size} size`, () => {
    // Holds inside this `describe` alone, so the tests further down keep the default device.
    test.use(device);

    /** Opens a portfolio or a property. On a narrow screen they are behind a button. */
    async function choosePlace(page: Page, name: string) {
      // `isVisible` answers at once instead of waiting, so the button is pressed when the link is
      // not showing at that moment. The click on the next line does wait, which gives the list
      // time to open.
      if (size === 'phone' && !(await link(page, name).isVisible())) await press(page, 'Portfolios');
      await link(page, name).click();
    }

    test('a member of staff', async ({ portal }) => {
      const page = await portal(null, '/login');
      await expect(loginForm(page).getByRole('button', { name: 'Login', exact: true })).toBeDisabled();
      await logIn(page, 'staff@example.com');
      await expect(page).toHaveURL('/portfolio-menu');
      // An array fixes the number and the order of the cards too: a fourth one or another sequence
      // fails.
      await expect(page.locator('.portfolio-menu .card')).toHaveText(['Banksia Court', 'Saltbush Terrace', 'Wattle House']);
      // Absence is met at once by a page that is still empty. The cards awaited above show that
      // this one has loaded.
      await expect(link(page, 'Corporate portal')).toHaveCount(0);
      await expect(link(page, 'Residents')).toHaveAttribute('href', '/residents');
      await link(page, 'Posts').click();
      // No card has been chosen yet, so the section links have to settle on a place themselves,
      // here portfolio 1. The bare `/residents` below must do the same.
      await expect(page).toHaveURL('/posts/pelbrook-staff/portfolio/1');
      await page.goto('/residents');
      await expect(link(page, 'Events')).toHaveAttribute('href', '/events/pelbrook-staff/portfolio/1');

      await page.goto('/portfolio-menu');
      await link(page, 'Wattle House').click();
      await expect(page).toHaveURL(/\/residents\/pelbrook-staff\/property\/1/);
      await expect(page.getByRole('main')).toContainText('Wattle House');
      // Leaves a mark on the living document. A full page load would build a new body without it,
      // so finding `data-is-same-page` after the change of property proves that the portal
      // switched without reloading.
      await page.evaluate(() => {
        document.body.dataset.isSamePage = 'yes';
      });
      await choosePlace(page, 'Banksia Court');
      await expect(page).toHaveURL(/\/residents\/pelbrook-staff\/property\/2/);
      await expect(page.getByRole('main')).toContainText('Banksia Court');
      await expect(page.locator('body')).toHaveAttribute('data-is-same-page');
      await expect(link(page, 'Posts')).toHaveAttribute('href', '/posts/pelbrook-staff/property/2');

      await press(page, 'Priya Nair');
      await press(page, 'Sign out');
      await expect(loginForm(page)).toBeVisible();
    });

    test('a corporate manager', async ({ portal, site }) => {
      // `site.as` gives a function that sends requests as that person. The expected number of
      // cards is taken from the list the administrator gets, so it need not be written down here
      // and follows whatever properties are stored.
      const { length } = await (await site.as('admin@example.com'))('GET', '/feature/corvanta/corvantaproperty/api');
      const page = await portal(null, '/login');
      await logIn(page, 'corporate@example.com');
      await expect(page.locator('.portfolio-menu .card')).toHaveCount(length);
      await link(page, 'Riverside').click();
      await expect(page).toHaveURL(/\/residents\/corporate\/portfolio\/\d+/);
      await expect(page.getByRole('main')).toContainText('Paperbark Place');
      await link(page, 'Events').click();
      // The section is kept when the place changes: chosen from Events, the property opens under
      // `/events` and not under `/residents`.
      await choosePlace(page, 'Paperbark Place');
      await expect(page).toHaveURL(/\/events\/corporate\/property\/\d+$/);
      await choosePlace(page, 'Corporate portal');
      await expect(page).toHaveURL('/corporate/dashboard/events');
    });

    test('a resident at a desk', async ({ portal }) => {
      const page = await portal(null, '/login');
      await logIn(page, 'resident@example.com');
      for (const [name, path] of Object.entries({ Events: '/event-board', 'Market place': '/market-place' })) {
        await page.getByRole('main').getByRole('button', { name, exact: true }).click();
        await expect(page).toHaveURL(path);
        // The link home is either on the page or inside the menu, and the menu is opened just when
        // the link is not showing.
        if (!(await link(page, 'My home').isVisible())) await press(page, 'Menu');
        await link(page, 'My home').click();
        // Also readies the next round, whose button is on this start screen.
        await expect(heading(page, /Mia/)).toBeVisible();
      }
    });

    test('an administrator', async ({ portal }) => {
      const page = await portal(null, '/login');
      await logIn(page, 'admin@example.com');
      await expect(page).toHaveURL('/admin');
      await expect(heading(page, 'Administration')).toBeVisible();
    });

    test('a visitor, who then is a resident, and after her a member of staff', async ({ app }) => {
      const page = await app(null);
      await expect(page).toHaveURL(/#corvanta_student_stream_tile/);
      await expect(page.locator('body')).toHaveClass(/branding-red/);
      await page.getByRole('banner').getByRole('button', { name: /login/i }).click();
      await logIn(page, 'resident@example.com');
      await expect(heading(page, /Mia/)).toBeVisible();
      await expect(page).toHaveURL(/#corvanta_home_tile/);
      await expect(page.locator('body')).toHaveClass(/branding-purple/);

      const tabs = page.getByRole('navigation', { name: 'Main' });
      // The first three names must match in full. Notices is a pattern, so further text inside
      // that tab does no harm.
      await expect(tabs.getByRole('link')).toHaveText(['Explore', 'Portal', 'Events', /Notices/]);
      await tabs.getByRole('link', { name: 'Events' }).click();
      await expect(page.getByRole('main').getByRole('article').first()).toBeVisible();
      // Exactly one tab may be marked as current, since a locator that finds two elements fails
      // this check.
      await expect(tabs.locator('[aria-current=page]')).toHaveText('Events');
      await tabs.getByRole('link', { name: 'Notices' }).click();
      await expect(tabs.locator('[aria-current=page]')).toHaveText(/Notices/);
      await tabs.getByRole('link', { name: 'Explore' }).click();

      await press(page, 'Logout');
      await expect(page.locator('body')).toHaveClass(/branding-red/);
      await logIn(page, 'staff@example.com');
      await expect(heading(page, /Priya/)).toBeVisible();
      // Nothing of the resident who used this page before may remain. The heading is awaited
      // first, because a text that must be missing is also missing from a screen not yet drawn.
      await expect(page.locator('body')).not.toContainText(/Mia|Wattle House|Resident ID/);
      await press(page, 'Menu');
      await page.getByRole('dialog').getByRole('button', { name: 'My account' }).click();
      await expect(page.getByLabel('First name')).toHaveValue('Priya');
    });
  });
}

/**
 * Makes a fresh account and gives it a staff record without any portfolio or property. The `id`
 * returned is that of the staff record, which a portfolio needs as `pelbrook_staff_id`; `admin`
 * sends further requests.
 */
async function newStaff(site: Site) {
  const { email, member, admin } = await newAccount(site);
  const { id } = await admin('POST', '/admin/corvanta/corvantapelbrookstaff/api', { member_id: member });
  return { email, admin, id };
}

test('staff without a property, with a portfolio that has none, and with one that is theirs no more are told so', async ({
  portal,
  site,
}) => {
  const { email, admin, id } = await newStaff(site);
  const page = await portal(email, '/portfolio-menu');
  await expect(page.getByText('You look after no property yet.')).toBeVisible();

  // The tag in the name has to appear as text. Were it taken as markup, the exact link name looked
  // for below would be just `Outback`.
  const portfolio = await admin('POST', '/admin/corvanta/corvantaportfolio/api', { name: '<i>Outback', pelbrook_staff_id: id });
  await page.reload();
  await expect(page.getByText('This portfolio has no properties yet.')).toBeVisible();
  await page.goto(`/residents/pelbrook-staff/portfolio/${portfolio.id}`);
  await expect(link(page, '<i>Outback')).toHaveAttribute('aria-current', 'page');
  // The portfolio's address worked a moment ago and now has to be refused, in the same words as
  // property 1, which exists but was not given to this account.
  await admin('DELETE', `/admin/corvanta/corvantaportfolio/api/${portfolio.id}`);
  for (const place of [`portfolio/${portfolio.id}`, 'property/1']) {
    await page.goto(`/residents/pelbrook-staff/${place}`);
    await expect(page.getByText('This is not one of your portfolios or properties.')).toBeVisible();
  }
});

test('the portfolios stand beside the page only where there is room', async ({ portal }) => {
  const page = await portal('staff@example.com', '/account');
  // Two widths one pixel apart pin the limit: at 1356 the list is shown, at 1355 it is gone. The
  // page is not reloaded in between, so the layout must follow the window.
  await page.setViewportSize({ width: 1356, height: 900 });
  await expect(link(page, 'Harbour')).toBeVisible();
  await page.setViewportSize({ width: 1355, height: 900 });
  await expect(link(page, 'Harbour')).toBeHidden();
});

test('when a request of the start fails, the portal says so and tries again', async ({ portal, page }) => {
  // Has to be in place before `portal` opens the page, as the request belongs to the start.
  // `portal` uses the same `page` that the test receives, hence its result is not kept.
  await page.route('**/corvantaproperty/api?*', route => route.abort());
  await portal('staff@example.com', '/portfolio-menu');
  await expect(page.getByRole('alert')).toContainText('Your portfolios could not be loaded.');
  // Without this the second attempt would be cut off like the first.
  await page.unrouteAll();
  await press(page, 'Try again');
  await expect(link(page, 'Wattle House')).toBeVisible();
  await expect(link(page, 'Residents')).toBeVisible();
});

test('a member without a role is kept out of the staff pages, and out of the app with the reason', async ({ portal, app, site }) => {
  const { email } = await newAccount(site);
  const page = await portal(email, '/portfolio-menu');
  await expect(heading(page, 'Not allowed')).toBeVisible();
  await app(email);
  await expect(page.getByText('There is nothing in the app for this account.')).toBeVisible();
  await expect(loginForm(page)).toBeVisible();
});

test('staff change their own name and picture; an address that is taken is refused and keeps what was typed', async ({
  app,
  portal,
  site,
}) => {
  const { email } = await newStaff(site);
  const page = await portal(email, '/portfolio-menu');
  await press(page, 'Noa Kim');
  await press(page, 'My account');
  await page.getByLabel('First name').fill('Noor');
  // A tiny picture built in memory, so the upload needs no file on disk.
  const drawing = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>');
  await page.getByLabel('Add image').setInputFiles({ name: 'me.svg', mimeType: 'image/svg+xml', buffer: drawing });
  // The label changes once a picture is chosen. Being attached is enough, so the file input itself
  // may be invisible.
  await expect(page.getByLabel('Change image')).toBeAttached();
  await page.getByLabel('Email').fill('admin@example.com');
  await press(page, 'Update');
  await expect(page.getByText('user details not saved')).toBeVisible();
  await press(page, 'OK');
  await expect(page.getByLabel('Email')).toHaveAccessibleDescription(/already in use/);
  // Only the address is typed again. The name sent below is `Noor Kim`, which shows that the
  // refusal did not throw away the first name entered before it.
  await page.getByLabel('Email').fill(email);
  // The wait starts before the press, or the request could be gone before anybody listens.
  const [save] = await Promise.all([page.waitForRequest(request => request.method() === 'PUT'), press(page, 'Save')]);
  expect(save.postDataJSON()).toMatchObject({ member_name: 'Noor Kim' });
  await expect(page.getByText('Your details have been updated.')).toBeVisible();
  // A locator searches anew at each use, so this one finds the picture now and shows further down
  // that it has gone.
  const picture = page.getByRole('button', { name: 'Noor Kim' }).locator('img');
  await expect(picture).toBeVisible();

  await page.goto('/account#settings');
  await expect(link(page, 'Password and login')).toBeVisible();
  await page.getByRole('tab', { name: 'Account' }).click();
  await expect(page.getByLabel('First name')).toHaveValue('Noor');
  await press(page, 'Remove image');
  await press(page, 'Yes');
  await press(page, 'Update');
  await expect(picture).toHaveCount(0);

  await app(email);
  await expect(heading(page, /Noor/)).toBeVisible();
  await page.goto('/app/#corvanta_account_setting_tile');
  await page.getByLabel('First name').fill('Nora');
  // The change must be answered before going back, where the heading is expected to carry the new
  // name.
  await Promise.all([page.waitForResponse(/CoreMember_user_id/), press(page, 'Update')]);
  await page.goBack();
  await expect(heading(page, /Nora/)).toBeVisible();
  await page.goto('/app/#core_user_details_tile');
  await page.getByLabel('First name').fill('Noel');
  await press(page, 'Update Details');
  await expect(page.getByText('Your details have been updated.')).toBeVisible();
  // Only the part after `#` differs from the address before, so the page is not loaded again: the
  // running app must itself have taken over the name saved on the other form.
  await page.goto('/app/#corvanta_account_setting_tile');
  await expect(page.getByLabel('First name')).toHaveValue('Noel');
});
