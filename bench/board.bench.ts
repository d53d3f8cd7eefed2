/*
 * Drags a card across a board in a browser and reports the processor time of three stages: the
 * pick-up, the moves and the drop. The board of 500 cards is measured after one of 40, whose
 * numbers serve as baselines. makeBoard creates each board through the admin API, and its id goes
 * into the address of the page that dragAcross works on.
 */
import type { Page } from '@playwright/test';
import { expect, test, type Site } from '../e2e/fixtures';
import { report, withProcessorTime } from './measure';

/**
 * Both the number of steps the pointer takes and the divisor of their total: 120 ms for all 60
 * come out as 2 ms a move.
 */
const moves = 60;

test('a board of 500 cards', async ({ portal, site }) => {
  const measure = async (cards: number) =>
    dragAcross(await portal('staff@example.com', `/examples/board?${cards}#${await makeBoard(site, cards)}`));
  const [small, large] = [await measure(40), await measure(500)];
  report('picking a card up', { value: large.start, unit: 'ms', baseline: ['of 40', small.start], limit: 100 });
  report('each move of the pointer', { value: large.move, unit: 'ms', baseline: ['of 40', small.move], limit: 16 });
  report('the drop, with its glide and its save', { value: large.drop, unit: 'ms', baseline: ['of 40', small.drop] });
});

/** The page's processor time while a card goes down its column and across the two next ones. */
async function dragAcross(page: Page) {
  const first = page.locator('.item-content-field [aria-roledescription]').first();
  const { x, y } = (await first.boundingBox())!;
  const spent = async (work: () => Promise<unknown>) => (await withProcessorTime(page, work)).processorTime;
  await page.waitForLoadState('networkidle');
  await page.mouse.move(x + 100, y + 10);
  await page.mouse.down();
  const start = await spent(async () => {
    await page.mouse.move(x + 100, y + 25);
    await page.waitForFunction(() => document.querySelector('[data-dnd-dragging]'));
  });
  const moving = await spent(() => page.mouse.move(x + 760, y + 400, { steps: moves }));
  // The wait begins before the button is released. Begun afterwards, it could miss a quick answer
  // and hang until the timeout.
  const saved = page.waitForResponse(response => response.request().method() === 'PUT');
  const drop = await spent(() => page.mouse.up().then(() => saved));
  expect((await saved).ok()).toBe(true);
  return { start, move: moving / moves, drop };
}

async function makeBoard(site: Site, cards: number) {
  const ask = await site.as('admin@example.com');
  const rootOf = (name: string) => `/admin/examples/examples${name}/api`;
  const { id: board_id } = await ask('POST', rootOf('board'), { name: `${cards} cards` });
  for (const order of [1, 2, 3, 4]) {
    const { id: column_id } = await ask('POST', rootOf('boardcolumn'), { name: `Week ${order}`, order, board_id });
    // The cards are split evenly over four columns, 125 each for 500, so the number should be a
    // multiple of 4. Orders start at 1 in each column.
    const rows = Array.from({ length: cards / 4 }, (_, index) => ({ title: `Check room ${order}${index}`, order: index + 1, column_id }));
    await ask('PUT', rootOf('boardcard'), rows);
  }
  return board_id;
}
