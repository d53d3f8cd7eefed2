import { afterEach, expect, test, vi } from 'vitest';
import { device } from './device';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['a new window, which cannot reach this one', { opener: 'the app' }, []],
  ['this window, where the browser opens none', null, ['https://housing.example.com']],
])('an address outside is shown in %s', async (_, opened, followed) => {
  const assign = vi.fn();
  vi.stubGlobal('window', { open: () => opened });
  vi.stubGlobal('location', { assign });
  await device.openWindow('https://housing.example.com');
  expect(assign.mock.calls.flat()).toEqual(followed);
  expect(opened?.opener).toBeFalsy();
});
