/*
 * Drives the portal and the phone app by key presses and checks where the focus stands after each
 * change of screen, dialog or list. Many steps send a key to whatever has the focus, so a focus
 * check before such a step is also its precondition. Messages are awaited in elements with the
 * status role, which screen readers announce. Some journeys shrink the window to imitate
 * enlargement, and some measure positions, since a focused element can still be hidden behind a
 * fixed heading.
 */
import type { Page } from '@playwright/test';
import { dot, newRoomChange } from './documents';
import { expect, phone, press, test } from './fixtures';
import { expectLoggedIn, giveConsent, logIn } from './login';
import { admit, rowOf, rows, staff } from './residents';

/**
 * The locator focuses the button itself before the key goes down, so this shows that Enter works
 * there, not that Tab leads there.
 */
const enter = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).press('Enter');

/**
 * Waits until exactly one status element contains the text; two that match fail as well. A string
 * matches any part of the message, so short words need an anchored pattern.
 */
const heard = (page: Page, text: string | RegExp) => expect(page.getByRole('status').filter({ hasText: text })).toHaveCount(1);

test('staff get from the sign-in to a resident and back without a mouse', async ({ portal }) => {
  const page = await portal(null, '/login');
  // Enter in the field submits the form while consent is still off, which has to raise the alert
  // and move the focus to the checkbox.
  await page.getByLabel('Email').press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Please switch on your consent to log in.');
  await expect(page.getByRole('checkbox')).toBeFocused();
  await giveConsent(page);
  await expect(page.getByRole('alert')).toHaveCount(0);
  await logIn(page, staff);
  await expect(page.getByRole('heading', { name: 'Portfolios' })).toBeFocused();

  await page.getByRole('link', { name: 'Wattle House' }).press('Enter');
  await expect(page.getByRole('heading', { name: 'Residents of Wattle House' })).toBeFocused();
  // The keys below go to the focused element, so the rows have to be drawn first; otherwise Tab
  // could land somewhere else.
  await rows(page).first().waitFor();
  for (const key of ['Tab', 'Enter', 'Enter']) await page.keyboard.press(key);
  await expect(page.locator('.veska-message')).toContainText(/Resident|No activity/);

  // The locator is looked up anew at each use. After `goBack` it therefore finds the third row of
  // the redrawn list, not the element that was pressed.
  const edit = rows(page).nth(2).getByRole('link', { name: 'Edit' });
  await edit.press('Enter');
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
  // Makes sure that the list has really gone, so that the focus after `goBack` was restored and
  // not merely kept.
  await expect(rows(page)).toHaveCount(0);
  await page.goBack();
  await expect(edit).toBeFocused();

  await page.getByRole('tab', { name: 'Guardians' }).press('Enter');
  await page.getByRole('link', { name: 'Banksia Court' }).press('Enter');
  await expect(page.getByRole('heading', { name: 'Residents of Banksia Court' })).toBeFocused();
  // The chosen tab has to outlast the change to another property.
  await expect(page.getByRole('tab', { selected: true })).toHaveText('Guardians');
});

test('a minor is signed in without a mouse', async ({ portal, site }) => {
  const robin = await admit(site, 'Keysworth');
  const page = await portal(staff, `${robin.list}/sign-in`);
  await page.getByRole('searchbox').fill('Nobody of this name');
  await page.keyboard.press('Enter');
  // Waiting for the empty result first proves that the search took effect, before the second one
  // brings the single match.
  await heard(page, 'Showing 0/0 residents');
  await page.getByRole('searchbox').fill('Keysworth');
  await page.keyboard.press('Enter');
  await heard(page, 'Showing 1/1 residents');

  await enter(page, 'More about Robin Keysworth');
  await enter(page, 'Confirm details');
  // The next Enter is sent to the page and not to a button, so it signs only if the focus has
  // already arrived here.
  await expect(page.getByRole('button', { name: 'Signature: write “Robin Keysworth”' })).toBeFocused();
  await page.keyboard.press('Enter');
  await heard(page, /^Signed$/); // Not "Not signed yet", which stands there before.
  await enter(page, 'Submit');
  await heard(page, 'Robin Keysworth has been signed in.');
  // Submitting takes the person out of the form, so the focus has to return to the button in the
  // row from which it was opened.
  await expect(page.getByRole('button', { name: 'More about Robin Keysworth' })).toBeFocused();
  await expect(rowOf(page, 'Keysworth')).not.toContainText('Never');
});

test('a document is finished with a signature, without a mouse', async ({ portal, site }) => {
  const { route, submitted } = await newRoomChange(site);
  const page = await portal('resident@example.com', `/examples/documents#${route}`);
  await page.getByRole('link', { name: 'Room check-in' }).press('Enter');
  await enter(page, 'Create new Document');
  await page.getByLabel('Room number').fill('A204');
  await enter(page, 'Next >>');
  // Space is the key that chooses a native checkbox or radio button; Enter does not.
  await page.getByLabel('As new').press('Space');
  await enter(page, '9');
  await enter(page, 'Next >>');
  await expect(page.getByRole('heading', { name: 'About you' })).toBeVisible();
  await enter(page, 'Next >>');
  await page.getByLabel('Name of the signer').fill('Mia Reed');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: 'Signature: write “Mia Reed”' })).toBeFocused();
  await page.keyboard.press('Enter');
  await heard(page, /^Signed$/);
  await enter(page, 'Finish');
  // The submission reaches the server some time after the key press, hence the polling. The array
  // must hold exactly one entry, while fields of it that are not named here are ignored.
  await expect.poll(submitted).toMatchObject([{ Signature: { entity: 'Mia Reed' } }]);
});

test('a wizard leads to each new page by its title, and to the field that keeps a person on one, every time', async ({ portal }) => {
  const page = await portal('resident@example.com', '/examples/moving-out');
  // Pressing "Next" takes the focus to that button, so the second round shows that the field gets
  // it back each time and not just at the first refusal.
  for (const _ of [1, 2]) {
    await enter(page, 'Next');
    await expect(page.getByLabel('Reason')).toBeFocused();
  }
  await page.getByLabel('Reason').selectOption('Something else');
  await enter(page, 'Next');
  await expect(page.getByLabel('Your post')).toBeFocused();
});

test('on an enlarged screen a drawer closes behind the keyboard, and after a dialog its menu has the focus', async ({ portal }) => {
  const page = await portal(staff, '/residents/pelbrook-staff/property/1/residents');
  // Half of the desktop size, 1440 × 900, which leaves a page as much room as enlarging it to 200%
  // would.
  await page.setViewportSize({ width: 720, height: 450 });
  await enter(page, 'Portfolios');
  const drawer = page.getByRole('navigation', { name: 'Portfolios' });
  await expect(drawer).toBeFocused(); // It covers its button.
  const lastHouse = drawer.getByRole('link').last();
  await lastHouse.focus();
  await expect(lastHouse).toBeVisible();
  // Tab from the last link leaves the drawer, which then has to close, or it would go on covering
  // the element that has the focus.
  await page.keyboard.press('Tab');
  await expect(lastHouse).toBeHidden();

  const account = page.getByRole('button', { name: 'Priya Nair' });
  await account.press('Enter');
  await enter(page, 'My account');
  await expect(page.getByRole('dialog', { name: 'My account' })).toBeVisible();
  await page.keyboard.press('Escape');
  // The dialog was opened from an entry of the menu, but the focus has to return to the button
  // that opens the menu.
  await expect(account).toBeFocused();
});

test('on an enlarged screen, an event that gets the focus comes out from behind the weekdays', async ({ portal }) => {
  const page = await portal(staff, '/events/pelbrook-staff/portfolio/1');
  await page.setViewportSize({ width: 720, height: 450 });
  // How far the event reaches up behind the weekdays, in pixels. With the header ending at 180, an
  // event that starts at 200 gives -20 and passes; one that starts at 150 gives 30 and fails.
  const depth = await page
    .locator('.ec-event')
    .first()
    .evaluate(event => {
      const topOf = (el: Element) => el.getBoundingClientRect().top;
      const area = event.closest('.ec-main')!;
      // Moves the event to the top edge of the scrolling area, where the header covers it: an
      // event at 400 in an area at 100 scrolls by 300. Only then is focusing it a test.
      area.scrollBy(0, topOf(event) - topOf(area));
      (event as HTMLElement).focus();
      return area.querySelector('.ec-header')!.getBoundingClientRect().bottom - topOf(event);
    });
  expect(depth).toBeLessThan(0);
});

test('an event is published without a mouse, on a screen that is enlarged to twice its size', async ({ portal, site }) => {
  const { list } = await admit(site, 'Eventide');
  // The events of the same property stand at the address of its residents with the first part
  // exchanged.
  const page = await portal(staff, list.replace('/residents/', '/events/'));
  await page.setViewportSize({ width: 720, height: 450 });
  await enter(page, 'Next month');
  // Without a day the date is the first of the month, so a 31st cannot spill over into the month
  // after. In December the month index 12 rolls over to January of the next year.
  const next = new Date(new Date().getFullYear(), new Date().getMonth() + 1).toLocaleDateString('en-AU', {
    month: 'long',
    year: 'numeric',
  });
  await expect(page.locator('[aria-live]').filter({ hasText: next })).toBeVisible();
  await expect(page.getByRole('button', { name: 'month', exact: true })).toHaveAttribute('aria-pressed', 'true');

  await enter(page, 'Add event');
  await expect(page.getByRole('textbox', { name: 'Title' })).toBeFocused();
  // The random ending lets the button of this event be found again below, whatever else the
  // calendar shows.
  const name = `Quiet hour ${crypto.randomUUID().slice(0, 6)}`;
  await page.keyboard.type(name);
  const panel = page.locator('.side-panel');
  // Forty steps are meant to go round the panel. The body is allowed because the focus may rest
  // there as it passes the end of the document; any other element outside the panel fails at once.
  for (let steps = 0; steps < 40; steps++) {
    await page.keyboard.press('Tab');
    expect(await page.evaluate(() => document.activeElement === document.body || !!document.activeElement?.closest('.side-panel'))).toBe(
      true,
    );
  }
  await enter(page, 'Create');
  await expect(panel.getByRole('tab', { name: 'Details' })).toBeFocused();
  await panel.locator('input[type=file]').setInputFiles({ name: 'lamp.png', mimeType: 'image/png', buffer: dot });
  await enter(page, 'Publish');
  await heard(page, 'The event has been published.');
  // Some element inside the panel must hold the focus after publishing; had it been lost to the
  // body, this locator would find nothing.
  await expect(panel.locator(':focus')).toContainText('Published');
  await enter(page, 'Close');
  await expect(page.getByRole('button', { name: 'Add event' })).toBeFocused();

  await page.getByRole('button', { name }).press('Enter');
  await panel.getByRole('combobox', { name: 'Start' }).fill('15/06/2031 07:00 PM');
  await page.keyboard.press('Tab');
  // The calendar moves to the month of the new start while the panel is open. The heading may be
  // hidden from assistive technology then, so it only has to exist.
  await expect(page.getByRole('heading', { name: 'June 2031', includeHidden: true })).toBeAttached();
  // Redrawing the calendar must not pull the focus out of the field that Tab has just reached.
  await expect(panel.getByRole('combobox', { name: 'End' })).toBeFocused();
});

test('an administrator reads a tip by Tab, and comes back to the row that was opened', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_university');
  const edit = rows(page).nth(2).getByRole('button', { name: 'Edit' });
  await edit.press('Enter');
  await expect(page.getByRole('heading', { name: 'Edit University' })).toBeFocused();
  await page.keyboard.press('Tab');
  const tip = page.locator('.has-tip').first();
  // The tip is drawn by a pseudo-element, which text locators cannot see, so its computed style is
  // read instead.
  expect(await tip.evaluate(mark => getComputedStyle(mark, '::after').content)).toContain('for your university');
  await press(page, 'Cancel');
  await expect(edit).toBeFocused();

  await enter(page, 'Search');
  await page.getByRole('textbox', { name: 'Name' }).first().fill('Nowhere at all');
  await page.keyboard.press('Enter');
  await heard(page, 'No universities match this search.');
  await enter(page, 'Reset');
  // The digit tells the count of the full list from the earlier "No universities match this
  // search."
  await heard(page, /\d universities/);

  await rows(page).first().getByRole('button', { name: 'Delete' }).press('Enter');
  await expect(page.getByRole('dialog')).toBeVisible();
  // The value "none" means that no pseudo-element is drawn. `evaluate` also insists on a single
  // match, so exactly one button may be busy behind the dialog.
  expect(await page.locator('button[aria-busy=true]').evaluate(button => getComputedStyle(button, '::after').content)).toBe('none');
});

test('a screen without a heading of its own is named by its first part', async ({ portal }) => {
  const page = await portal('admin@example.com', '/menus');
  await page.getByRole('button', { name: 'Configure' }).first().press('Enter');
  await expect(page.getByRole('group', { name: 'Pages' })).toBeFocused();
});

test('a long list turns to the top of its next page; a record opens at its heading, and Back leads to its row in sight', async ({
  portal,
}) => {
  const page = await portal('admin@example.com', '/admin/corvanta_student');
  for (const [width, height] of [
    [1440, 900], // The table scrolls.
    [768, 1024], // The page does.
  ] as const) {
    await page.setViewportSize({ width, height });
    // Starts from the bottom, so that the first row of the next page comes into sight only if the
    // list scrolls back up.
    await rows(page).last().scrollIntoViewIfNeeded();
    await enter(page, 'Next');
    await expect(rows(page).first()).toBeInViewport();
    const edit = rows(page).last().getByRole('button', { name: 'Edit' });
    await edit.press('Enter');
    // The first round checks the form as opened by Enter, the second as reopened by Forward. Each
    // ends on the form, which is why one more `goBack` follows the loop.
    for (const _ of [1, 2]) {
      await expect(page.getByRole('heading', { name: 'Edit Student' })).toBeInViewport();
      await page.goBack();
      await expect(edit).toBeFocused();
      await expect(edit).toBeInViewport();
      await page.goForward();
    }
    await page.goBack();
  }
});

test('a property that is opened again at once begins at its heading, not at the "Edit" of its map', async ({ portal }) => {
  const page = await portal('corporate@example.com', '/corporate/property');
  const edit = page.getByRole('link', { name: 'Edit Wattle House' });
  for (const _ of [1, 2]) {
    await edit.press('Enter');
    await page.getByRole('heading', { name: 'Wattle House' }).waitFor();
    await page.waitForTimeout(300); // The focus went there a moment later.
    // This check passes as soon as the focus is right, so without the pause above it would miss a
    // focus that moves away later.
    await expect(page.getByRole('heading', { name: 'Wattle House' })).toBeFocused();
    await enter(page, 'Cancel');
    await expect(edit).toBeFocused();
  }
});

test('Tab brings a whole text box into sight, and the buttons below a form are not cut off', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/corvanta_event#create');
  await page.getByRole('combobox', { name: 'Select an Image' }).press('Tab');
  await expect(page.getByRole('textbox', { name: 'Terms' })).toBeFocused();
  // A ratio of 1 asks for the whole box; by default a single visible pixel would do.
  await expect(page.getByRole('textbox', { name: 'Terms' })).toBeInViewport({ ratio: 1 });
  // Signs in as somebody else in the same tab, so `page` remains valid.
  await portal('corporate@example.com', '/corporate/property/edit/1');
  await expect(page.getByRole('button', { name: 'Update' })).toBeInViewport({ ratio: 1 });
});

test('Shift+Tab up a long list never leads behind the heading, which does not scroll', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/core_page');
  await rows(page).nth(20).getByRole('checkbox').focus();
  for (let steps = 0; steps < 60; steps++) {
    await page.keyboard.press('Shift+Tab');
    // The focus must stay inside the table during all sixty steps: for a control elsewhere
    // `closest` finds nothing and the evaluation throws.
    const depth = await page.locator(':focus').evaluate(control => {
      const heading = control.closest('table')!.querySelector('th')!;
      return heading.getBoundingClientRect().bottom - control.getBoundingClientRect().top;
    });
    // Allows an overlap of less than two pixels. A heading that ends at 120 over a control that
    // starts at 119 gives 1 and passes.
    expect(depth).toBeLessThan(2);
  }
});

test.describe('in the app', () => {
  test.use(phone);

  test('the first page after the sign-in has the focus', async ({ app }) => {
    const page = await app(null, 'corvanta_login_tile');
    await logIn(page, 'resident@example.com');
    await expectLoggedIn(page, 'resident@example.com');
    await expect(page.getByRole('heading', { name: /Mia$/ })).toBeFocused();
  });

  test('the first way back from a form leads to what opened it, also where the menu has an entry of that address', async ({ app }) => {
    const page = await app('resident@example.com', 'corvanta_student_profile_tile');
    const edit = page.getByRole('link', { name: 'Edit' });
    await edit.press('Enter');
    await expect(page.getByRole('heading', { name: 'Edit profile' })).toBeFocused();
    await enter(page, 'Back');
    await expect(edit).toBeVisible();
    await page.waitForTimeout(500); // The browser takes the focus away a moment later.
    await expect(edit).toBeFocused();

    await edit.press('Enter');
    await enter(page, 'Remove image');
    await page.getByRole('button', { name: 'No' }).click({ trial: true }); // A question takes no key before it can have been read.
    await enter(page, 'No');
    await enter(page, 'Back');
    await expect(edit).toBeFocused();
    // Changing the hash does not reload the document, so whatever the app remembers of the earlier
    // visits is still there when the menu leads to the profile.
    await page.evaluate(() => void (location.hash = 'core_app_page_tile/house-rules'));
    await enter(page, 'Menu');
    await page.getByRole('navigation', { name: 'Menu' }).getByRole('link', { name: 'Student profile' }).press('Enter');
    await edit.press('Enter');
    // Here "Edit" opens the form anew, so it must begin at its heading and not at a place
    // remembered from before.
    await expect(page.getByRole('heading', { name: 'Edit profile' })).toBeFocused();
  });

  test('the menu leads to the heading of a screen, and Back to what was pressed there', async ({ app }) => {
    const page = await app('resident@example.com', 'corvanta_home_tile');
    const follow = (name: string) => page.getByRole('link', { name, exact: true }).press('Enter');
    await enter(page, 'Quick Links');
    await page.getByRole('button', { name: 'Logout' }).focus();
    await follow('Events');
    await expect(page.getByRole('heading', { name: 'Event board' })).toBeFocused();
    await follow('Explore');
    await expect(page.getByRole('heading', { name: /Mia$/ })).toBeFocused();
    await follow('Events');
    // `last` picks one event where the board may show several; its "Attendees" button is what
    // "Close" has to lead back to.
    await page.getByRole('article').last().getByRole('button').press('Enter');
    await enter(page, 'Attendees');
    await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
    await enter(page, 'Close');
    await expect(page.getByRole('button', { name: 'Attendees' })).toBeFocused();
  });
});
