/*
 * Times a list of 10,000 records in a scene: its first rows, sorting, searching and scrolling. All
 * runs share one page and follow each other in a fixed order, each giving back a number. Most are
 * repeated seven times for a median, with a plain counterpart as baseline where there is one.
 */
import { test } from '@playwright/test';
import { medianOf, report } from './measure';
import { openScene } from './scene';
import type * as Lists from './scenes/lists';

const limit = 100;

// A fixed window keeps the visible part of the list the same size from run to run.
test.use({ viewport: { width: 1440, height: 900 } });

test('a list of 10,000 records on screen', async ({ page }) => {
  const run = await openScene<typeof Lists>(page, 'lists');
  const usual = (name: keyof typeof Lists) => medianOf(7, () => run(name));
  await run('pageAround');
  // Comes before the repeated runs, which would otherwise have warmed the page up.
  report('first rows, the first time', { value: await run('firstRows'), unit: 'ms', limit });
  report('first rows', {
    value: await usual('firstRows'),
    unit: 'ms',
    baseline: ['as plain markup', await usual('firstRowsAsMarkup')],
    limit,
  });
  report('sorted by name', { value: await usual('sortByName'), unit: 'ms', limit });
  report('sorted by email', {
    value: await usual('sortByEmail'),
    unit: 'ms',
    baseline: ['plain texts', await usual('sortPlainTexts')],
    limit,
  });
  report('searched', { value: await usual('search'), unit: 'ms', limit });
  const still = await run('standingStill');
  report('a frame at 6,000 px a second (95 in 100)', {
    value: await run('scrolling'),
    unit: 'ms',
    baseline: ['standing still', still],
    limit: 34,
  });
  report('rows drawn', { value: await run('rowsDrawn'), unit: '' });
});
