/*
 * Times form controls in a scene that a browser page opens, where each named run gives back its
 * own time in ms. The first test opens a form of 50 controls, once fresh and then repeatedly
 * beside the same form as plain markup. The second fills and searches boxes of 10,000 records and
 * uses a plain list as the measure for the slowest case.
 */
import { test } from '@playwright/test';
import { median, medianOf, report, withProcessorTime } from './measure';
import { openScene } from './scene';
import type * as Forms from './scenes/forms';

const limit = 100;

/**
 * The keys are names of functions in the scene, which the type check enforces, and the texts are
 * what the report shows.
 */
const amongThousands = {
  comboBox: 'combo box: shown',
  drawnComboBoxFiltered: 'drawn combo box: filtered',
  pepperBox: 'pepper box: shown',
  pepperBoxSearched: 'pepper box: searched',
  pepperBoxFilled: 'pepper box: all selected',
} satisfies { [Name in keyof typeof Forms]?: string };

test('a form of 50 controls', async ({ page }) => {
  const run = await openScene<typeof Forms>(page, 'forms');
  await run('pageAround');
  // Must be the first run of the form in this page, as later ones no longer show what a first
  // opening costs.
  const { value: first, processorTime } = await withProcessorTime(page, () => run('form'));
  const plain = await medianOf(9, () => run('formAsMarkup'));
  report('opens the first time', { value: first, unit: 'ms', limit });
  report('opens the first time, in processor time', { value: processorTime, unit: 'ms', limit });
  report('opens again', { value: await medianOf(9, () => run('form')), unit: 'ms', baseline: ['as plain markup', plain], limit });
});

test('choices among 10,000 records', async ({ page }) => {
  const run = await openScene<typeof Forms>(page, 'forms');
  const filled: number[] = [];
  const plain: number[] = [];
  // In turns, so that both meet the same noise.
  for (let turn = 0; turn < 7; turn++) {
    filled.push(await run('comboBoxReachedFor'));
    plain.push(await run('plainListFilled'));
  }
  const baseline = median(plain); // The browser's own 10,000 options alone may take longer than the limit of the others.
  // The limit moves with the machine: if the plain list takes 80 ms, the combo box may take 120.
  report('combo box: filled when reached for', {
    value: median(filled),
    unit: 'ms',
    baseline: ['a plain list', baseline],
    limit: 1.5 * baseline,
  });
  for (const [name, text] of Object.entries(amongThousands)) {
    report(text, { value: await medianOf(5, () => run(name as keyof typeof amongThousands)), unit: 'ms', limit });
  }
});
