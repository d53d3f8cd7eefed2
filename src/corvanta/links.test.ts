import { expect, test, vi } from 'vitest';
import { device } from '../platform/device';
import { openLink } from './links';

test('a call that no app of the phone takes is told, not passed over', async () => {
  const alert = vi.fn(async () => {});
  vi.stubGlobal('document', { querySelectorAll: () => [] }); // A dialog looks for busy buttons, and Node has none.
  Object.assign(device, { dialogs: { alert }, openApp: async () => false });
  await openLink('tel:000');
  expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('cannot be opened'), expect.anything());
});
