/*
 * Times the data behind two dashboard charts that cover a year of 100,000 entries, then checks
 * that changing the kind of chart needs no request. The entries are written straight into the
 * database before the site starts. Each chart's data is asked for through the API and set against
 * a plain count of the entries. Only then does a browser page open the dashboard and press its
 * buttons.
 */
import { seedPassword, test } from '../e2e/fixtures';
import { siteWith, upTo } from './crowd';
import { medianOf, report, timed } from './measure';

/**
 * The entries lie 314 seconds apart and end now, so this many reach back 31.4 million seconds,
 * about 363 days. Another count would cover another span unless the step changes too.
 */
const count = 100_000;

test('the charts of a year of 100,000 entries', async ({ page }) => {
  const site = await siteWith(database =>
    database.script(`
      ${upTo(count)} INSERT INTO plugin_core_submissions (id, content_area_id, finished, created)
      SELECT 10000 + n, (SELECT max(content_area_id) FROM plugin_core_submissions), 1, datetime('now', 'localtime', ((n - ${count}) * 314) || ' seconds')
      FROM numbers;
      ${upTo(count)} INSERT INTO plugin_core_submission_datas (submission_id, question_name, data)
      SELECT 10000 + n, 'Things to repair', json_quote(CAST(n % 7 AS TEXT)) FROM numbers;
      UPDATE plugin_core_document_dashboard_tiles SET number_of_entries_displayed = 365;
      UPDATE plugin_core_document_entity_tiles SET number_of_entries_displayed = 365`),
  );
  const request = await site.as('admin@example.com');
  const timeOf = (path: string) => medianOf(7, () => timed(() => request('GET', path)));
  const baseline = await timeOf('/admin/core/coresubmission/api?action=count');
  for (const [name, kind] of Object.entries({ 'documents by day': 'dashboard', 'answers by day': 'entity' })) {
    // The data address needs the id of the tile, which is taken from the first record in the list.
    const [{ page_tile_id }] = await request('GET', `/admin/core/coredocument${kind}tile/api`);
    const value = await timeOf(`/admin/core/coredocument${kind}tile/data/${page_tile_id}`);
    report(name, { value, unit: 'ms', baseline: ['counting them', baseline], limit: 200 });
  }

  await page.request.post(`${site.address}/feature/core/core/login/local`, {
    data: { email: 'admin@example.com', password: seedPassword },
  });
  await page.goto(`${site.address}/examples/dashboard`, { waitUntil: 'networkidle' });
  // Waits for the second canvas, so both charts are there before counting starts. The list of
  // buttons below is read once, without waiting for more to appear.
  await page.locator('canvas').nth(1).waitFor();
  let requests = 0;
  // For data: the first press on a page also brings the scripts and styles that a save needs, once.
  page.on('request', request => (requests += Number(request.resourceType() === 'xhr')));
  for (const button of await page.locator('.graph-types button').all()) await button.click();
  report('requests for twelve changes of kind', { value: requests, unit: '', limit: 0 });
  await site.stop();
});
