/*
 * Measures what the first screens cost in script and how long a tile takes to start. Each row of
 * `firstScreens` becomes a test with that row's `hosted` setting, and its compressed size is
 * reported against a limit of 90 KB. The last test opens both sides as one resident, then reports
 * the median of nine loads for each address beside that of a settings page, which serves as the
 * baseline.
 */
import type { Page } from '@playwright/test';
import { firstScreens, scriptBefore } from '../e2e/first-screens';
import { plainApp, test } from '../e2e/fixtures';
import { medianOf, report } from './measure';

test.use(plainApp);

for (const [name, side, email, route, shown, hosted] of firstScreens) {
  test.describe(() => {
    test.use({ hosted });

    test(`script before the first screen: ${name}`, async ({ page, portal, app }) => {
      const { count, size } = await scriptBefore(page, shown, () => ({ portal, app })[side](email, route));
      report(`${name}: ${count} scripts, compressed`, { value: size, unit: 'KB', limit: 90 });
    });
  });
}

test('from an address to a running tile', async ({ page, portal, app }) => {
  await page.addInitScript(noteFirstTile);
  await portal('resident@example.com');
  await app('resident@example.com');
  const loadTime = () => performance.getEntriesByType('navigation')[0]!.duration;
  const empty = await medianOf(9, () => timeOf(page, '/custom/core/core/settings', loadTime));
  for (const [name, address] of [
    ['portal page', '/'],
    ['app page', '/app/#core_app_page_tile/home'],
  ] as const) {
    const value = await medianOf(9, () => timeOf(page, address, () => performance.getEntriesByName('tile runs')[0]?.startTime));
    report(`${name}, from its address to a running tile`, { value, unit: 'ms', baseline: ['empty page', empty] });
  }
});

async function timeOf(page: Page, address: string, read: () => number | undefined) {
  // An address with a # that is already open would not load again, so the blank page gives each
  // run a new document with its own timings.
  await page.goto('about:blank');
  await page.goto(address);
  // The wait ends at the first truthy value: a navigation's duration is 0 until its load event has
  // ended, and the mark has no start time until a tile runs.
  return (await (await page.waitForFunction(read)).jsonValue())!;
}

/** Runs in the page, before the application publishes itself. */
function noteFirstTile() {
  // The application's assignment to `window.VESKA` lands in this setter, which takes `vent` from
  // the value and listens from then on.
  const set = ({ vent }: Window['VESKA']) => vent.on('trigger:core_html_tile:start', () => performance.mark('tile runs'));
  Object.defineProperty(window, 'VESKA', { set });
}
