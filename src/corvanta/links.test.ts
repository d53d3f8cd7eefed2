/*
 * Checks that a call which no app takes ends in a dialog with the bare number.
 */
import { expect, test, vi } from 'vitest';
import { device } from '../platform/device';
import { openLink } from './links';

test('whoever cannot call from this device reads the number', async () => {
  const alert = vi.fn(async () => {});
  vi.stubGlobal('document', { querySelectorAll: () => [] }); // A dialog looks for busy buttons, and Node has none.
  // Only a result of exactly false from openApp leads to the dialog.
  Object.assign(device, { dialogs: { alert }, openApp: async () => false });
  await openLink('tel:0800 123 456');
  expect(alert).toHaveBeenCalledExactlyOnceWith('No app was opened for 0800 123 456', expect.anything());
});
