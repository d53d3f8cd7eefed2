/*
 * Works the tiles of the dashboard as an administrator: two charts, a table of to-dos, a timeline
 * of reminders and the export of the documentation. A chart is switched between kinds and leads
 * from a bar or figure to a table of entries, and `clickBar` does that for charts drawn on a
 * canvas, where no bar is an element of its own. Refusals are faked for a single request, so
 * repeating the same action then reaches the server. The timeline test deletes its seeded reminder
 * before adding another, and its later searches count on that.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, phone, test } from './fixtures';

const dashboard = '/examples/dashboard';
const tileOf = (page: Page, slug: string) => page.locator(`[data-tile-type=core_${slug}_tile]`);
/**
 * Without `exact`, a name such as "Bar" would match any button that merely contains those letters.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const rowsOf = (tile: Locator) => tile.locator('.veska-table-view tbody tr');

/** Goes along the foot of the bars until the pointer says that one can be picked, and clicks it. */
async function clickBar(tile: Locator) {
  const canvas = tile.locator('canvas');
  let x = 40;
  await expect(async () => {
    // The size is read afresh for each try. The pointer moves 11 pixels at a time, 75 above the
    // lower edge, and starts over near the right: at a width of 300 it tries 51, 62 and so on up
    // to 271, which is past 270, so 40 comes next.
    const { width, height } = (await canvas.boundingBox())!;
    x = x > width - 30 ? 40 : x + 11;
    await canvas.hover({ position: { x, y: height - 75 } });
    expect(await canvas.getAttribute('class')).toContain('can-pick');
  }).toPass({ intervals: [0] });
  // Pressed where the pointer already is; `canvas.click()` would move it to the middle, away from
  // the bar that was found.
  await tile.page().mouse.down();
  await tile.page().mouse.up();
}

test('the chart of documents changes its kind without a request, and leads to as many entries as it counted', async ({ portal }) => {
  const page = await portal('admin@example.com', dashboard);
  const tile = tileOf(page, 'document_dashboard');
  await expect(tile.locator('.bar-legend')).toContainText('Repair request');
  // Each row becomes a list of its cells' texts, label first and count second. `evaluateAll` does
  // not wait, which is why the legend is awaited before.
  const counted = await tile
    .locator('.chart-figures tbody tr')
    .evaluateAll(rows => rows.map(row => [...row.children].map(el => el.textContent.trim())));
  const asked: string[] = [];
  page.on('request', request => /coredocument(dashboardtile)?\//.test(request.url()) && asked.push(request.url()));

  await button(tile, 'Pie').click();
  await expect(tile.locator('.pie-legend li')).toHaveCount(7);
  await button(tile, 'Bar').click();
  expect(asked).toEqual([]);

  const answer = page.waitForResponse(/CoreDocument_start_date/);
  await clickBar(tile);
  const date = await tile.locator('h2 span').innerText();
  // The heading gives the date of whichever bar was hit. The row whose label starts with it holds
  // the count, so a row with 3 calls for a total of 3 in the answer.
  expect((await (await answer).json()).state.total).toBe(Number(counted.find(([label]) => label!.startsWith(date))![1]));
  await expect(rowsOf(tile).first()).toContainText(date);
  await button(tile, 'Back to graph').click();

  await button(tile, 'Line').click();
  await tile.locator('.chart-figures button').first().press('Enter');
  await button(tile, 'Back to graph').click();
  // Coming back shows bars again, although the entries were opened from the line chart.
  await expect(button(tile, 'Bar')).toHaveAttribute('aria-pressed', 'true');
});

test('the chart of answers changes its kind by dragging and by key, and both of its panels lead to their entries', async ({ portal }) => {
  const page = await portal('admin@example.com', dashboard);
  const tile = tileOf(page, 'document_entity');
  await button(tile, 'Line').dragTo(tile.locator('canvas'));
  await expect(button(tile, 'Line')).toHaveAttribute('aria-pressed', 'true');
  await button(tile, 'Bar').press('Enter');
  await clickBar(tile);
  await expect(tile.locator('th')).toHaveText(['Name', 'Things to repair', 'Created']);
  await expect(rowsOf(tile).first()).toContainText('Repair request from');
  await button(tile, 'Back to graph').click();
  await expect(button(tile, 'Bar')).toHaveAttribute('aria-pressed', 'true');

  await button(tile, 'Closer look').click();
  // Both panels sit in the same tile, so the search is confined to the last section, or the first
  // panel's buttons and headings would be found as well.
  const closer = tile.locator('section').last();
  await closer.locator('.chart-figures button').first().press('Enter');
  await expect(closer.locator('th')).toHaveText(['Things to repair', 'Created']);
});

test('a to-do that is marked done leaves its table, but not when the server refuses', async ({ portal }) => {
  const page = await portal('admin@example.com', dashboard);
  const todo = page.getByRole('row', { name: 'Curfew times' });
  const done = (row: Locator) => row.getByRole('button', { name: 'Mark Done' });
  // The digit after `api/` limits this to a request for a single entry, and the one refusal is
  // used up by the first press.
  await page.route(/coresetuptodo\/api\/\d/, route => route.fulfill({ status: 422, json: { message: 'Not just now.' } }), { times: 1 });
  await done(todo).click();
  await expect(page.locator('.veska-message')).toContainText('Not just now.');
  await done(todo).click();
  await expect(page.locator('.veska-message')).toContainText('Setup todo has been successfully saved');
  await expect(todo).toHaveCount(0);

  const message = page.getByRole('row', { name: 'rooftop garden' });
  await done(message).click();
  await expect(message).toHaveCount(0);

  // The to-do has left the table but not the server: its record can still be opened, switched to
  // inactive.
  await page.goto('/admin/core/coresetuptodo/index/edit/2');
  await expect(page.locator('#CoreSetupTodoName')).toHaveValue('Curfew times');
  await expect(page.locator('#CoreSetupTodoIsActive')).not.toBeChecked();
});

test('a reminder is moved, but not into the past, and goes with its last sending', async ({ portal, site }) => {
  const page = await portal('admin@example.com', dashboard);
  const points = page.locator('.timeline-point').filter({ hasText: 'Announce the fire drill' });
  // Tied to the id of one point, because `first()` is looked up anew each time and could mean
  // another point after a move.
  const time = page.locator(`[data-id="${await points.first().getAttribute('data-id')}"] time`);
  const stored = async () => (await site.as('admin@example.com'))('GET', '/admin/core/corereminder/api?CoreReminder_message=fire drill');
  async function drag(by: number) {
    // Hovering also scrolls the label into view, which `boundingBox` does not do; the mouse then
    // works with plain coordinates on the page.
    await time.hover();
    const { x, y } = (await time.boundingBox())!;
    await page.mouse.move(x + 10, y + 5);
    await page.mouse.down();
    await page.mouse.move(x + 10 + by, y + 5, { steps: 3 });
    await page.mouse.up();
  }

  const planned = await time.innerText();
  await drag(-400);
  await expect(page.locator('.veska-message')).toContainText('A reminder cannot be moved into the past.');
  await expect(time).toHaveText(planned);

  await page.route(/corereminderschedule/, route => route.fulfill({ status: 500, json: { message: 'Not just now.' } }), { times: 1 });
  await drag(40);
  await expect(page.locator('.veska-message')).toContainText('Not just now.');
  await expect(time).toHaveText(planned);

  // A function, since each wait has to begin together with the action that causes the save.
  const saved = () => page.waitForResponse(/corereminderschedule/);
  await Promise.all([saved(), drag(40)]);
  // The drag must be settled before the arrow key moves the point further and Enter saves it.
  await expect(page.locator('.moving')).toHaveCount(0);
  await page.keyboard.press('ArrowRight');
  await Promise.all([saved(), page.keyboard.press('Enter')]);
  await expect(page.locator('.veska-message')).toContainText('The reminder has been moved.');
  const moved = await time.innerText();
  expect(moved).not.toBe(planned);
  await page.reload();
  await expect(time).toHaveText(moved);

  // Two sendings belong to one reminder. Deleting the first leaves one point and the stored
  // reminder; deleting the second takes the reminder with it.
  for (const left of [1, 0]) {
    await button(points.first(), 'Delete Announce the fire drill').click();
    await button(page.getByRole('dialog'), 'Yes').click();
    await expect(points).toHaveCount(left);
    await expect.poll(stored).toHaveLength(left);
  }

  // Relative to no entry, the second sending has no place on the axis.
  const _reminder_schedules = [
    { type: 'Fixed', date: Math.round(Date.now() / 1000) + 86_400 },
    { type: 'Relative', date: 3600 },
  ];
  // The fixed date is in seconds, so the clock's milliseconds are divided by 1000, and 86_400 more
  // puts it a day ahead.
  await (
    await site.as('admin@example.com')
  )('POST', '/admin/core/corereminder/api', {
    message: 'Announce the fire drill again',
    _reminder_schedules,
  });
  await page.reload();
  await button(points, 'Delete Announce the fire drill again').click();
  const asked = page.waitForResponse(/corereminderschedule\/api\?/);
  await button(page.getByRole('dialog'), 'Yes').click();
  await asked;
  await expect(points).toHaveCount(0);
  // The axis is empty, but the reminder must stay because its relative sending, which was never
  // shown there, still remains.
  expect(await stored()).toMatchObject([{ message: 'Announce the fire drill again' }]);
});

test('whatever the keyboard reaches on the timeline is wholly in view, on a phone too', async ({ portal }) => {
  const page = await portal('admin@example.com', dashboard);
  await page.setViewportSize(phone.viewport);
  await button(page, 'Zoom in').press('Enter');
  const stops = page.locator('.timeline-stage').locator('button, [tabindex="0"]');
  for (const key of ['Tab', 'Shift+Tab']) {
    // One press per stop, and the extra Tab below steps past the last. With three stops, Tab
    // visits 1, 2 and 3 and moves on, so that Shift+Tab comes back to 3, 2 and 1.
    for (let left = await stops.count(); left > 0; left--) {
      await page.keyboard.press(key);
      // If the focus is anywhere but on a stop, the combined locator finds nothing and this fails
      // too.
      await expect(stops.and(page.locator(':focus'))).toBeInViewport({ ratio: 0.95 });
    }
    await page.keyboard.press('Tab');
  }
});

test('the documentation is exported into a new window with what was left ticked', async ({ portal }) => {
  const page = await portal('admin@example.com', dashboard);
  await page.getByLabel('Backend Help Documentation').uncheck();
  const [exported] = await Promise.all([page.waitForEvent('popup'), button(page, 'Export Documentation').click()]);
  // `[^]*` runs across line breaks, where a dot would stop. This also waits for the text, as the
  // check for what is absent would pass on an empty window.
  await expect(exported.locator('main')).toContainText(/Developer API Documentation[^]*Corvanta/);
  await expect(exported.locator('main')).not.toContainText(/Backend Help|Core/);
});
