/*
 * Checks that pages stay readable and within reach with enlarged text, narrow windows, forced
 * colours, darkened pages and a notch. The tests set such a condition, open a page and wait for
 * something visible on it, and then measure. Two helpers at the end do most of the measuring: they
 * run inside the page and return the words or elements that fail, so a check against an empty list
 * also names the culprits. They do not wait by themselves, and a page that is still blank would
 * pass.
 */
import type { Page } from '@playwright/test';
import { dayOf } from '../src/lib/entity/dates';
import { newRoomChange, startCheckIn } from './documents';
import { publishEvent } from './events';
import { enlargeText, expect, phone, press, test } from './fixtures';
import { admit } from './residents';

test("at 320 pixels and in the system's own colours, an event's tabs and commands can be seen and reached", async ({ portal }) => {
  const page = await portal('corporate@example.com', '/events/corporate/property/1');
  await page.setViewportSize({ width: 320, height: 640 });
  await page.emulateMedia({ forcedColors: 'active' });
  await page.getByRole('button', { name: 'list', exact: true }).click();
  await page
    .getByRole('button', { name: /Clothes swap|film night/ }) // The swap of four days ago may stand in the month before.
    .first()
    .click();
  await page.getByRole('tab', { name: 'Attendees' }).click();
  await expect(page.getByRole('button', { name: /^Check/ }).first()).toBeVisible();
  expect(await outOfReach(page)).toEqual([]);

  // Asks only that the chosen tab differs from another one, because the actual colours are up to
  // the system.
  const ground = (name: string) => page.getByRole('tab', { name }).evaluate(tab => getComputedStyle(tab).backgroundColor);
  expect(await ground('Attendees')).not.toBe(await ground('Details'));
});

test('with text of twice the size, a wide screen shows the page, not only the portfolios', async ({ portal, page }) => {
  // Set before the page is opened, so it is laid out with large text from the start.
  await enlargeText(page);
  await portal('corporate@example.com', '/corporate/property');
  await expect(page.getByRole('searchbox')).toBeInViewport();
  await expect(page.getByRole('button', { name: 'Portfolios', exact: true })).toBeInViewport();
});

test("in the system's own colours, arrow keys show which choice of a list they have reached", async ({ portal, page }) => {
  await page.emulateMedia({ forcedColors: 'active' });
  await portal(null, '/gallery#choices');
  await page.getByPlaceholder('Find a board').press('ArrowDown'); // Opens the list.
  await page.keyboard.press('ArrowDown');
  const edge = (name: string) => page.getByRole('option', { name }).evaluate(option => getComputedStyle(option).outlineStyle);
  // Repairs is read once as the example of an option not reached. Welcome week is polled, since
  // its outline may come a moment after the key.
  await expect.poll(() => edge('Welcome week')).not.toBe(await edge('Repairs'));
});

test('whoever signs sees their ink where the browser darkens its pages', async ({ portal, page }) => {
  await portal(null, '/gallery#drawing');
  const paper = async () => {
    const { x, y } = (await page.locator('.sigPad.signing').boundingBox())!;
    // A square of 40 pixels, starting 20 pixels inside the pad, so its border stays out of the
    // picture.
    return page.screenshot({ clip: { x: x + 20, y: y + 20, width: 40, height: 40 } });
  };
  const white = await paper();
  await page.emulateMedia({ colorScheme: 'dark' });
  const browser = await page.context().newCDPSession(page);
  // Emulating a dark scheme only tells the page what is preferred. This makes the browser darken
  // the page itself, and the paper must still match the earlier picture byte for byte.
  await browser.send('Emulation.setAutoDarkModeOverride', { enabled: true });
  expect((await paper()).equals(white)).toBe(true);
});

test.describe('with text of twice the size', () => {
  test.use(phone);
  test.beforeEach(({ page }) => enlargeText(page));

  // Who is signed in, with null for nobody, then the route, and a text that proves the page has
  // arrived. "as const" keeps the rows as tuples, so each part has its own type.
  for (const [who, route, shows] of [
    [null, '', 'LOGIN'],
    ['resident@example.com', '', 'Personal details'],
    ['resident@example.com', 'corvanta_student_stream_tile', 'Rooftop film night'],
    ['resident@example.com', 'corvanta_student_profile_tile/edit', 'First name'],
    ['staff@example.com', 'examples_board_tile', 'Repairs'],
  ] as const) {
    test(`everything to press stays on the phone: ${shows}`, async ({ app, page }) => {
      await app(who, route);
      await expect(page.getByText(shows).first()).toBeVisible();
      expect(await outOfReach(page)).toEqual([]);
      // Measured a second time without reloading, so the page must also adapt when the window
      // shrinks.
      await page.setViewportSize({ width: 320, height: 640 });
      expect(await outOfReach(page)).toEqual([]);
    });
  }

  test('the longest greeting keeps its words whole on a small phone', async ({ app, page }) => {
    await page.setViewportSize({ width: 320, height: 640 });
    // Sets the clock to the afternoon before the app starts. Otherwise the greeting would depend
    // on the hour at which the test runs.
    await page.clock.setFixedTime(new Date().setHours(14));
    await app('resident@example.com', '');
    expect(await page.getByRole('heading', { name: 'Good afternoon, Mia' }).evaluate(brokenWords)).toEqual([]);
  });

  test('an open event keeps its words whole on a small phone', async ({ app, page }) => {
    await page.setViewportSize({ width: 320, height: 640 });
    await app('resident@example.com', 'corvanta_student_stream_tile');
    const event = page.getByRole('article').first();
    await event.getByRole('button').first().click();
    // Waits until the event has opened, or only the closed card would be examined.
    await expect(event.getByText('Start', { exact: true })).toBeVisible();
    expect(await event.evaluate(brokenWords)).toEqual([]);
  });

  test('staff can read whom a list of residents names', async ({ portal, page }) => {
    for (const list of ['residents', 'registration', 'sign-in']) {
      await portal('staff@example.com', `/residents/pelbrook-staff/property/1/${list}`);
      const name = page.locator('.name .clipped', { hasText: 'Charlie' }).first();
      // A name that is cut off is wider than its box: 130 pixels of text in a box of 120 gives 10,
      // which fails.
      expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBeLessThanOrEqual(0);
    }
  });

  test('staff at the door can read who is on the list, and what they have answered', async ({ portal, page, site }) => {
    // Other journeys open the first event that residents see.
    const event = await publishEvent(site, { start: `${dayOf()} 23:00:00`, end: `${dayOf()} 23:30:00`, is_published: 0 });
    const { id: student_id } = await admit(site, 'Early');
    const admin = await site.as('admin@example.com');
    await admin('POST', '/admin/corvanta/corvantastudentevent/api', { event_id: event.id, student_id, custom_answer: 'Peanuts' });
    await portal('corporate@example.com', '/events/corporate/property/1');
    await press(page, 'list');
    await page.locator('.ec-event', { hasText: event.name }).click();
    await page.getByRole('tab', { name: 'Attendees' }).click();
    const guest = page.getByRole('button', { name: /Ticket\(s\) Purchased/ });
    await expect(guest).toBeInViewport({ ratio: 0.5 });
    await guest.click();
    const row = page.locator('.attendee');
    // Any white space may stand between the answer and "Remove", so they may also be on separate
    // lines.
    await expect(row).toContainText(/Answer: Peanuts\s+Remove/);
    expect(await row.evaluate(brokenWords)).toEqual([]);
  });

  test("a visitor can read the site's menu", async ({ portal, page }) => {
    await portal(null);
    await press(page, 'Menu');
    // A ratio of 1 asks for the whole link to be in view, not just an edge of it.
    await expect(page.getByRole('link', { name: 'House rules' })).toBeInViewport({ ratio: 1 });
  });

  test("the portal's messages keep their words whole", async ({ portal }) => {
    const page = await portal('staff@example.com', '/residents/pelbrook-staff/property/1/registration');
    await page.getByRole('button', { name: 'Re-invite' }).first().press('Enter');
    const message = page.getByRole('status').filter({ hasText: 'Cannot send activation email' });
    await expect(message).toBeInViewport({ ratio: 1 });
    expect(await message.evaluate(brokenWords)).toEqual([]);
  });

  test("a document's questions have a small phone to themselves, and its buttons come after them", async ({ app, page, site }) => {
    await page.setViewportSize({ width: 320, height: 640 });
    const { route } = await newRoomChange(site);
    await app('resident@example.com', `examples_room_change_documents_tile/${route}`);
    await startCheckIn(page);
    await expect(page.getByRole('button', { name: 'Next >>' })).not.toBeInViewport();
  });
});

test.describe('on a phone that lies on its side', () => {
  // The later viewport replaces the one from phone, if it has one, and the other settings stay.
  test.use({ ...phone, viewport: { width: 844, height: 390 } });

  test('the notch covers nothing', async ({ app, page }) => {
    const settings = await page.context().newCDPSession(page);
    // Playwright's types do not know it yet.
    await settings.send('Emulation.setSafeAreaInsetsOverride' as never, { insets: { left: 47, right: 47 } } as never);
    await app('resident@example.com', 'corvanta_student_stream_tile');
    // With insets of 47 pixels on both sides, nothing checked here may begin further left than 47.
    for (const part of [page.getByRole('article').first(), page.getByRole('banner').getByRole('button').first()])
      await expect.poll(async () => (await part.boundingBox())?.x).toBeGreaterThanOrEqual(47);
  });
});

/** Words that go on in another line. */
function brokenWords(within: Element) {
  // Runs in the browser, so it can use nothing from this module. It visits the text nodes one by
  // one, and a word spread over two nodes is therefore examined in pieces.
  const texts = document.createTreeWalker(within, NodeFilter.SHOW_TEXT);
  const broken: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // A word is a run of letters, digits or underscores. "Re-invite" counts as two, so a line may
    // end at its hyphen.
    for (const { 0: word, index } of text.data.matchAll(/\w+/g)) {
      const range = new Range();
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      // A range has one rectangle per line it touches. A word with pieces at heights 100 and 130
      // has two different tops and is reported, while several rectangles at the same height are
      // fine.
      if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) broken.push(word);
    }
  }
  return broken;
}

/** What stands beyond the sides of the window, unless it is in a strip that scrolls there. */
const outOfReach = (page: Page) =>
  page.locator('button:visible, a:visible, input:visible').evaluateAll(all =>
    all
      .filter(element => {
        const { left, right, width } = element.getBoundingClientRect();
        // Leaves out elements no wider than a pixel and allows a pixel of rounding. In a window of
        // 320, a right edge at 321 passes and one at 322 is reported, unless the element is inside
        // one of the strips named below.
        return (
          width > 1 &&
          (left < -1 || right > innerWidth + 1) &&
          !element.closest('[role=tablist], .portal-bar nav, .status-tabs, .table-frame')
        );
      })
      .map(element => element.outerHTML.slice(0, 200)),
  );
