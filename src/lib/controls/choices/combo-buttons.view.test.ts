/*
 * Shows ComboButtons in a browser page, on draft records with one JSON field, and finds the
 * buttons by role and pressed state. The checks cover the type that is stored, what listeners
 * receive, the accessible name and description, and preselection.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { draft } from '../../data';
import { json } from '../../entity';
import { ComboButtons } from './combo-buttons';

const answer = (data?: unknown) => ({ model: draft('Answer', { fields: { data: json() } }, { data }), name: 'data' });
/**
 * A locator is resolved anew at each use, so this one follows the pressed state from button to
 * button.
 */
const chosen = page.getByRole('button', { pressed: true });

test('the option is written as it was given, and its text is announced', async () => {
  const field = show(() => new ComboButtons({ ...answer('2'), options: [0, 1, 2] }));
  const heard = vi.fn();
  field.on('trigger:onSelectionChanged', heard);
  await expect.element(chosen).toHaveTextContent('2');
  // Tab lands on the first button, the option 0, and Enter presses it.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(chosen).toHaveTextContent('0');
  // A strict comparison: the text '0' would fail here.
  expect(field.record!.get('data')).toBe(0);
  expect(heard.mock.calls).toEqual([['0']]);
});

test('whoever hears them is told what the numbers mean, and what is wrong', async () => {
  const field = show(() => new ComboButtons({ ...answer(), options: [1, 2], label: 'Noise', required: true, tooltip: '1 is silent' }));
  const group = page.getByRole('group', { name: 'Noise, required' });
  await expect.element(group).toHaveAttribute('aria-description', '1 is silent');
  field.showError('Noise is required');
  await expect.element(group).toHaveAccessibleDescription('Noise is required');
});

test('a preselected option stores nothing, and two of the same name stay apart', async () => {
  const field = show(
    () =>
      new ComboButtons({
        ...answer(),
        options: [
          { id: 12, name: 'Other', selected: 1 },
          { id: 13, name: 'Other' },
        ],
      }),
  );
  // Two matches would fail this check, so it also shows that the shared name marks only one
  // button.
  await expect.element(chosen).toBeVisible();
  expect(field.record!.get('data')).toBeNull();
  await page.getByRole('button', { pressed: false }).click();
  expect(field.record!.get('data')).toBe(13);
});
