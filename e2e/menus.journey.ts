/*
 * Builds and rearranges nested menus in the browser, then looks at the result as a visitor, on a
 * phone and in the administration. tree turns the links on screen into paths, and polling it
 * against a whole list checks order and nesting together. The first test is one long chain in
 * which each step starts from the menu the last one left, including steps that the server refuses
 * or that happen offline and must change nothing.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, phone, test } from './fixtures';
import { makePage } from './pages';

const admin = 'admin@example.com';
/**
 * Exact, because Playwright otherwise accepts part of a name in any case, and "Menu" would also
 * find "All menus".
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });

/** The tree on screen, as "Parent>Child". A link may be taken out while it is read: whoever polls reads again. */
const tree = (page: Page) =>
  page.locator('.menu-builder-link b').evaluateAll(names =>
    names.map(name => {
      const path = [];
      // Climbs from the link's own item to the outermost, putting each name in front: Trap gives
      // ["Trap"], then ["Rooms", "Trap"]. The climb goes on from parentElement, as closest starts
      // with the element itself and would never leave the item. querySelector takes the first b,
      // which is the item's own name and not that of a child.
      for (let item = name.closest('li'); item; item = item.parentElement?.closest('li') ?? null)
        path.unshift(item.querySelector('b')!.textContent);
      return path.join('>');
    }),
  );

test('a nested menu is arranged by pointer and by keyboard, and visitors get it', async ({ portal, site }) => {
  const slug = await makePage(site, { SupermenuTile: {} });
  // Sorted by id, the last menu is the one just made.
  const { id } = (await (await site.as(admin))('GET', '/admin/core/coresupermenutile/api?sort=id')).at(-1);
  const page = await portal(admin, '/menus');
  // The caret and the blank after the id keep the match to whole numbers: with id 4, the row of 41
  // is passed over.
  const configure = () => button(page.getByRole('row', { name: new RegExp(`^${id} `) }), 'Configure').click();
  const shows = (...lines: string[]) => expect.poll(() => tree(page)).toEqual(lines);
  const [dialog, box] = [page.getByRole('dialog'), (name: string) => page.getByRole('checkbox', { name, exact: true })];
  await configure();

  await box('Rooms').click();
  await expect(dialog.getByLabel('URL')).not.toBeEditable();
  await button(dialog, 'Cancel').click();
  await expect(box('Rooms')).not.toBeChecked();
  for (const name of ['Rooms', 'Contact']) {
    await box(name).click();
    await button(dialog, 'Save').click();
    await expect(box(name)).toBeChecked();
  }

  await button(page, 'Add a link').click();
  await dialog.getByLabel('Text/Name').fill('Trap');
  await dialog.getByLabel('URL').fill('javascript:alert(1)');
  // Fails the next request to the address and then steps aside, so that the same action can be
  // repeated and succeed.
  const refuse = (address: string) =>
    page.route(address, route => route.fulfill({ status: 500, json: { message: 'Not saved' } }), { times: 1 });
  await refuse(`**/coresupermenutile/api/${id}`);
  await button(dialog, 'Save').click();
  await expect(page.getByText('Not saved')).toBeVisible();
  await shows('Rooms', 'Contact');
  await button(dialog, 'Save').click();
  await shows('Rooms', 'Contact', 'Trap');

  const under = page.locator('li', { has: button(page, 'Move Rooms') }).locator('> ul');
  const { x, y, height } = (await under.boundingBox())!;
  await expect(button(page, 'Move Trap')).toHaveAttribute('aria-roledescription');
  await button(page, 'Move Trap').hover();
  await page.mouse.down();
  // Aims 40 pixels into the list under Rooms and half way down it. The move is split into 8 steps
  // because dragging follows the pointer's movements, and the placeholder has to show before the
  // button is let go.
  await page.mouse.move(x + 40, y + height / 2, { steps: 8 });
  await expect(under.locator('.veska-supermenubuilder-child_links-placeholder')).toBeAttached();
  await page.mouse.up();
  await shows('Rooms', 'Rooms>Trap', 'Contact');

  await button(page, 'Move Contact').focus();
  // The two steps right and the two left cancel out, and ArrowUp takes Contact from place 2 to
  // place 1. The keys go to whatever has the focus, so Contact's button must keep it each time the
  // tree changes.
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowLeft', 'ArrowLeft', 'ArrowUp']) await page.keyboard.press(key);
  await shows('Contact', 'Rooms', 'Rooms>Trap');
  await expect(page.getByRole('status').filter({ hasText: 'Contact: top level, place 1' })).toBeAttached();
  const hidden = page.waitForResponse(response => response.request().postDataJSON()?.is_active === false);
  await box('Contact').uncheck();
  await hidden;

  // Adding a link was saved through its menu; a move is saved at the link's own address, so that
  // is the one to refuse here.
  await refuse('**/coresupermenulink/api/*');
  await button(page, 'Move Trap').press('ArrowLeft');
  await expect(page.getByText('Not saved')).toBeVisible();
  await shows('Contact', 'Rooms', 'Rooms>Trap');
  await page.context().setOffline(true);
  await button(page, 'Move Trap').press('ArrowLeft');
  await expect(page.getByText('You are offline')).toBeVisible();
  await shows('Contact', 'Rooms', 'Rooms>Trap');
  // click and not check, since check fails when the box does not end up checked, and offline it
  // must stay as it was.
  await box('Contact').click();
  await expect(box('Contact')).not.toBeChecked();
  await page.context().setOffline(false);

  await portal(null, `/${slug}`);
  const menu = page.getByRole('main').getByRole('navigation', { name: 'Menu' });
  await button(menu, 'More under Rooms').click();
  await expect(menu.getByText('Trap')).toBeVisible();
  // Contact was switched off and is missing altogether, while Trap, with its javascript: address,
  // is shown as plain text. That leaves Rooms as the one link.
  await expect(menu.getByRole('link')).toHaveText(['Rooms']);

  const { id: pageId } = await (await site.as(admin))('GET', `/admin/core/corepage/api/0?CorePage_slug=${slug}`);
  await portal(admin, `/admin/pages/page/${pageId}`);
  // The copied page must get links of its own. Rooms is deleted from the first menu below, and
  // Trap goes with it, yet the last menu in the list still has to show all three.
  await page.getByRole('button', { name: 'Duplicate' }).click();
  await expect(page.locator('.placed-tile')).toHaveCount(2);
  await page.goto('/menus');
  await configure();
  await button(page, 'Delete Rooms').click();
  await button(page, 'Yes').click();
  await shows('Contact');
  await button(page, 'All menus').click();
  await button(page, 'Configure').last().click();
  await shows('Contact', 'Rooms', 'Rooms>Trap');
  await button(page, 'Delete Trap').click();
  await button(page, 'Yes').click();
  await shows('Contact', 'Rooms');
  // The button that had the focus went with Trap, so a neighbour has to take it, or somebody using
  // the keyboard would lose their place.
  await expect(button(page, 'Move Rooms')).toBeFocused();
});

test('a page that has moved since the menus were opened is linked where it is now', async ({ portal, site }) => {
  const request = await site.as(admin);
  const address = '/admin/core/corepage/api';
  const { id } = await request('POST', address, { name: 'Lost keys', slug: 'lost-keys', show: 0 });
  const page = await portal(admin, '/menus');
  await button(page, 'Configure').first().click();
  const box = page.getByRole('checkbox', { name: 'Lost keys' });
  await expect(box).toBeVisible();
  // Changed while the builder stands open with the page already listed, so the dialog has to fetch
  // the address anew to show the right one.
  await request('PUT', `${address}/${id}`, { slug: 'found-keys' });
  await box.click();
  await expect(page.getByRole('dialog').getByLabel('URL')).toHaveValue('/found-keys');
  await request('DELETE', `${address}/${id}`);
});

test.describe('on a phone', () => {
  test.use(phone);

  test("the site's menu folds behind a button, and leads to every page", async ({ portal }) => {
    const page = await portal(null, '/');
    const bar = page.getByRole('banner');
    await expect(bar.getByRole('link', { name: 'Rooms' })).toBeHidden();
    await button(bar, 'Menu').tap();
    // With the menu open the document may be no wider than the screen, or the page would scroll
    // sideways.
    await expect(page.locator('html')).toHaveJSProperty('scrollWidth', phone.viewport.width);
    await expect(bar.getByRole('link', { name: 'The app' })).toBeInViewport({ ratio: 1 });
    await button(bar, 'More under Contact').tap();
    await expect(bar.getByRole('link', { name: 'Write to reception' })).toBeInViewport({ ratio: 1 });
    await bar.getByRole('link', { name: 'Rooms' }).tap();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Rooms');
  });
});

test('the links under one parent are put in order in their administration', async ({ portal, site }) => {
  const request = await site.as(admin);
  const address = '/admin/core/coresupermenulink/api';
  const { id } = await request('POST', address, {
    text: 'Ordered parent',
    _childs: ['A', 'Z', 'C'].map((text, page_tile_id) => ({ text, url: `/${text}`, page_tile_id })), // Made for three menus.
  });
  const inOrder = () => request('GET', `${address}?CoreSupermenuLink_parent_id=${id}&sort=order`);
  const page = await portal(admin, '/admin/core_supermenu_link');
  await button(page, 'Order SuperMenu Links').click();
  await page.getByLabel('Parent', { exact: true }).focus();
  await page.getByLabel('Parent', { exact: true }).selectOption(String(id));
  await button(page, 'Move Z').click(); // That moves nothing, and there is nothing to ask.
  await button(page, 'Back').click();
  await button(page, 'Order SuperMenu Links').click();
  await button(page, 'Save').click(); // As they stand, which is how the menu shows them.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('SuperMenu Links');
  // Places count from 1, so index 0 is stored as order 1.
  expect(await inOrder()).toMatchObject(['A', 'Z', 'C'].map((text, index) => ({ text, order: index + 1 })));
  await button(page, 'Order SuperMenu Links').click();
  // From A, Z, C, moving C up gives A, C, Z, which is the announced place 2; moving A down then
  // gives C, A, Z.
  await button(page, 'Up: C').click();
  await expect(page.getByRole('status').filter({ hasText: 'C: place 2' })).toBeAttached();
  await button(page, 'Down: A').click();
  await button(page, 'Save').click();
  await expect(page.getByText('The ordering has been modified.')).toBeVisible();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('SuperMenu Links');
  expect(await inOrder()).toMatchObject(['C', 'A', 'Z'].map((text, index) => ({ text, order: index + 1 })));

  await page.locator('.veska-delete-button').first().click();
  await expect(page.getByRole('dialog')).toContainText('and all of its child items?');
  await button(page, 'No').click();

  await button(page, 'Create SuperMenu Link').click();
  await page.getByLabel('Page', { exact: true }).selectOption('Rooms');
  await expect(page.getByLabel('Url', { exact: true })).toHaveValue('/rooms');
});
