/*
 * Measures the list of residents for a property that is filled up to 5,000 of them: opening it,
 * filtering, sorting, searching, and the number of rows drawn once all are loaded. Each change is
 * caught by watchRows, set up before the page loads or before a press, and read back from
 * window.nextRows.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, seedPassword, test } from '../e2e/fixtures';
import { addResidents, siteWith } from './crowd';
import { median, report } from './measure';
import { rowsOnScreen as rows, watchRows, type Moments } from './rows';

const list = '/feature/corvanta/corvantastudent/api';

async function measure(page: Page, name: string, presses: (() => Promise<unknown>)[]) {
  const runs: Moments[] = [];
  // Three rounds of the whole series, not each press three times over: a press that left the rows
  // as they are would never settle nextRows.
  for (const press of [...presses, ...presses, ...presses]) {
    await page.evaluate(watchRows, [list, rows]);
    await press();
    runs.push(await page.evaluate(() => window.nextRows));
  }
  const value = median(runs.map(({ pressed, painted }) => painted - pressed));
  report(name, {
    value,
    unit: 'ms',
    baseline: ['the request alone', median(runs.map(({ asked, answered }) => answered - asked))],
    limit: 100,
  });
}

async function scrollToEnd(frame: Locator, line: Locator) {
  // Each turn scrolls to the present end, one frame at a time, until the line under the list says
  // that no more will come. Without that text only the test's timeout ends the loop.
  while (!(await line.innerText().then(text => text.includes('No more')))) {
    await frame.evaluate(el => new Promise(done => requestAnimationFrame(() => done((el.scrollTop = el.scrollHeight)))));
  }
}

test('5,000 residents of one property', async ({ page, site: seeded }) => {
  test.setTimeout(300_000);
  const staff = await seeded.as('staff@example.com');
  const [{ property_id: property }] = await staff('GET', list);
  const { length: present } = await staff('GET', `${list}?CorvantaStudent_property_id=${property}`);
  // Adds what is lacking: with 40 residents in the property, 4,960.
  const site = await siteWith(database => addResidents(database, 5000 - present, property));
  await page.request.post(`${site.address}/feature/core/core/login/local`, {
    data: { email: 'staff@example.com', password: seedPassword },
  });
  await page.addInitScript(watchRows, [list, rows]);
  // Browsers keep 250 entries by default and drop later ones, and watchRows would then miss the
  // newest request.
  await page.addInitScript(() => performance.setResourceTimingBufferSize(5000));

  const openings: Moments[] = [];
  for (let run = 0; run < 5; run++) {
    await page.goto(`${site.address}/residents/pelbrook-staff/property/${property}/residents`);
    openings.push(await page.evaluate(() => window.nextRows));
  }
  // Guards the numbers below: they mean something only if the list really holds 5,000.
  await expect(page.locator('.load-more')).toContainText('/5000 residents');
  report('first rows after the answer', {
    value: median(openings.map(({ answered, painted }) => painted - answered)),
    unit: 'ms',
    limit: 200,
  });
  // The page's clock starts at its navigation, so painted is already the whole time.
  report('first rows after asking for the page', { value: median(openings.map(({ painted }) => painted)), unit: 'ms' });

  const press = (name: string) => () => page.getByRole('button', { name }).first().click();
  const search = (text: string) => async () => {
    await page.getByRole('searchbox').fill(text);
    await page.keyboard.press('Enter');
  };
  await measure(page, 'filter by status', [press('Late'), press('Show All')]);
  await measure(page, 'sort', [press('First name'), press('Last name')]);
  await measure(page, 'search', [search('mi'), search('example')]);

  await scrollToEnd(page.locator('.veska-super-list-list'), page.locator('.load-more'));
  report('rows drawn with all 5,000 loaded', { value: await page.locator(rows).count(), unit: '', limit: 50 });
  await site.stop();
});
