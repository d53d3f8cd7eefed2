import type { Page } from '@playwright/test';
import { phone, plainApp, test } from '../e2e/fixtures';
import { offerApp } from '../e2e/pages';
import { report } from './measure';

test.use({ ...phone, ...plainApp });

test('200 page switches', async ({ app, site }) => {
  await offerApp(site);
  const page = await app('resident@example.com');
  await page.locator('.veska-tile').first().waitFor();
  // Code and templates stay once they were used, and a slow moment would bring the spinner's in the middle of the count.
  await showSpinnerOnce(page);
  await switchPages(page, 400); // The engine goes on compiling for a few hundred rounds, which looks like growth.
  const before = await weigh(page);
  const time = await switchPages(page, 200);
  const after = await weigh(page);
  report('one page switch, its requests included', { value: time / 200, unit: 'ms' });
  report('nodes gained in 200 switches', { value: after.nodes - before.nodes, unit: '', limit: 0 });
  report('listeners gained in 200 switches', { value: after.listeners - before.listeners, unit: '', limit: 0 });
  report('memory after 200 switches', { value: after.megabytes, unit: 'MB', baseline: ['before', before.megabytes] });
});

function switchPages(page: Page, count: number) {
  return page.evaluate(async times => {
    const { vent } = window.VESKA;
    const stops = [
      ['core_app_selector_tile', '.veska-app_selector-collection'],
      ['core_app_page_tile/house-rules', '.veska-tile'],
    ] as const;
    const started = performance.now();
    for (let turn = 0; turn < times; turn++) {
      const [address, content] = stops[turn % 2]!;
      vent.trigger('trigger:menu:gotoRoute', address, turn % 4 === 0 ? 'left' : 'fade');
      while (!document.querySelector(`main:last-child ${content}`)) await new Promise(next => setTimeout(next));
    }
    return performance.now() - started;
  }, count);
}

async function showSpinnerOnce(page: Page) {
  await page.route(
    '**/coreplugin/api*',
    route =>
      page
        .locator('.veska-spinner')
        .waitFor()
        .then(() => route.continue()),
    { times: 1 },
  );
}

async function weigh(page: Page) {
  await page.waitForFunction(() => !document.getAnimations().length && !document.querySelector('.veska-spinner'));
  const browser = await page.context().newCDPSession(page);
  // Nodes are freed only by the collection after the one that freed their scripts.
  for (let round = 0; round < 3; round++) await browser.send('HeapProfiler.collectGarbage');
  const { nodes, jsEventListeners: listeners } = await browser.send('Memory.getDOMCounters');
  const { usedSize } = await browser.send('Runtime.getHeapUsage');
  return { nodes, listeners, megabytes: usedSize / 1e6 };
}
