/*
 * Measures how long a list of 1,000 posts takes to draw: its first rows after a page load, then
 * after sorting and after changing tabs. The posts are added by SQL, then the list is opened nine
 * times in the page that unwatchedPage gives and five times in Playwright's own, whose median
 * stands beside the first as its baseline. In both, watchRows leaves a promise at window.nextRows
 * that brings the moments of one change of rows.
 */
import type { Page } from '@playwright/test';
import { seedPassword, test } from '../e2e/fixtures';
import type { Database } from '../server/database';
import { pairsOf } from '../server/records/pairs';
import '../src/entities';
import { entityOf } from '../src/lib/entity';
import { siteWith, upTo, word } from './crowd';
import { median, report } from './measure';
import { rowsOnScreen, watchRows, type Moments } from './rows';
import { unwatchedPage } from './unwatched';

const list = '/feature/corvanta/corvantapost/api';

/** Drafts and published posts by turns, with the picture, the author and the targets of a seeded one. */
function addPosts(database: Database, count: number) {
  // Taken before the insert, so that the loop below gives targets to the new posts alone and the
  // seeded ones keep theirs.
  const [last] = database.column('SELECT max(id) FROM plugin_corvanta_posts');
  // The subquery has one row, so each number makes one post. The two times are drawn apart, each
  // up to 8,999 hours back, so a post may be modified before it was created.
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

const login = { email: 'corporate@example.com', password: seedPassword };

/**
 * Leaves out the server's share: rows answered at 120 ms and painted at 165 ms count as 45.
 */
const afterAnswer = (openings: Moments[]) => median(openings.map(({ answered, painted }) => painted - answered));

/**
 * The settings are opened first because the relative address of the login needs a page of the site
 * to start from.
 */
async function openUnwatched(site: string) {
  const page = await unwatchedPage();
  await page.goto(`${site}/custom/core/core/settings`);
  await page.evaluate(`fetch('/feature/core/core/login/local', ${JSON.stringify({ method: 'POST', body: JSON.stringify(login) })})`);
  // The function travels as source text, so it may use nothing from outside its own body but what
  // the browser has.
  await page.addInitScript(`(${watchRows})(${JSON.stringify([list, rowsOnScreen])})`);
  const openings: Moments[] = [];
  for (let run = 0; run < 9; run++) {
    await page.goto(`${site}/posts/corporate`);
    openings.push(await page.evaluate('window.nextRows'));
  }
  await page.close();
  return openings;
}

async function measure(page: Page, name: string, role: 'button' | 'tab', names: string[]) {
  const runs: Moments[] = [];
  for (const pressed of [...names, ...names, ...names]) {
    // Must come before the click, or the change could be over before anyone looks. Each run needs
    // a new promise, as one settles only once.
    await page.evaluate(watchRows, [list, rowsOnScreen]);
    await page.getByRole(role, { name: pressed, exact: true }).click();
    runs.push(await page.evaluate(() => window.nextRows));
  }
  report(name, { value: median(runs.map(({ pressed, painted }) => painted - pressed)), unit: 'ms', limit: 100 });
}

test('1,000 posts', async ({ page }) => {
  // Fills up to exactly 1,000: with 12 posts there already, 988 are added.
  const site = await siteWith(database => addPosts(database, 1000 - database.column('SELECT count(*) FROM plugin_corvanta_posts')[0]!));
  const unwatched = await openUnwatched(site.address);
  // Requests made through the page share its cookies, so this logs the page in without the form.
  await page.request.post(`${site.address}/feature/core/core/login/local`, { data: login });
  await page.addInitScript(watchRows, [list, rowsOnScreen]);

  const watched: Moments[] = [];
  for (let run = 0; run < 5; run++) {
    await page.goto(`${site.address}/posts/corporate`);
    watched.push(await page.evaluate(() => window.nextRows));
  }
  report('first rows after the answer', {
    value: afterAnswer(unwatched),
    unit: 'ms',
    baseline: ['while Playwright watches', afterAnswer(watched)],
    limit: 100,
  });
  await measure(page, 'sort', 'button', ['Title', 'Date', 'Author']);
  await measure(page, 'another list, with its first post', 'tab', ['Published', 'Drafts']);
  await site.stop();
});
