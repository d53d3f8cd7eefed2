import type { Page } from '@playwright/test';
import { seedPassword, test } from '../e2e/fixtures';
import type { Database } from '../server/database';
import { siteWith, upTo, word } from './crowd';
import { median, report } from './measure';
import { rowsOnScreen, watchRows, type Moments } from './rows';

const list = '/feature/corvanta/corvantapost/api';

/** Drafts and published posts by turns, with the picture and the author of a seeded one. */
const addPosts = (database: Database, count: number) =>
  database.script(`
    ${upTo(count)} INSERT INTO plugin_corvanta_posts (title, type, details, feature_image, pelbrook_staff_id, is_published, is_scheduled, is_library, created, modified)
    SELECT ${word}, type, details, feature_image, pelbrook_staff_id, n % 2, 0, 0,
      datetime('now', -(abs(random()) % 9000) || ' hours'), datetime('now', -(abs(random()) % 9000) || ' hours')
    FROM numbers, (SELECT * FROM plugin_corvanta_posts LIMIT 1)`);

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
  for (let run = 0; run < 5; run++) {
    await page.goto(`${site.address}/posts/corporate`);
    openings.push(await page.evaluate(() => window.nextRows));
  }
  report('first rows after the answer', {
    value: median(openings.map(({ answered, painted }) => painted - answered)),
    unit: 'ms',
    baseline: ['the request alone', median(openings.map(({ asked, answered }) => answered - asked))],
    limit: 100,
  });
  await measure(page, 'sort', 'button', ['Title', 'Date', 'Author']);
  await measure(page, 'another list, with its first post', 'tab', ['Published', 'Drafts']);
  await site.stop();
});
