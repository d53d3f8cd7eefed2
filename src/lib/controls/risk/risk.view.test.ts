/*
 * Checks the edges of the rating bands and the way from a press in the matrix to the text in the
 * field.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { risks } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';
import { RiskField } from './risk-field';

test.each([
  [3.9, 'Low (3)'],
  [4, 'Moderate (4)'],
  ['15', 'High (15)'],
  [16, 'Catastrophic (16)'],
  [0, ''],
  [26, ''],
  ['abc', ''],
])('the rating %s reads "%s"', async (value, label) => {
  show(() => new RiskField({ value }));
  await expect.element(page.getByRole('textbox')).toHaveValue(label);
});

test('a cell gives its rating at once; the two scales give theirs when both are chosen', async () => {
  const { field, matrix } = show(risks.examples['with its matrix']);
  // Nothing is chosen in the matrix yet, so Done raises nothing and the field keeps its 12.
  await page.getByRole('button', { name: 'Done' }).click();
  expect(field.value).toBe('12');

  await page.getByRole('button', { name: 'Likelihood 3, consequence 1' }).click();
  await expect.element(page.getByRole('textbox')).toHaveClass('risk-rating-color-low');

  const heard = vi.fn();
  matrix.on('trigger:riskoption:selected', heard);
  await page.getByRole('group', { name: 'Likelihood' }).getByLabelText('4').click();
  // The cell left consequence at 1, and the left arrow wraps round from there to 5; with
  // likelihood 4 that makes 20. The second Tab reaches Done, and Enter presses it.
  await userEvent.keyboard('{Tab}{ArrowLeft}{Tab}{Enter}');
  expect(heard.mock.calls).toEqual([[20]]);
  await expect.element(page.getByRole('textbox')).toHaveValue('Catastrophic (20)');
});
