/*
 * Runs the country and currency pickers against requests that the test answers by hand, and counts
 * those requests. The currency list is shared by the module, so the steps of its test build on one
 * another.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../entities';
import { show } from '../../../gallery/testing';
import { recordOf } from '../../data';
import { openLine } from '../../data/testing/line';
import { Country } from './country';
import { Currency } from './currency';

test('built-in countries cannot be stored; those of the server replace them', async () => {
  const { call } = openLine();
  // 13 is stored before its name is known; once the server's list arrives, the picker shows it as
  // Australia.
  const model = recordOf('Core.MemberAddress', { country: 13 });
  show(() => new Country({ model }));
  await expect.element(page.getByRole('option', { name: 'Zimbabwe' })).toBeDisabled();
  (await call(0)).answer([
    { id: 13, name: 'Australia' },
    { id: 14, name: 'Fiji' },
  ]);
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('Australia');
  await page.getByRole('combobox').selectOptions('Fiji');
  expect([model.get('country'), model.text('country')]).toEqual([14, 'Fiji']);
});

test('currency pickers share one request, and ask again only after a failure', async () => {
  const { call, calls } = openLine();
  show(() => new Currency());
  (await call(0)).answer({ message: 'Not now' }, { status: 500 });
  await expect.element(page.getByText('Not now')).toBeVisible();
  show(() => new Currency());
  // This picker finds the request of the one before still under way and sends none.
  show(() => new Currency());
  (await call(1)).answer([{ id: 1, name: 'Dollar' }]);
  await expect.element(page.getByRole('option', { name: 'Dollar' })).toHaveLength(3);
  // By now the list is filled, so this picker has its options at once and the count stays at two.
  expect(new Currency().render().el).toHaveTextContent('Dollar');
  expect(calls).toHaveLength(2);
});
