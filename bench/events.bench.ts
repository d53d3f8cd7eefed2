/*
 * Measures a calendar that moves on to a month of 500 events, and counts the requests for opening
 * one of them. In each of five runs the page is loaded anew, watchMonth sets up a promise on the
 * window, and a press on the next button leads to its result. The times in it split the wait into
 * the request and the work after the answer. The last run leaves the crowded month on screen, and
 * the events are opened there.
 */
import { expect, seedPassword, test } from '../e2e/fixtures';
import { siteWith, upTo } from './crowd';
import { median, report, withProcessorTime } from './measure';

/**
 * The promise is made in one call into the page and awaited in a later one, so it has to be kept
 * on the window.
 */
declare global {
  interface Window {
    nextMonth: Promise<{ asked: number; answered: number; painted: number }>;
  }
}

/** Runs in the page. It notes when the frame is done that shows the crowded month, with what does not fit folded away. */
function watchMonth() {
  window.nextMonth = new Promise(done => {
    const observer = new MutationObserver(() => {
      // The observer is called for every batch of changes and ignores them until at least 20 of
      // these elements are there, which tells the crowded month from a half-drawn one.
      if (document.querySelectorAll('.ec-event.more').length < 20) return;
      observer.disconnect();
      requestAnimationFrame(() =>
        setTimeout(() => {
          // The latest such request is the one for the new month; earlier ones belong to the month
          // shown first. Its times have the same origin as performance.now(), so they can be
          // subtracted.
          const request = performance
            .getEntriesByType('resource')
            .findLast(({ name }) => name.includes('calendarStart')) as PerformanceResourceTiming;
          done({ asked: request.startTime, answered: request.responseEnd, painted: performance.now() });
        }),
      );
    });
    observer.observe(document, { childList: true, subtree: true });
  });
}

test('a month with 500 events', async ({ page }) => {
  // Seeded events move back five years to leave the month to the new ones. These fall on the days
  // 1 to 28, which every month has, 17 or 18 on each, and begin between 8:00 and 19:00.
  const site = await siteWith(database =>
    database.script(`
    UPDATE plugin_corvanta_events SET start = datetime(start, '-5 years'), "end" = datetime("end", '-5 years');
    ${upTo(500)}, days AS (SELECT n, datetime('now', 'localtime', 'start of month', '+1 month', (n % 28) || ' days', (8 + n % 12) || ' hours') AS at FROM numbers)
    INSERT INTO plugin_corvanta_events (name, start, "end", is_library, is_published, max_tickets, feature_image, property_id)
    SELECT 'Event ' || n, at, datetime(at, '+1 hour'), 0, 1, 1, feature_image, property_id FROM days, (SELECT * FROM plugin_corvanta_events LIMIT 1)`),
  );
  await page.request.post(`${site.address}/feature/core/core/login/local`, {
    data: { email: 'corporate@example.com', password: seedPassword },
  });

  const runs = [];
  for (let run = 0; run < 5; run++) {
    await page.goto(`${site.address}/events/corporate`, { waitUntil: 'networkidle' });
    // Has to come after each load, which clears the window, and before the press, or the change
    // could be missed.
    await page.evaluate(watchMonth);
    const { value, processorTime } = await withProcessorTime(page, () =>
      page.evaluate(() => {
        document.querySelector<HTMLElement>('button.ec-next')!.click();
        return window.nextMonth;
      }),
    );
    runs.push({ ...value, processorTime });
  }
  report('the month after the answer', {
    value: median(runs.map(({ answered, painted }) => painted - answered)),
    unit: 'ms',
    baseline: ['the request alone', median(runs.map(({ asked, answered }) => answered - asked))],
    limit: 200,
  });
  report('from the press to the month, in processor time', { value: median(runs.map(run => run.processorTime)), unit: 'ms' });

  const asked: string[] = [];
  page.on('request', request => /\/api\b/.test(request.url()) && asked.push(request.url()));
  // Who comes, and how many places that takes. Nobody does as yet, so both are asked again.
  for (const name of ['requests to open an event', 'requests to open it again']) {
    await page.locator('.ec-event:not(.more):visible').first().click();
    await expect(page.locator('.side-panel').getByLabel('Title')).toHaveValue(/^Event/);
    // Gives requests that start late half a second to be counted too.
    await page.waitForTimeout(500);
    // Takes the addresses out of the list as it counts them, so the second opening starts from
    // zero.
    report(name, { value: asked.splice(0).length, unit: '', limit: 2 });
    await page.locator('.side-panel').getByRole('button', { name: 'Close' }).click();
  }
  await site.stop();
});
