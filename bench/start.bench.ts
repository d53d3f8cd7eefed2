import { gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { plainApp, test } from '../e2e/fixtures';
import { medianOf, report } from './measure';

test.use(plainApp);

const resident = 'resident@example.com';

for (const [name, side, email, route, shown, hosted] of [
  ['portal sign-in', 'portal', null, '/login', 'main input', {}],
  ['list of residents', 'portal', 'staff@example.com', '/residents', '.veska-super-list-list-row', {}],
  ['app sign-in', 'app', null, 'corvanta_login_tile', 'main input', {}],
  ["visitor's home", 'app', null, undefined, 'main h1', {}],
  ["resident's home", 'app', resident, undefined, 'main h1', {}],
  ['plain app, a page', 'app', resident, undefined, 'main .veska-tile', plainApp.hosted],
  ['plain app, sign-in', 'app', null, undefined, 'main input', plainApp.hosted],
] as const) {
  test.describe(() => {
    test.use({ hosted });

    test(`script before the first screen: ${name}`, async ({ page, portal, app }) => {
      await page.addInitScript(noteScriptsBefore, shown);
      await { portal, app }[side](email, route);
      const scripts = (await (await page.waitForFunction(() => window.scriptsBefore)).jsonValue())!;
      const sizes = await Promise.all(scripts.map(async address => gzipSync(await (await page.request.get(address)).body()).length));
      report(`${name}: ${sizes.length} scripts, compressed`, {
        value: sizes.reduce((sum, size) => sum + size) / 1000,
        unit: 'KB',
        limit: 100,
      });
    });
  });
}

test('from an address to a running tile', async ({ page, portal, app }) => {
  await page.addInitScript(noteFirstTile);
  await portal(resident);
  await app(resident);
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
  await page.goto('about:blank');
  await page.goto(address);
  return (await (await page.waitForFunction(read)).jsonValue())!;
}

declare global {
  interface Window {
    scriptsBefore?: string[];
  }
}

/** Runs in the page. What is fetched in the background once the screen stands does not count. */
function noteScriptsBefore(selector: string) {
  new MutationObserver(() => {
    if (!document.querySelector(selector)) return;
    window.scriptsBefore ??= performance
      .getEntriesByType('resource')
      .map(({ name }) => name)
      .filter(name => name.endsWith('.js'));
  }).observe(document, { childList: true, subtree: true });
}

/** Runs in the page, before the application publishes itself. */
function noteFirstTile() {
  const set = ({ vent }: Window['VESKA']) => vent.on('trigger:core_html_tile:start', () => performance.mark('tile runs'));
  Object.defineProperty(window, 'VESKA', { set });
}
