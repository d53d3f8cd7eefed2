import type { Page } from '@playwright/test';
import { seedPassword, test } from '../e2e/fixtures';
import type { Database } from '../server/database';
import { pairsOf } from '../server/records/pairs';
import '../src/entities';
import { entityOf } from '../src/lib/entity';
import { siteWith, upTo, word } from './crowd';
import { median, report } from './measure';
import { rowsOnScreen, watchRows, type Moments } from './rows';

const list = '/feature/corvanta/corvantapost/api';

/** Drafts and published posts by turns, with the picture, the author and the targets of a seeded one. */
function addPosts(database: Database, count: number) {
  const [last] = database.column('SELECT max(id) FROM plugin_corvanta_posts');
  database.script(`
    ${upTo(count)} INSERT INTO plugin_corvanta_posts (title, type, details, feature_image, pelbrook_staff_id, is_published, is_scheduled, is_library, created, modified)
    SELECT ${word}, type, details, feature_image, pelbrook_staff_id, n % 2, 0, 0,
      datetime('now', -(abs(random()) % 9000) || ' hours'), datetime('now', -(abs(random()) % 9000) || ' hours')
    FROM numbers, (SELECT * FROM plugin_corvanta_posts LIMIT 1)`);
  for (const key of ['propertys', 'portfolios']) {
    const { table, own, other } = pairsOf(entityOf('Corvanta.Post'), key);
    database.script(`
      INSERT INTO ${table} (${own}, ${other})
      SELECT id, (SELECT ${other} FROM ${table} LIMIT 1) FROM plugin_corvanta_posts WHERE id > ${last}`);
  }
}

/** Runs in a page without our code: how long the browser, with the test's driver attached, takes to hand over an answer. */
async function timeToRead(address: string) {
  await (await fetch(address)).json();
  await new Promise(done => setTimeout(done));
  return performance.now() - (performance.getEntriesByName(address).at(-1) as PerformanceResourceTiming).responseEnd;
}

async function measure(page: Page, name: string, role: 'button' | 'tab', names: string[]) {
  const runs: Moments[] = [];
  for (const pressed of [...names, ...names, ...names]) {
    await page.evaluate(watchRows, [list, rowsOnScreen]);
    await page.getByRole(role, { name: pressed, exact: true }).click();
    runs.push(await page.evaluate(() => window.nextRows));
  }
  report(name, { value: median(runs.map(({ pressed, painted }) => painted - pressed)), unit: 'ms', limit: 100 });
}

test('1,000 posts', async ({ page }) => {
  const site = await siteWith(database => addPosts(database, 1000 - database.column('SELECT count(*) FROM plugin_corvanta_posts')[0]!));
  await page.request.post(`${site.address}/feature/core/core/login/local`, {
    data: { email: 'corporate@example.com', password: seedPassword },
  });
  await page.addInitScript(watchRows, [list, rowsOnScreen]);

  const openings: Moments[] = [];
  const readings: number[] = [];
  const blank = await page.context().newPage();
  await blank.goto(`${site.address}/custom/core/core/settings`);
  for (let run = 0; run < 5; run++) {
    const [request] = await Promise.all([page.waitForRequest(/corvantapost\/api\?expand/), page.goto(`${site.address}/posts/corporate`)]);
    openings.push(await page.evaluate(() => window.nextRows));
    readings.push(await blank.evaluate(timeToRead, request.url()));
  }
  report('first rows after the answer', {
    value: median(openings.map(({ answered, painted }) => painted - answered)),
    unit: 'ms',
    baseline: ['only reading the answer', median(readings)],
    limit: 100,
  });
  await measure(page, 'sort', 'button', ['Title', 'Date', 'Author']);
  await measure(page, 'another list, with its first post', 'tab', ['Published', 'Drafts']);
  await site.stop();
});
