import type { Page } from '@playwright/test';

interface Line {
  value: number;
  unit: string;
  /** What the same machine needs for the bare thing in the same run; machines are noisy, ratios less so. */
  baseline?: [name: string, value: number];
  /** What the number should stay under. */
  limit?: number;
}

export function report(name: string, { value, unit, baseline, limit }: Line) {
  const shown = (number: number) => `${Number(number.toPrecision(3))} ${unit}`.trimEnd();
  const ratio = baseline && `${baseline[0]} ${shown(baseline[1])}: ${(value / baseline[1]).toFixed(2)} x`;
  const verdict = limit !== undefined && `${value <= limit ? 'within' : 'OVER'} ${shown(limit)}`;
  console.log(`     ${name.padEnd(52)}${shown(value).padStart(10)}   ${[ratio, verdict].filter(Boolean).join('; ')}`);
}

export const median = (values: readonly number[]) => values.toSorted((one, other) => one - other)[values.length >> 1]!;

/** How long the work takes, in ms. */
export async function timed(work: () => Promise<unknown>) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The middle result of several runs, one after the other. */
export async function medianOf(runs: number, measure: () => Promise<number>) {
  const values = [];
  for (let run = 0; run < runs; run++) values.push(await measure());
  return median(values);
}

/** What the page's own thread spends meanwhile, in ms: unlike the clock, it does not count waiting for a busy machine. */
export async function withProcessorTime<Value>(page: Page, work: () => Promise<Value>) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const spent = async () => (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'ThreadTime')!.value * 1000;
  const before = await spent();
  const value = await work();
  const processorTime = (await spent()) - before;
  await session.detach();
  return { value, processorTime };
}
