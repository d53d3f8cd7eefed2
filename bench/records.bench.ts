import type { Core } from '../src/core/feature';
import { test } from '../e2e/fixtures';
import { median, report } from './measure';

test('10,000 records in a list', async ({ portal }) => {
  const page = await portal(null);
  const runs = await page.evaluate(() => {
    const { MemberCollection } = (window.VESKA as unknown as { Core: typeof Core }).Core.Model;
    const answer = JSON.stringify(Array.from({ length: 10_000 }, (_, id) => (
      { id: id + 1, firstname: `First ${id}`, lastname: `Last ${id * 7919 % 10_000}`, email: `person${id}@example.com`, user_id: id + 1 }
    )));
    function timed(work: () => unknown) {
      const started = performance.now();
      work();
      return performance.now() - started;
    }
    return Array.from({ length: 15 }, () => ({
      plain: timed(() => JSON.parse(answer).filter((row: { lastname: string }) => row.lastname.endsWith('7'))),
      records: timed(() => new MemberCollection(JSON.parse(answer), { fromServer: true }).models.filter(row => row.get('lastname')!.endsWith('7'))),
    }));
  });
  const baseline = median(runs.map(run => run.plain));
  report('10,000 records from an answer, each read once', { value: median(runs.map(run => run.records)), unit: 'ms', baseline: ['plain objects', baseline] });
});
