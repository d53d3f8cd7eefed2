/*
 * Puts tiles on newly made pages of the portal and checks that they work there: that they show
 * something, that their links and routes lead on, and that the way back ends on the same page.
 * makePage answers a slug, which becomes the address for the `portal` fixture or for page.goto;
 * `portal` also takes the email of the person, or null for a visitor. The first test takes its
 * list of tiles from the page editor and looks them up among the registered entities, so a newly
 * offered tile is covered without a change here.
 */
import type { Page } from '@playwright/test';
import '../src/entities';
import { allEntities } from '../src/lib/entity';
import { publishEvent } from './events';
import { expect, press, test } from './fixtures';
import { makePage } from './pages';

const resident = 'resident@example.com';
const main = (page: Page) => page.getByRole('main');
const title = (page: Page, name: string | RegExp) => main(page).getByRole('heading', { level: 1, name });

/** What a visitor sees of the tiles that work without a login. */
const openTiles: { [tile: string]: string } = {
  ConfirmationTile: 'Your account is confirmed',
  EventWidgetTile: 'FREE',
  LoginTile: 'Forgotten Password?',
  MainNavTile: 'Pelbrook',
  StudentStreamTile: 'REGISTER',
};

// Makes two tests. The key only completes the title; the email decides who is logged in and which
// text is expected.
for (const [person, email] of Object.entries({ visitor: null, resident })) {
  test(`the editor offers no tile that shows nothing, and the links of each other one lead a ${person} somewhere`, async ({
    portal,
    site,
  }) => {
    const page = await portal('admin@example.com', '/admin/pages');
    await main(page).getByRole('link', { name: 'House rules' }).click();
    await page.getByRole('button', { name: 'Add tile' }).first().click();
    const offers = page.getByRole('region', { name: 'Corvanta', exact: true }).getByRole('button');
    // allTextContents does not wait, and would answer an empty list before the offers are there.
    await offers.first().waitFor();
    const offered = await offers.allTextContents();
    // The editor shows labels without their last word: one such as "Login Tile" is compared as
    // "Login".
    const tiles = allEntities().filter(
      ({ featureName, tile, label }) => tile && featureName === 'Corvanta' && offered.includes(label.replace(/ Tile$/, '')),
    );
    // Fails when an offer matches no entity, which the loop below would otherwise pass over in
    // silence.
    expect(tiles).toHaveLength(offered.length);
    expect(offered).not.toContain('News feed');

    await portal(email);
    for (const { name, entityName } of tiles) {
      await page.goto(`/${await makePage(site, { [name]: {} })}`);
      // A resident must see any text at all. For a visitor, LoginTile has to show "Forgotten
      // Password?", while a tile missing from the table, such as StudentProfileTile, has to ask
      // for a login.
      const shown = email ? /\S/ : (openTiles[entityName] ?? 'Please sign in to see this.');
      await expect(main(page)).toContainText(shown, { useInnerText: true }); // Its settings are a text, too.
      // `all` does not wait either, so the text is awaited first. The requests share the cookies
      // of the page, and so are made as the same person.
      for (const link of await main(page).locator('a[href^="/"]').all()) {
        await expect(await page.request.get((await link.getAttribute('href'))!)).toBeOK();
      }
    }
  });
}

test('a server that knows no filters for pages leads to the same page', async ({ portal, site }) => {
  const page = await portal(resident, `/${await makePage(site, { 'Corvanta.StudentSettingsTile': {} })}`);
  // Cuts the query off before the request goes out, so the reply is the unfiltered list and the
  // right page has to be picked from it in the browser.
  await page.route('**/corepage/api?*', async route =>
    route.fulfill({ response: await route.fetch({ url: route.request().url().split('?')[0] }) }),
  );
  await press(page, 'Profile');
  await expect(title(page, /^Mia/)).toBeVisible();
});

test('a visitor signs in from a tile, and is back on its page', async ({ portal, site }) => {
  const slug = await makePage(site, { 'Corvanta.StudentProfileTile': {} });
  const page = await portal(null, `/${slug}`);
  await main(page).getByRole('button', { name: 'Sign in' }).click();
  // The login is handed the address to return to, with its slash written as %2F.
  await expect(page).toHaveURL(`/login?url=%2F${slug}`);
});

test.describe('a resident goes from tile to tile, each on its page, and back', () => {
  for (const [from, leads] of Object.entries({
    HomeTile: { Profile: /^Mia/, Settings: 'Settings', 'Resident ID': 'Resident ID' },
    StudentSettingsTile: { Profile: /^Mia/ },
    NotificationsStreamTile: { 'Market place': 'Market place' },
  })) {
    test(from, async ({ portal, site }) => {
      const address = `/${await makePage(site, { [`Corvanta.${from}`]: {} })}`;
      const page = await portal(resident, address);
      for (const [name, heading] of Object.entries(leads)) {
        // Inside the loop because the links are looked for anew after each return to the page.
        if (from === 'HomeTile') await page.getByRole('button', { name: /^Personal details/ }).click();
        await press(page, name);
        await expect(title(page, heading)).toBeAttached();
        // The Resident ID is left by its own button, the others by the browser; both ways must end
        // at the same address.
        if (name === 'Resident ID') await press(page, 'Close');
        else await page.goBack();
        await expect(page).toHaveURL(address);
      }
    });
  }
});

test('tiles that share a page lead to one another without leaving it', async ({ portal, site }) => {
  const address = `/${await makePage(site, { 'Corvanta.StudentSettingsTile': {}, 'Corvanta.StudentProfileTile': {} })}`;
  const page = await portal(resident, address);
  await main(page).getByRole('link', { name: 'Password' }).click();
  await expect(page.getByLabel('Confirm password')).toBeVisible();
  await press(page, 'Profile');
  await expect(title(page, /^Mia/)).toBeVisible();
  // Compares the path alone, so the tiles are free to change the hash.
  expect(new URL(page.url()).pathname).toBe(address);
});

test("the profile's forms and an event have their bar above them, with the way back", async ({ portal, site }) => {
  const page = await portal(resident, `/${await makePage(site, { 'Corvanta.StudentProfileTile': {} })}`);
  for (const name of ['Edit', 'Password']) {
    await main(page).getByRole('link', { name }).click();
    const [back, save] = [page.getByRole('button', { name: 'Back' }), page.getByRole('button', { name: 'Save' })];
    await expect(save).toBeVisible();
    const [left, right] = [(await back.boundingBox())!, (await save.boundingBox())!];
    // Compares the middles, not the tops, as the buttons may differ in height: 10 + 40 / 2 and 18
    // + 24 / 2 are both 30.
    expect(Math.abs(left.y + left.height / 2 - right.y - right.height / 2)).toBeLessThan(2);
    await back.click();
    await expect(title(page, /^Mia/)).toBeVisible();
  }

  const { id, name } = await publishEvent(site);
  const board = await makePage(site, { 'Corvanta.StudentStreamTile': {} });
  for (const route of [`event/${id}`, `event/${id}/attendees`]) {
    await page.goto(`/${board}#${route}`);
    await expect(main(page)).toContainText(name);
    await press(page, 'Close');
    await expect(title(page, 'Event board')).toBeAttached();
  }
});

test('a notice leads a resident to its event', async ({ portal, site }) => {
  const { id: event_id, name, property_id } = await publishEvent(site);
  const admin = await site.as('admin@example.com');
  const posts = '/admin/corvanta/corvantapost/api';
  // Borrows the picture of a post that is already there. Without one, `find` answers undefined and
  // this line throws.
  const { feature_image } = (await admin('GET', posts)).find((post: { feature_image: unknown }) => post.feature_image);
  await admin('POST', posts, {
    title: `Come to ${name}`,
    type: 'notice',
    show_title: 1,
    is_published: 1,
    feature_image,
    event_id,
    propertys: [property_id],
  });
  const page = await portal(resident, `/${await makePage(site, { 'Corvanta.MarketPlaceTile': {} })}`);
  await page.getByRole('article').filter({ hasText: name }).getByRole('button', { name: 'Go To Event' }).click();
  await expect(page.getByRole('heading', { name, exact: true })).toBeVisible();
});

test("the main navigation answers a portfolio's route with its events", async ({ portal, site }) => {
  const page = await portal('corporate@example.com', `/${await makePage(site, { 'Corvanta.MainNavTile': {} })}#corporate/portfolio/1`);
  await expect(page).toHaveURL('/events/corporate/portfolio/1');
  await expect(page.getByRole('heading', { name: 'Event Calendar' })).toBeVisible();
});

test('a link to a part of a long text leads there, and no tile below answers it', async ({ portal, site }) => {
  // Sixty paragraphs push the heading out of view, so that seeing it proves the jump.
  const html = `<p><a href="#laundry">Laundry</a></p>${'<p>About the house.</p>'.repeat(60)}<h2 id="laundry">In the cellar</h2>`;
  const page = await portal(resident, `/${await makePage(site, { HtmlTile: { html }, 'Corvanta.StudentStreamTile': {} })}`);
  const board = title(page, 'Event board');
  // Marks the element itself. Had the tile drawn itself again in answer to the hash, a new heading
  // without the mark would stand there at the end.
  await board.evaluate(heading => heading.setAttribute('data-same', ''));
  await page.getByRole('link', { name: 'Laundry' }).click();
  await expect(page.getByRole('heading', { name: 'In the cellar' })).toBeInViewport();
  await expect(page.getByRole('banner')).toBeInViewport({ ratio: 1 }); // The window itself does not scroll.
  await page.goBack();
  await expect(page).not.toHaveURL(/#/);
  await expect(board).toHaveAttribute('data-same');
  await expect(board).not.toBeFocused();
});

test('what a text leaves open ends with its tile', async ({ portal, site }) => {
  const page = await portal(null);
  // Each text would spill into what follows: an open comment, textarea or template swallows it, an
  // open link wraps it, and surplus closing tags break out of the surrounding boxes.
  for (const html of [
    '<!-- Closed in May',
    '<p>Write to <a href="/contact"><b>us',
    '<iframe src="/contact">',
    '<textarea>',
    '<table><tr><td>Closed in May',
    'Back soon</div></div><template>',
  ]) {
    await page.goto(`/${await makePage(site, { HtmlTile: { html }, TranslateTile: {} })}`);
    // The text is passed as the message, so a failure tells which one it was.
    await expect(main(page).getByText('Language'), html).toBeVisible();
    // Catches the open `<a>` of the second text, which would leave the next tile visible but make
    // it part of the link.
    await expect(main(page).getByRole('link', { name: 'Language' }), html).toHaveCount(0);
  }
});
