/*
 * Follows a resident, and a visitor without an account, through the app: home, event board,
 * notices, menu and sign-out. The first group runs on both a phone and a desktop, the second on a
 * phone, and the last test looks at the same board as a tile on a portal page. Tests that need an
 * event publish their own and find its card by the name they get back, so they do not depend on
 * what else the board holds. Lost connections and failing requests are staged in the browser, by
 * setting the context offline or by routes that abort, hold or replace an answer.
 */
import type { Page } from '@playwright/test';
import { board, button, cardOf, open, publishEvent } from './events';
import { comeBack, desktop, expect, phone, press, test } from './fixtures';
import { logIn } from './login';
import { makePage } from './pages';

const resident = 'resident@example.com';

for (const [size, device] of Object.entries({ phone, desktop })) {
  test.describe(size, () => {
    test.use(device);

    test('a resident goes from home to the board, books a free place and gives it back', async ({ app, site }) => {
      // With a single ticket the resident's own booking fills the event, so "Get Tickets" can come
      // back only if giving up the place really frees it.
      const { name } = await publishEvent(site, { ticket_count: 1 });
      const page = await app(resident);
      await expect(page.getByRole('heading', { name: /^Good \w+, Mia$/ })).toBeVisible();
      await tab(page, 'Events').click();
      const card = await open(page, name);
      // The tags are expected as visible text: markup in a description is shown, not rendered.
      await expect(card).toContainText('Bring <b>a mug</b>.');

      await button(card, 'Get Tickets').click();
      await press(page, 'Agree To Waiver');
      await expect(page.getByRole('main').getByRole('listitem')).toHaveText([/Mia\s+Wattle House/]);
      await press(page, 'Close');
      await expect(button(card, 'Going')).toBeInViewport();

      await button(card, 'Remove me from this event').click();
      await expect(page.getByRole('dialog')).toContainText('There are no refunds available');
      // "No" has to leave the booking in place, otherwise the button pressed next would be gone.
      await press(page, 'No');
      await button(card, 'Remove me from this event').click();
      await press(page, 'Yes');
      // The only place was hers: the event is not full any more.
      await expect(button(card, 'Get Tickets')).toBeVisible();
      // The button that was pressed disappears with the booking. Focus has to land on the card, or
      // a keyboard user would start again at the top of the page.
      await expect(page.getByRole('article', { name })).toBeFocused();
      await button(card, 'Attendees').click();
      await expect(page.getByText('No Attendees, be the first!')).toBeVisible();
    });

    test('without a connection the board says so, and who goes is asked again after it; whoever is known by then stays', async ({
      app,
      context,
    }) => {
      const page = await app(resident, board);
      const message = page.getByRole('alert');
      await expect(cardOf(page, 'Rooftop film night')).toBeVisible();
      await context.setOffline(true);
      const card = await open(page, 'Rooftop film night');
      await expect(message).toContainText('You are offline');
      await button(message, 'Dismiss').click();
      // The first message was dismissed, so the second one can come only from this attempt to
      // book.
      await button(card, 'Get Tickets').click();
      await expect(message).toContainText('You are offline');
      await context.setOffline(false);
      // This is the first time the attendees are asked for with a connection. The answer has to be
      // there before the next step cuts the connection again.
      await button(card, 'Attendees').click();
      const attendee = page.getByRole('main').getByRole('listitem').first();
      await expect(attendee).toContainText('Wattle House');
      await context.setOffline(true);
      // Closing and reopening twice offline shows that the known attendees survive more than one
      // round.
      for (const _ of ['once', 'again']) {
        await press(page, 'Close');
        await button(card, 'Attendees').click();
      }
      await expect(attendee).toContainText('Wattle House');
    });

    test('a resident joins a waiting list and leaves it', async ({ app, site }) => {
      // No tickets but a waiting list: the card offers "Join Waitlist" instead of a booking.
      const { name, id } = await publishEvent(site, { ticket_count: 0, has_waitlist: 1 });
      const page = await app(resident, board);
      const card = await open(page, name);
      await button(card, 'Join Waitlist').click();
      await expect(button(card, 'In Waitlist')).toBeDisabled();
      await expect(card).toContainText('goes to whoever books it first');
      // The button with the event's name folds the card. The state then has to be readable on the
      // closed card, and also in the description that a screen reader gets for that button.
      await button(card, name).click();
      await expect(card.locator('.state')).toHaveText('In Waitlist');
      await expect(button(card, name)).toHaveAccessibleDescription(/, In Waitlist$/);

      // Opens the app anew at the event's own address. Locators are looked up at each use, so card
      // and page still serve after it.
      await app(resident, `${board}/${id}`);
      await button(card, 'Leave Waitlist').click();
      await expect(button(card, 'Join Waitlist')).toBeVisible();
      await press(page, 'Close');
      await expect(page.getByRole('banner')).toContainText('EVENT BOARD');
      await expect(card.locator('.state')).toHaveText('Waitlist Open');
    });

    test('a visitor finds the events of a region, and the way to sign in', async ({ app, site }) => {
      const { name } = await publishEvent(site);
      const page = await app(null);
      const [location, properties] = [page.getByLabel('Location'), page.getByRole('navigation', { name: 'Properties' })];
      await expect(cardOf(page, name)).toBeVisible();
      await expect(properties).toBeHidden();
      await expect(tab(page, 'Events')).toBeHidden();

      // The event belongs to Wattle House in Tallow Bay. Choosing Kingsmere therefore has to
      // remove its card, and choosing Tallow Bay has to bring it back.
      await location.selectOption('Kingsmere');
      await expect(properties).toContainText('Ironbark Tower');
      await expect(cardOf(page, name)).toHaveCount(0);
      await location.selectOption('Tallow Bay');
      await expect(properties.getByRole('link', { name: 'Wattle House' })).toHaveAttribute('href', /^https:/);
      const card = await open(page, name);
      await expect(card).toContainText('Kitchen, Wattle House');
      // An open card of a resident has buttons for the title, for booking and for the attendees. A
      // visitor gets a single one.
      await expect(card.getByRole('button')).toHaveCount(1);
      await page.getByRole('article').last().scrollIntoViewIfNeeded();
      // Scrolled down to the last event, the choice of location must still be in view.
      await expect(location).toBeInViewport();

      await press(page, 'REGISTER');
      await expect(page.getByRole('dialog')).toContainText('only for eligible Pelbrook residents');
      await press(page, 'OK');
      await press(page, 'LOGIN');
      await logIn(page, resident);
      await expect(page.getByRole('heading', { name: /Mia$/ })).toBeVisible();
    });
  });
}

test.describe('phone', () => {
  test.use(phone);

  test('the board is there at once on coming back, also offline, and asks once for what is new', async ({ app, site, page }) => {
    const asked: string[] = [];
    // Collects the board's requests for recent events. It listens before the app opens, so that
    // the very first one is counted too.
    page.on('request', request => /corvantaevent\/api.*recent/.test(request.url()) && asked.push(request.url()));
    await app(resident, board);
    await expect(page.getByRole('article').first()).toBeVisible();
    await tab(page, 'Explore').click();
    await expect(page.getByRole('heading', { name: /Mia$/ })).toBeVisible();
    expect(asked).toHaveLength(1);

    const { name } = await publishEvent(site);
    let answer!: () => void;
    // The executor runs at once, so answer is set before it is called below. Until then the route
    // holds back the board's requests.
    const mayAnswer = new Promise<void>(resolve => {
      answer = resolve;
    });
    await page.route(/corvantaevent\/api/, route => mayAnswer.then(() => route.continue()));
    await tab(page, 'Events').click();
    // The answer is still held here, so these events can come only from what the app has kept. The
    // new event appears after answer() lets the request through, and the count of two shows that
    // coming back asked once.
    await expect(page.getByRole('article').first()).toBeVisible();
    answer();
    await expect(cardOf(page, name)).toBeVisible();
    expect(asked).toHaveLength(2);

    const later = await publishEvent(site);
    await comeBack(page);
    await expect(cardOf(page, later.name)).toBeVisible();

    await page.context().setOffline(true);
    await expect(page.getByRole('img', { name: 'Offline' })).toBeVisible();
    await tab(page, 'Explore').click();
    await tab(page, 'Events').click();
    await expect(cardOf(page, name)).toBeVisible();

    // Published while the phone is offline. The card has to appear on reconnecting, without a tap
    // or a reload.
    const latest = await publishEvent(site);
    await page.context().setOffline(false);
    await expect(cardOf(page, latest.name)).toBeVisible();
  });

  test('offline, a tab that was never opened says so and leaves the way to the others', async ({ app, context }) => {
    // With its image aborted the logo stays transparent, which tells a picture that failed from
    // one that arrived.
    await context.route('**/site/img/**', route => route.abort());
    const page = await app(resident);
    const logo = page.locator('.hero img');
    await expect(logo).toHaveCSS('opacity', '0');
    await context.setOffline(true);
    await tab(page, 'Notices').click();
    await expect(page.getByRole('alert')).toContainText('You are offline');
    await tab(page, 'Explore').click();
    await expect(logo).toHaveCSS('opacity', '0');
    await tab(page, 'Notices').click();
    await expect(page.getByRole('alert')).toContainText('You are offline');
    // The image route has to go before the connection returns, otherwise the logo would fail
    // again. The notices then load by themselves, and the logo on the next visit to Explore.
    await context.unrouteAll();
    await context.setOffline(false);
    await expect(page.getByText('No notifications')).toBeVisible();
    await tab(page, 'Explore').click();
    await expect(logo).toHaveCSS('opacity', '1');
  });

  test('a failed request signs nobody out, changes no card, and can be tried again', async ({ app, site, page }) => {
    const { name } = await publishEvent(site, { ticket_count: 0, has_waitlist: 1 });
    await page.route(/corvantaevent\/api/, route => route.abort());
    await app(resident, board);
    await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
    await page.unroute(/corvantaevent\/api/);
    await press(page, 'Try again');

    const card = await open(page, name);
    // Refuses one request and lets the next pass, so the same button works the second time. That
    // it can still be pressed shows that the refusal left the card as it was.
    await page.route(/joinWaitlist/, route => route.fulfill({ status: 422, json: { message: 'Not just now.' } }), { times: 1 });
    await button(card, 'Join Waitlist').click();
    await expect(page.getByRole('alert').filter({ hasText: 'Not just now.' })).toBeVisible();
    await button(card, 'Join Waitlist').click();
    await expect(button(card, 'In Waitlist')).toBeVisible();
  });

  test('the app starts in the colour of the house before any answer, until its resident signs out', async ({ app, page }) => {
    // Reads the inline custom property on the root element, which is an empty string while no
    // colour is set.
    const colour = () => page.evaluate(() => document.documentElement.style.getPropertyValue('--brand'));
    await app(resident);
    await expect(tab(page, 'Notices')).toBeVisible();
    const ofHouse = await colour();
    // The resident's data cannot arrive after the reload, so an equal colour has to come from what
    // the browser kept. After signing out it must differ, or the next person would see the house
    // of the last one.
    await page.route(/corvantastudent\/api/, route => route.abort());
    await page.reload();
    await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
    expect(await colour()).toBe(ofHouse);
    await page.unrouteAll();
    await press(page, 'Try again');
    await press(page, 'Logout');
    await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
    expect(await colour()).not.toBe(ofHouse);
  });

  test('home leads to the links of the property, to the side menu and out', async ({ app, context }) => {
    // Set on the context and not on the page, because the links open pages of their own, which a
    // route of this page would not cover.
    await context.route(/example\.org/, route => route.fulfill({ body: 'Outside' }));
    const page = await app(resident);
    const opens = async (name: string) => {
      // The wait starts together with the press. Started after it, it could miss a page that opens
      // quickly.
      const [outside] = await Promise.all([context.waitForEvent('page'), press(page, name)]);
      await outside.waitForURL(/example\.org/);
      return outside.url();
    };
    await press(page, 'Around the house');
    expect(await opens('Laundry')).toBe('https://example.org/live/wattle-house/laundry');
    expect(await opens('My Community')).toBe('https://community.example.org/');

    await press(page, 'Menu');
    const menu = page.getByRole('dialog', { name: 'Menu' });
    await expect(menu.getByRole('link', { name: 'SOS' })).toHaveAttribute('href', 'tel:0491570006');
    await button(menu, 'Mia Reed').click();
    await expect(page).toHaveURL(/#corvanta_student_id_card_tile$/);
    await expect(menu).toBeHidden();

    await page.goBack();
    await press(page, 'Logout');
    await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
  });
});

test('on a page of the portal the tile shows a visitor the public events, and leads them back to the one that they were sent', async ({
  portal,
  site,
}) => {
  const { id, name } = await publishEvent(site);
  const address = `/${await makePage(site, { 'Corvanta.StudentStreamTile': {} })}`;
  const page = await portal(null, address);
  await expect(cardOf(page, name)).toBeVisible();
  // A ratio of 1 asks for the whole control to be in view, not just an edge of it.
  await expect(page.getByLabel('Location')).toBeInViewport({ ratio: 1 });
  await press(page, 'LOGIN');
  await expect(page).toHaveURL(/\/login\?url=/);

  // The event stands in the fragment, which browsers do not send to a server. The page has to
  // carry it through the login itself, and the last line checks that it comes back whole.
  await page.goto(`${address}#event/${id}`);
  await page.getByRole('link', { name: 'Sign in' }).click();
  await logIn(page, resident);
  await expect(page).toHaveURL(`${address}#event/${id}`);
});

/**
 * A const below its uses works because the test bodies run after the module has loaded. A call
 * while the tests are still being declared would throw.
 */
const tab = (page: Page, name: string) => page.getByRole('navigation', { name: 'Main' }).getByRole('link', { name });
