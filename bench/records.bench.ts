/*
 * Times making a collection of 10,000 records and reading one field of each, beside copying and
 * filtering the same rows as plain objects. All of it runs inside the page, and only the times
 * come back to be reduced to medians.
 */
import type { Core } from '../src/core/feature';
import { test } from '../e2e/fixtures';
import { median, report } from './measure';

test('10,000 records in a list', async ({ portal }) => {
  const page = await portal(null);
  const runs = await page.evaluate(() => {
    const { MemberCollection } = (window.VESKA as unknown as { Core: typeof Core }).Core.Model;
    const answer = JSON.stringify(
      Array.from({ length: 10_000 }, (_, id) => ({
        id: id + 1,
        firstname: `First ${id}`,
        lastname: `Last ${(id * 7919) % 10_000}`,
        email: `person${id}@example.com`,
        user_id: id + 1,
      })),
    );
    // Ten answers a measurement: one alone is over before the browser's coarse clock has moved much.
    function timed(work: (rows: { lastname: string }[]) => unknown) {
      // Parsed before the clock starts, and once for each turn, so that no turn gets rows that an
      // earlier one has used.
      const answers = Array.from({ length: 10 }, () => JSON.parse(answer));
      const started = performance.now();
      for (const rows of answers) work(rows);
      return (performance.now() - started) / answers.length;
    }
    // Both kinds take turns in each of the nine runs, so a slow spell of the machine touches them
    // alike.
    return Array.from({ length: 9 }, () => ({
      plain: timed(rows => rows.map(row => ({ ...row })).filter(row => row.lastname.endsWith('7'))),
      records: timed(rows => new MemberCollection(rows, { fromServer: true }).models.filter(row => row.get('lastname')!.endsWith('7'))),
    }));
  });
  const [value, plain] = [median(runs.map(run => run.records)), median(runs.map(run => run.plain))];
  report('10,000 records made and each read once', { value, unit: 'ms', baseline: ['plain objects', plain], limit: 10 });
});
