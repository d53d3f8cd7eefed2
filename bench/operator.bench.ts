/*
 * Opens five screens on two sites, one as seeded and one enlarged by growFirm, and reports how
 * long each takes to be complete and how large its records are. For each screen, open signs in,
 * loads the page five times and runs recordsOfPage in it after every load. The seeded site gives
 * the baseline for the time, while the size as sent is set against the unpacked size.
 */
import type { Page } from '@playwright/test';
import { seedPassword, test, type Site } from '../e2e/fixtures';
import { siteWith } from './crowd';
import { median, report } from './measure';
import { growFirm } from './operator';

const screens = [
  ['an event in the administration', 'admin@example.com', '/admin/corvanta_event#edit/1'],
  ['posts of all properties', 'corporate@example.com', '/posts/corporate'],
  ['events of all properties', 'corporate@example.com', '/events/corporate'],
  ['posts of a portfolio', 'staff@example.com', '/posts/pelbrook-staff/portfolio/1'],
  ['residents of a portfolio', 'staff@example.com', '/residents/pelbrook-staff/portfolio/1/residents'],
] as const;

/** Runs in the page, once all is there. Its time ends with the last record, or with the long work that follows: drawing thousands. */
function recordsOfPage() {
  const observer = new PerformanceObserver(() => {});
  // The long tasks are over by now, so the buffered ones are asked for. They are taken from the
  // queue directly, which leaves the callback nothing to do.
  observer.observe({ type: 'longtask', buffered: true });
  const work = observer.takeRecords().map(({ startTime, duration }) => startTime + duration);
  const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // Looks at the path alone, so an address that has /api only in its query does not count.
  const records = requests.filter(({ name }) => new URL(name).pathname.includes('/api'));
  const kilobytes = (size: 'encodedBodySize' | 'decodedBodySize') => records.reduce((sum, one) => sum + one[size], 0) / 1024;
  return {
    time: Math.max(...records.map(({ responseEnd }) => responseEnd), ...work),
    sent: kilobytes('encodedBodySize'),
    unpacked: kilobytes('decodedBodySize'),
  };
}

async function open(page: Page, site: Site, email: string, path: string) {
  await page.request.post(`${site.address}/feature/core/core/login/local`, { data: { email, password: seedPassword } });
  const openings = [];
  for (let run = 0; run < 5; run++) {
    // Going to the same address with a hash would only move within the loaded page. The blank page
    // in between makes each opening a full load.
    await page.goto('about:blank');
    await page.goto(site.address + path, { waitUntil: 'networkidle' });
    openings.push(await page.evaluate(recordsOfPage));
  }
  // The sizes are those of the first opening; only the time is replaced by the median of all five.
  return { ...openings[0]!, time: median(openings.map(({ time }) => time)) };
}

test('the fullest screens of an operator with 60 properties', async ({ page, site: seeded }) => {
  const site = await siteWith(growFirm);
  for (const [name, email, path] of screens) {
    const few = await open(page, seeded, email, path);
    const many = await open(page, site, email, path);
    report(`${name}, complete`, { value: many.time, unit: 'ms', baseline: ['as seeded', few.time] });
    report('  its records, as they travel', { value: many.sent, unit: 'KB', baseline: ['unpacked', many.unpacked] });
  }
  await site.stop();
});
