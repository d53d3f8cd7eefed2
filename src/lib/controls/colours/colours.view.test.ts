/*
 * Drives the colour picker in a real browser, because focus, keys and the parsing of CSS decide
 * the results. Each test shows one example, acts on its combobox, and checks the record, the
 * swatch's style or `aria-expanded`.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { colours } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';

const input = page.getByRole('combobox');

test('the palette is open while the input has the focus, and takes presses and keys', async () => {
  const field = show(colours.examples.empty);
  await input.click();
  await page.getByRole('button', { name: 'Green' }).click();
  expect(field.record!.get('colour')).toBe('#17866A');
  // In rows of five, the first Down marks Red at 0, the second Blue at 5, and Right moves to Navy
  // at 6, which Enter picks.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}{Enter}');
  expect(field.record!.get('colour')).toBe('#094183');
  await input.click();
  await userEvent.tab();
  await expect.element(input).toHaveAttribute('aria-expanded', 'false');
});

test('typed text keeps its case, and reaches no style unless it is a colour', async () => {
  const field = show(colours.examples.filled);
  await input.fill('red; position: fixed');
  await userEvent.tab();
  expect(field.record!.get('colour')).toBe('red; position: fixed');
  expect(field.el.querySelector('.swatch')!.getAttribute('style')).toBe('');
});

test('a read-only colour opens no palette', async () => {
  show(colours.examples['read-only']);
  await input.click();
  // Focus and Down are separate ways to open the palette, so both are tried.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(input).toHaveAttribute('aria-expanded', 'false');
});
