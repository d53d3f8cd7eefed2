/*
 * Times the two heaviest jobs of a corporate user: the residents dashboard and a switch that is
 * applied to every resident of a property. Each test fills a site of its own up to a round number
 * of records, signs in through the page's request context, which shares its cookies with the page,
 * and stops the site at the end. The dashboard is measured at the API first and then in the
 * browser, where its selectors should redraw without any request.
 */
import type { Page } from '@playwright/test';
import { expect, press, seedPassword, test, type Site } from '../e2e/fixtures';
import { api, corporate, field } from '../e2e/house';
import { addResidents, siteWith, upTo } from './crowd';
import { median, medianOf, report, timed } from './measure';

async function open(page: Page, site: Site, path: string) {
  await page.request.post(`${site.address}/feature/core/core/login/local`, { data: { email: corporate, password: seedPassword } });
  await page.goto(site.address + path);
}

/** Runs in the page: from the choice until the frame that shows it is done. */
function choose(select: HTMLSelectElement, position: number) {
  // The change event runs its handlers at once, so their work is included. The timeout set inside
  // the frame callback runs after that frame has been drawn, so layout and painting are included
  // as well.
  const start = performance.now();
  select.selectedIndex = position;
  select.dispatchEvent(new Event('change'));
  return new Promise<number>(done => requestAnimationFrame(() => setTimeout(() => done(performance.now() - start))));
}

test('the dashboard of 40 properties and 20,000 residents', async ({ page }) => {
  const site = await siteWith(database => {
    const count = (table: string) => database.column(`SELECT count(*) FROM plugin_corvanta_${table}`)[0]!;
    database.script(`
      ${upTo(40 - count('propertys'))} INSERT INTO plugin_corvanta_propertys (name, portfolio_id, number_of_beds)
      SELECT 'House ' || n, 1, 600 FROM numbers`);
    addResidents(database, 20_000 - count('students'), 0);
    // Residents come in with property 0 as a mark and are then spread by id over the properties 1
    // to 40: id 79 goes to 79 % 40 + 1 = 40, id 80 to 1.
    database.script('UPDATE plugin_corvanta_students SET property_id = id % 40 + 1 WHERE property_id = 0');
  });
  const ask = await site.as(corporate);
  const answer = (expand: string) => medianOf(7, () => timed(() => ask('GET', `${api('property')}?expand=${expand}`)));
  const value = await answer('property_stats|staffs|universitys|ignore_attendance');
  report('statistics answered', { value, unit: 'ms', baseline: ['the list without them', await answer('staffs|universitys')], limit: 300 });

  await open(page, site, '/corporate/dashboard/residents');
  await expect(page.getByText('Total In Scope')).toContainText('20000');
  await page.locator('canvas').waitFor();
  let requests = 0;
  // The late definitions come by themselves, a moment after every first screen.
  page.on('request', request => request.resourceType() !== 'script' && requests++);
  const redraws = [];
  // Each position differs from the one before it, so that every run has a change to draw.
  for (const position of [1, 2, 3, 0, 1, 2, 3]) redraws.push(await field(page, 'Display').evaluate(choose, position));
  report('a selector redraws 240 bars', { value: median(redraws), unit: 'ms', limit: 100 });
  report('requests of the selectors', { value: requests, unit: '', limit: 0 });
  await site.stop();
});

test('a switch that reaches 1,000 residents', async ({ page, site: seeded }) => {
  test.setTimeout(300_000);
  // Counts the residents that the seed already gives property 1. With 30 present, 970 are added,
  // and the progress text can be expected to say 1000.
  const { length: present } = await (await seeded.as(corporate))('GET', `${api('student')}?CorvantaStudent_property_id=1`);
  const site = await siteWith(database => addResidents(database, 1000 - present, 1));
  await open(page, site, '/corporate/property/edit/1');
  await field(page, 'Location tracking').uncheck();
  const untilProgress = await timed(async () => {
    await press(page, 'Update');
    // The count must begin with a digit from 1 to 9, so a progress of 0 does not end the wait.
    await page.getByText(/[1-9]\d* of 1000/).waitFor();
  });
  // The pattern does not match the address of the edit page, so this lasts until the page has
  // moved on to the list. It starts where the first time ended, which is why the two are added up.
  const rest = await timed(() => page.waitForURL('**/corporate/property'));
  report('its progress shows after', { value: untilProgress, unit: 'ms' });
  report('all are switched after', { value: (untilProgress + rest) / 1000, unit: 's' });
  await site.stop();
});
