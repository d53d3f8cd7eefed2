/*
 * Browser journeys through the page editor: placing, editing, copying, dragging and deleting
 * tiles, and how the result looks to a visitor and in the app. Most start with `pageWith`, which
 * makes a separate page and answers its editor address and a reader for its stored tiles, so that
 * the screen can be compared with the server. `portal` opens that address as the administrator.
 * Moves go through `moved`, which waits for the server's answer before the next step. Some tests
 * are generated from the entity list, with framed kinds in a loop of their own because their form
 * lies in a frame.
 */
import type { Locator, Page, Route } from '@playwright/test';
import '../src/entities';
import { allEntities, entityOf, type Entity } from '../src/lib/entity';
import { expect, phone, test, type Site } from './fixtures';
import { makePage } from './pages';

const admin = 'admin@example.com';
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const message = (page: Page, text: string) => expect(page.locator('.veska-message')).toContainText(text);
/**
 * Names match by substring, so on the whole page this also finds cells of the same number inside
 * builders. The outer cell comes first in the document, hence the `.first()` in some callers.
 */
const cell = (page: Page | Locator, row: number, column: number) => page.getByRole('region', { name: `Row ${row}, column ${column}` });
/**
 * Tiles nested in builders count as well. The placeholder that stands in during a drag does not,
 * or a tile would be counted twice.
 */
const tilesIn = (within: Page | Locator) => within.locator('.placed-tile:not([data-dnd-placeholder])');
/** A button's name ends with the words on its tile, and some say "edit" themselves. */
const command = (tile: Locator, name: string) => tile.locator('> header').getByRole('button', { name: new RegExp(`^${name} `) });
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });

test.describe('every kind of tile can be placed, changed, copied and removed', () => {
  // The list is read while the tests are being collected, so the entities must have been imported
  // by then.
  for (const entity of allEntities().filter(({ tile }) => tile && !tile.isFramed)) {
    test(entity.name, async ({ portal, site }) => {
      const { isBlank, slug } = entity.tile!;
      // A blank kind is put on the page through the server here; the others start from an empty
      // page and are added through the dialog below.
      const { address, stored } = await pageWith(site, isBlank ? { [entity.name]: {} } : {});
      const page = await portal(admin, address);
      const tiles = tilesIn(page);
      // A tile may ask to be configured as it starts.
      await page.addLocatorHandler(button(page, 'OK'), ok => ok.click(), { noWaitAfter: true });

      if (!isBlank) {
        await button(page, 'Add tile').click();
        // The dialog leaves out the last word of the label: "Login Tile" is offered as "Login".
        await button(page.getByRole('region', { name: entity.featureName, exact: true }), entity.label.replace(/ Tile$/, '')).click();
      }
      await expect(tiles.locator(`[data-tile-type=${slug}]`)).toHaveCount(1);

      await command(tiles, 'Edit').click();
      const changed = await change(page, entity);
      await expect(tiles.locator('.veska-tile').first()).toHaveCSS('padding-top', '23px');

      await command(tiles, 'Duplicate').click();
      await expect(tiles).toHaveCount(2);
      const [first, copy] = await stored(entity);
      // Records come sorted by id, so the original is first whatever its place. With
      // `copyKeepsOrder` the copy takes place 1 and the original goes to 2; otherwise the copy
      // follows the original.
      const places = entity.tile!.copyKeepsOrder ? [2, 1] : [1, 2]; // The original makes room.
      expect([first, copy]).toMatchObject(places.map(order => ({ ...changed, _page_tile_id: { padding: 23, order } })));

      // This deletes the original: with places [2, 1] it is the second tile on screen, index 1.
      // The copy must then remain and hold place 1.
      await command(tiles.nth(places[0]! - 1), 'Delete').click();
      await page.getByRole('button', { name: 'Yes' }).click();
      await message(page, `The ${entity.label.toLowerCase()} has been deleted.`);
      await expect(tiles).toHaveCount(1);
      expect(await stored(entity)).toMatchObject([{ id: copy.id, _page_tile_id: { order: 1 } }]);
      expect(new URL(page.url()).pathname).toBe(address);
    });
  }
});

/** Changes the padding and the last of the tile's own plain fields. Answers what that one holds now. */
async function change(page: Page, { fields, label, entityName, prefix }: Entity) {
  // Fields that are computed, have no control or belong to a named tab do not appear under the
  // tile's own details. A kind without any such field has no details tab at all.
  const own = Object.entries(fields).filter(
    ([key, { computed, control, tab }]) => key !== 'page_tile_id' && !computed && control !== false && !tab,
  );
  // Several fields can share a tab, and the set keeps one entry for it in the order of first
  // appearance.
  const further = new Set(Object.values(fields).flatMap(({ tab }) => tab ?? []));
  await expect(page.getByRole('dialog').getByRole('tab')).toHaveText([
    ...(own.length ? [`${label} Details`] : []),
    ...further,
    'Tile Settings',
  ]);
  // Without a plain field both names are undefined, and the form is saved with just the padding
  // changed.
  const [key, field] = own.findLast(([, { kind }]) => ['text', 'number', 'flag'].includes(kind)) ?? [];
  // A flag is ticked on screen but stored as 1, so flags and numbers can share the expected value.
  const value = field?.kind === 'text' ? 'Changed' : 1;
  const input = page.locator(`#${prefix} [name="${key}"]`);
  if (field) await (field.kind === 'flag' ? input.check() : input.fill(String(value)));

  // The padding is on another tab, so the edit above must survive the switch to be saved with it.
  await tab(page, 'Tile Settings').click();
  await page.getByLabel('Padding').fill('23');
  await button(page, `Save ${entityName}`).click();
  await message(page, `The ${label.toLowerCase()} has been saved.`);
  // An empty object matches any record, so a kind without plain fields is checked by its padding
  // and place alone.
  return key ? { [key]: value } : {};
}

test('tiles are moved by dragging and by keyboard, and the page shows them where they were put', async ({ portal, site }) => {
  const { address, slug } = await pageWith(site, { HtmlTile: { html: 'First' } });
  const page = await portal(admin, address);
  await command(tilesIn(page), 'Duplicate').click();
  // The announcement shows that the copy has arrived at place 2, so the next line can address it
  // by index 1.
  await expect(page.getByRole('status').filter({ hasText: 'Row 1, column 1, place 2 of 2' })).toBeAttached();
  await command(tilesIn(page).nth(1), 'Edit').click();
  await page.getByRole('textbox', { name: 'Html' }).fill('Second');
  await button(page, 'Save HtmlTile').click();
  await expect(tilesIn(cell(page, 1, 1))).toContainText(['First', 'Second']);
  await expect(page.getByRole('listitem', { name: 'Html: Second' })).toBeVisible();

  // The second tile moves up one place, which puts "Second" before "First".
  await moved(page, () => command(tilesIn(page).nth(1), 'Move').press('ArrowUp'));
  await expect(tilesIn(cell(page, 1, 1))).toContainText(['Second', 'First']);

  await moved(page, () => drag(page, tilesIn(page).first(), cell(page, 1, 2)));
  await expect(tilesIn(cell(page, 1, 2))).toContainText(['Second']);

  // "First" is now alone in its cell, so moving down takes it to the next row. The focus must
  // follow it, or a keyboard user would lose the tile.
  await moved(page, () => command(tilesIn(page).first(), 'Move').press('ArrowDown'));
  await expect(tilesIn(cell(page, 2, 1))).toContainText(['First']);
  await expect(command(tilesIn(cell(page, 2, 1)), 'Move')).toBeFocused();

  const refusal = { status: 500, json: { message: 'Not moved' } };
  // Just the PUT is refused; other requests to the same addresses still get through.
  await page.route('**/admin/pages/tiles/*', route => (route.request().method() === 'PUT' ? route.fulfill(refusal) : route.fallback()));
  // `drag` is called without `moved` here, since `moved` demands a successful answer.
  await drag(page, tilesIn(page).first(), cell(page, 3, 1));
  await message(page, 'Not moved');
  // With "First" gone to row 2, the column of "Second" has become column 1. It must still be there
  // after the refusal, not in row 3.
  await expect(tilesIn(cell(page, 1, 1))).toContainText(['Second']);
  await page.unrouteAll();
  await page.context().setOffline(true);
  // The refusing route was removed first, so the message that follows comes from the lost
  // connection.
  await command(tilesIn(page).first(), 'Move').press('ArrowDown');
  await message(page, 'You are offline');
  await expect(tilesIn(cell(page, 1, 1))).toContainText(['Second']);
  await page.context().setOffline(false);

  await page.evaluate(() => location.assign('/contact')); // As a tile might.
  // The link must still be there after the attempt to go elsewhere, and it leads to this page and
  // not to the contact page.
  await page.getByRole('link', { name: 'View page' }).click();
  await expect(page).toHaveURL(`/${slug}`);
  // `useInnerText` compares the text as rendered, and the list demands exactly these two tiles in
  // this order.
  await expect(page.locator('main .veska-tile')).toHaveText(['Second', 'First'], { useInnerText: true });
});

test('after the only tile of a row is deleted by keyboard, that goes on in the next row', async ({ portal, site }) => {
  const { address } = await pageWith(site, { HtmlTile: { html: 'First' }, LoginTile: {}, TranslateTile: {} });
  const page = await portal(admin, address);
  const [login, translate] = ['Login', 'Translate'].map(name => page.getByRole('listitem', { name: new RegExp(`^${name}`) }));
  // This gives each tile a row: Translate goes to row 2, Login follows into row 2 above it, and
  // Translate goes on to row 3.
  for (const tile of [translate!, login!, translate!]) await moved(page, () => command(tile, 'Move').press('ArrowDown'));
  await command(login!, 'Delete').press('Enter');
  await expect(page.getByRole('dialog')).toContainText('Login: Pelbrook Login');
  // A trial click waits until the button can be clicked but does not click it, so the Enter below
  // is not sent too early.
  await button(page, 'Yes').click({ trial: true }); // A question takes no key before it can have been read.
  await button(page, 'Yes').press('Enter');
  // Row 2 vanished with Login, so Translate has come up from row 3, and the focus is on the button
  // of that row.
  await expect(tilesIn(cell(page, 2, 1))).toContainText('Translate');
  await expect(button(cell(page, 2, 1), 'Add tile')).toBeFocused();
});

test('what was just moved out of a builder outlives it, however slow the line', async ({ portal, site }) => {
  const { address } = await pageWith(site, { TwoColumnBuilderTile: {}, HtmlTile: { html: 'Kept' } });
  const page = await portal(admin, address);
  const [columns, words] = ['Two Column Builder', 'Html'].map(name => page.getByRole('listitem', { name: new RegExp(`^${name}`) }).first());
  await moved(page, () => drag(page, words!, cell(columns!, 1, 1)));
  await page.route('**/admin/pages/tiles/*', async route => {
    // Holding back the move leaves time to ask for the deletion while the tile still belongs to
    // the builder on the server. If the deletion overtook the move, the tile would go with its
    // builder.
    if (route.request().method() === 'PUT') await page.waitForTimeout(1500);
    await route.fallback();
  });
  // `moved` would wait for the answer and so remove the overlap that this test is about.
  await command(words!, 'Move').press('ArrowDown');
  await command(columns!, 'Delete').click();
  await button(page, 'Yes').click();
  await message(page, 'The two column builder tile has been deleted.');
  // After reloading, the page shows what the server kept rather than what the editor had in
  // memory.
  await page.reload();
  await expect(tilesIn(page)).toContainText(['Kept']);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a finger drags a tile at once, and what is moved, added or next after a deletion is in view', async ({ portal, site }) => {
    const { address } = await pageWith(site, { HtmlTile: { html: 'First' }, TranslateTile: {}, LoginTile: {}, SiteLogoTile: {} });
    const page = await portal(admin, address);
    const tiles = tilesIn(cell(page, 1, 1));
    // The grip is found by its tile's name, not by index, so it stays the same one as the tile
    // moves.
    const grip = command(page.getByRole('listitem', { name: 'Html: First' }), 'Move');
    // `swipe` sends raw touches that wait for nothing, so the grip's attribute is awaited
    // beforehand.
    await expect(grip).toHaveAttribute('aria-roledescription');
    await moved(page, () => swipe(page, grip, tiles.nth(1)));
    await expect(tiles.nth(1)).toContainText('First');

    // Two steps take the tile from index 1 to index 3, the last of four, where the page must have
    // scrolled along with it.
    for (const _ of [1, 2]) await moved(page, () => grip.press('ArrowDown'));
    await expect(tiles.nth(3)).toContainText('First');
    await expect(grip).toBeFocused();
    await expect(grip).toBeInViewport({ ratio: 0.9 });

    await command(tiles.first(), 'Delete').tap();
    await button(page, 'Yes').tap();
    await expect(tiles).toHaveCount(3);
    // After the first of four tiles is deleted, the focus goes to the one that took its place.
    await expect(command(tiles.first(), 'Move')).toBeFocused();
    await expect(tiles.first()).toBeInViewport();

    await add(page, cell(page, 1, 1), 'Two Column Builder');
    await expect(tiles.filter({ hasText: 'Two Column' })).toBeVisible();
    // The added builder has a cell named "Row 1, column 1" too, so `.first()` picks the outer
    // cell, whose own button must still be in view.
    await expect(cell(page, 1, 1).first().locator('> button')).toBeInViewport({ ratio: 0.9 });
  });
});

/**
 * Sends touches through the Chrome DevTools protocol, which ties this helper to Chromium. The
 * finger moves straight down, since x stays at the grip's left edge plus 20.
 */
async function swipe(page: Page, from: Locator, to: Locator) {
  const [start, end] = [(await from.boundingBox())!, (await to.boundingBox())!];
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map(y => ({ x: start.x + 20, y })) });
  await touch('touchStart', start.y + 20);
  // The way runs from the grip's top to the target's lower edge. With the grip at 100 and a target
  // at 200 that is 60 high, the moves go to 180 and 260.
  for (const share of [0.5, 1]) await touch('touchMove', start.y + (end.y + end.height - start.y) * share);
  // The finger is lifted after the drop line appears, as that shows the drag has been taken up.
  await expect(page.locator('.drop-line')).toBeAttached();
  // A touch end carries no points, so no height is passed.
  await touch('touchEnd');
}

async function moved(page: Page, move: () => Promise<void>) {
  // Listening starts before the move, or a quick answer could be missed. Any PUT counts, so no
  // other may be under way.
  const answered = page.waitForResponse(response => response.request().method() === 'PUT');
  await move();
  expect((await answered).ok()).toBe(true);
}

/**
 * `taker` is the cell expected to receive the tile. It differs from `target` when the pointer ends
 * over a cell that cannot take it, such as one inside the dragged builder.
 */
async function drag(page: Page, tile: Locator, target: Locator, taker = target) {
  const { x, y, width, height } = (await target.boundingBox())!;
  await expect(command(tile, 'Move')).toHaveAttribute('aria-roledescription');
  await command(tile, 'Move').hover();
  await page.mouse.down();
  await expect(page.locator('[data-dnd-dragging]')).toBeVisible();
  // The pointer travels to the middle of the target in eight steps, so the page sees movement and
  // not one jump.
  await page.mouse.move(x + width / 2, y + height / 2, { steps: 8 });
  // The drop line must be in the taker's own list; one in a nested builder would not match.
  await expect(taker.locator('> ul > .drop-line')).toBeAttached();
  await page.mouse.up();
}

test('a page is laid out with two columns and a sheet, copied whole, and seen by a visitor and in the app', async ({
  portal,
  app,
  site,
}) => {
  const { address, slug, stored } = await pageWith(site, { TwoColumnBuilderTile: {}, HtmlTile: { html: 'Left side' } });
  const page = await portal(admin, address);
  const named = (name: string) => page.getByRole('listitem', { name: new RegExp(`^${name}`) });
  const [columns, sheet, words] = [named('Two Column Builder').first(), named('Sheet Builder'), named('Html')];

  await moved(page, () => drag(page, words, cell(columns, 1, 2)));
  // From the builder's second column the tile goes left into the first, then down out of the
  // builder, then up into the first column again.
  await moved(page, () => command(words, 'Move').press('ArrowLeft'));
  await moved(page, () => command(words, 'Move').press('ArrowDown'));
  await expect(tilesIn(columns)).toHaveCount(0);
  await moved(page, () => command(words, 'Move').press('ArrowUp'));
  await expect(tilesIn(cell(columns, 1, 1))).toContainText(['Left side']);

  await add(page, cell(columns, 1, 2), 'Sheet Builder');
  await command(sheet, 'Edit').click();
  // The labels are matched by how they begin, so text after the name does no harm.
  for (const [name, value] of Object.entries({ Name: 'Right side', Label: 'Weekly', Time: '09:00', Emails: 'desk@example.com' })) {
    await page
      .getByRole('dialog')
      .getByLabel(new RegExp(`^${name}`))
      .fill(value);
  }
  await button(page, 'Save SheetBuilderTile').click();
  await add(page, cell(sheet, 1, 1), 'Site Logo');
  await expect(tilesIn(sheet)).toContainText(['Pelbrook']);

  // Dropped on its own cell, a builder stays where it is.
  await moved(page, () => drag(page, columns, cell(sheet, 1, 1), cell(page, 1, 1).first()));
  await command(columns, 'Duplicate').click();
  // Builder, text, sheet and logo make four tiles, and the copy doubles them to eight.
  await expect(tilesIn(page)).toHaveCount(8);
  const schedules = (await stored(entityOf('Core.SheetBuilderTile'), 'schedules')).flatMap(({ _schedules }) => _schedules);
  expect(schedules).toMatchObject([{ label: 'Weekly' }, { label: 'Weekly' }]);
  // Equal labels but different ids show that the copied sheet has a schedule of its own, not a
  // link to the original's.
  expect(schedules[0].id).not.toBe(schedules[1].id);

  // `.last()` takes both texts from the later copy, so the two positions belong to the same
  // builder.
  const sides = async () => Promise.all(['Left side', 'Right side'].map(async text => (await page.getByText(text).last().boundingBox())!));
  // The result is not needed: the same `page` is now used as a visitor, and further down in the
  // app.
  await portal(null, `/${slug}`);
  await expect(page.locator('.sheet .site-logo')).toHaveCount(2);
  const [left, right] = await sides();
  // On a wide screen the columns stand side by side, with the right one more than 300 pixels
  // further along.
  expect(right!.x).toBeGreaterThan(left!.x + 300);

  await page.setViewportSize(phone.viewport);
  await app('resident@example.com', `core_app_page_tile/${slug}`);
  await expect(page.locator('.veska-core-sheet_builder_tile')).toHaveCount(2);
  const [above, below] = await sides();
  // On the phone's width the columns are stacked: the second must begin below the lower edge of
  // the first.
  expect(below!.y).toBeGreaterThan(above!.y + above!.height);
  await page.locator('.site-logo').first().click();
  await expect(page.getByRole('img', { name: 'A Pelbrook house' })).toBeVisible();
  // Touching the logo shows its picture without leaving the app.
  expect(new URL(page.url()).pathname).toBe('/app/');
});

async function add(page: Page, target: Locator, name: string) {
  // `> button` keeps to the cell's own button and passes over those inside its tiles.
  await target.locator('> button').first().click();
  await button(page.getByRole('dialog'), name).click();
}

for (const entity of allEntities().filter(({ tile }) => tile?.isFramed)) {
  test(`${entity.name} is placed and changed in a frame, which stays after a refusal, and removed`, async ({ portal, site }) => {
    // The Html tile fills row 1, so the framed tile goes to row 2, and one tile is left after the
    // deletion.
    const { address, stored } = await pageWith(site, { HtmlTile: {} });
    const page = await portal(admin, address);
    const [frame, tile] = [page.frameLocator('.tile-frame'), tilesIn(cell(page, 2, 1))];
    const save = () => frame.getByRole('button', { name: `Save ${entity.entityName}` }).click();
    await add(page, cell(page, 2, 1), entity.label.replace(/ Tile$/, ''));
    // Saving the new tile in the frame leads to a PUT, which is awaited before the tile is edited.
    await moved(page, save);

    await command(tile, 'Edit').click();
    await frame.getByLabel('Padding').fill('23');
    // `times: 1` refuses the first save alone; the second, from the same frame, reaches the
    // server.
    await page.route('**/api/*?expand=all', route => route.fulfill({ status: 500, json: { message: 'Not saved' } }), { times: 1 });
    await save();
    await expect(frame.getByText('Not saved')).toBeVisible();
    await save();
    await expect(tile.locator('.veska-tile')).toHaveCSS('padding-top', '23px');
    // Stored rows count from 0 while places count from 1, so the first tile in "Row 2" has row 1
    // and order 1.
    expect(await stored(entity)).toMatchObject([{ _page_tile_id: { row: 1, order: 1 } }]);

    await command(tile, 'Delete').click();
    await button(page, 'Yes').click();
    await expect(tilesIn(page)).toHaveCount(1);
  });
}

test('what a layout has beside the page can be read', async ({ portal, site }) => {
  const request = await site.as(admin);
  const layout = await request('POST', '/admin/core/corelayout/api', { name: 'With news beside' });
  const area = await request('POST', '/admin/core/corecontentarea/api', { name: layout.name, layout_id: layout.id });
  const page = await portal(admin, `/admin/pages/layout/${layout.id}`);
  await expect(page.getByRole('heading', { name: /beside the page/ })).toBeVisible();
  const _page_tile_id = { content_area_id: area.id, row: 1, padding: 0, margin: 0, border: 0 };
  // This tile belongs to the layout's area and not to a page, so it shows on pages that take the
  // layout.
  await request('POST', '/admin/core/corehtmltile/api', { html: 'News', _page_tile_id });
  const slug = await makePage(site, { HtmlTile: { html: 'The page' } });
  // A query without an id answers a list, from which the first record is taken.
  const [own] = await request('GET', `/admin/core/corepage/api?CorePage_slug=${slug}`);
  await request('PUT', `/admin/core/corepage/api/${own.id}`, { layout_id: layout.id });

  await portal(null, `/${slug}`);
  const [beside, inside] = await Promise.all(
    ['News', 'The page'].map(text => page.locator('.veska-tile', { hasText: text }).boundingBox()),
  );
  // The news must be wider than 200 pixels, and the page's tile must start at or after its right
  // edge, so they do not overlap.
  expect([beside!.width > 200, inside!.x >= beside!.x + beside!.width]).toEqual([true, true]);
});

test('a refused save keeps what was typed, opens the tab of the fault, and can be tried again', async ({ portal, site }) => {
  const { address, stored } = await pageWith(site, { LoginTile: {} });
  const page = await portal(admin, address);
  const [save, loginLabel, padding] = [button(page, 'Save LoginTile'), page.getByLabel('Login label'), page.getByLabel('Padding')];
  await command(tilesIn(page), 'Edit').click();
  await loginLabel.fill('');
  await page.getByRole('combobox', { name: 'Redirect' }).selectOption({ label: 'Contact' });
  // `selectOption` answers the chosen values as strings, hence the conversion to a number in the
  // comparison at the end.
  const [group] = await page.getByRole('combobox', { name: 'Group' }).selectOption({ index: 1 });
  await tab(page, 'Tile Settings').click();
  await padding.fill('7');
  // Saved from the settings tab while the empty label is on the other one; the focus on the label
  // shows that its tab was opened.
  await save.click();
  await expect(loginLabel).toBeFocused();
  await expect(loginLabel).toHaveAccessibleDescription(/is required/);

  await loginLabel.fill('Student email');
  // The path in the key names a field of the linked page tile, which the form has to match to its
  // padding input.
  const json = { message: 'Not saved', errors: { 'page_tile_id.padding': ['Too tight'] } };
  await page.route('**/corelogintile/api/*', route => route.fulfill({ status: 422, json }), { times: 1 });
  await save.click();
  await message(page, 'Not saved');
  await expect(padding).toHaveAccessibleDescription('Too tight');
  // The refusal must not reset the form: the 7 is saved by the next attempt without being typed
  // again.
  await expect(padding).toHaveValue('7');

  await save.click();
  await expect(save).toBeHidden();
  expect(await stored(allEntities().find(({ name }) => name === 'Core.LoginTile')!)).toMatchObject([
    { login_label: 'Student email', _page_tile_id: { padding: 7 }, _redirects: [{ group: Number(group), _redirect: { slug: 'contact' } }] },
  ]);
});

test('a save that ends after its form was closed shows, as does a copy of which nobody heard, and a tile that somebody else has deleted goes', async ({
  portal,
  site,
}) => {
  const { address } = await pageWith(site, { HtmlTile: { html: 'Before' } });
  const page = await portal(admin, address);
  await command(tilesIn(page), 'Edit').click();
  await page.getByRole('textbox', { name: 'Html' }).fill('After');
  const held: Route[] = [];
  // The request is kept without an answer, so the save stays open until `continue` is called
  // below.
  await page.route('**/corehtmltile/api/*', route => void held.push(route), { times: 1 });
  await button(page, 'Save HtmlTile').click();
  // The form may be closed only once the request is on its way, or there would be no save to
  // finish.
  await expect.poll(() => held).toHaveLength(1);
  const save = held[0]!;
  await page.keyboard.press('Escape');
  await save.continue();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(tilesIn(page)).toContainText('After');

  // The request is really carried out and its answer then thrown away: the server has the copy,
  // while the page sees a failed connection.
  const loseAnswer = (route: Route) => (route.request().method() === 'POST' ? route.fetch().then(() => route.abort()) : route.fallback());
  // The pattern has no slash after `api`, so it covers requests to the collection and not those to
  // a single record.
  await page.route('**/corehtmltile/api*', loseAnswer);
  await command(tilesIn(page), 'Duplicate').click();
  await message(page, 'An unknown error has occurred.');
  await expect(tilesIn(page)).toHaveCount(2);

  // The held save was addressed to the first tile's record, so its path serves to delete that tile
  // behind the editor's back.
  const original = new URL(save.request().url()).pathname;
  await (
    await site.as(admin)
  )('DELETE', original);
  // The record is already gone from the server, yet deleting it here must still remove the tile
  // and leave the copy.
  await command(tilesIn(page).first(), 'Delete').click();
  await button(page, 'Yes').click();
  await expect(tilesIn(page)).toHaveCount(1);
});

/** A page of its own for one journey: where it is edited, and the records of the tiles on it. */
async function pageWith(site: Site, tiles: { [name: string]: object }) {
  const [slug, request] = await Promise.all([makePage(site, tiles), site.as(admin)]);
  const { id, content_area_id } = await request('GET', `/admin/core/corepage/api/0?CorePage_slug=${slug}`);
  // By default the redirects are expanded with their pages; a caller can name another relation, as
  // the sheet's test does with its schedules.
  const stored = async ({ urls }: Entity, expand = 'redirects.redirect') => {
    const all: any[] = await request('GET', `${urls.admin}?sort=id&expand=page_tile_id|${expand}`); // Each kind has other settings.
    // The server lists this kind of tile for the whole site, so the records are narrowed to this
    // page's content area. Those without a page tile are dropped.
    return all.filter(record => record._page_tile_id?.content_area_id === content_area_id);
  };
  return { slug, address: `/admin/pages/page/${id}`, stored };
}
