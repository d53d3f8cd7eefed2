import { test } from '@playwright/test';
import { median, report } from './measure';
import { openScene } from './scene';
import type * as Offline from './scenes/offline';

type Name = keyof typeof Offline;

// A window without a profile keeps its files in memory, so these are the processor's times and not a disk's.
test('the copy on the device', async ({ page }) => {
  const run = await openScene<typeof Offline>(page, 'offline');

  /** In turns, so that both meet the same noise. */
  async function beside(name: Name, baseline: Name, label = 'plain SQLite') {
    const pairs: [number, number][] = [];
    for (let turn = 0; turn < 5; turn++) pairs.push([await run(name), await run(baseline)]);
    const plain = median(pairs.map(([, other]) => other));
    return { value: median(pairs.map(([own]) => own)), unit: 'ms', baseline: [label, plain] as [string, number] };
  }

  report('opening, the first time', { value: await run('opening'), unit: 'ms' });
  const copying = await beside('copying', 'copyingPlain');
  report('copying 10,000 records', { ...copying, limit: 1.5 * copying.baseline[1] });
  report('reading one by its id', { ...(await beside('one', 'onePlain')), limit: 0.25 });
  report('a filtered, sorted page of 50, with its count', { ...(await beside('page', 'pagePlain')), limit: 1 });
  report('longest pause of the screen in that first sync', { ...(await beside('pauseInSync', 'pauseAtRest', 'at rest')), limit: 34 });
  report('requests of a sync without changes', { value: await run('requestsOfQuietSync'), unit: '', limit: 1 });
});
