/*
 * Checks where `openWindow` sends an address, by comparing the navigation of a stubbed location
 * and the opener left on a stubbed window.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { device } from './device';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['/rules', 'a new window, which cannot reach this one', { opener: 'the app' }, [[], null]],
  ['/rules', 'this window where the browser opens none', null, [['/rules'], undefined]],
  ['tel:000', 'the app that it is for, without an empty window', { opener: 'never opened' }, [['tel:000'], 'never opened']],
])('%s is shown in %s', async (address, _, opened, outcome) => {
  const assign = vi.fn();
  // The stub hands out its window for any address, so an untouched `opener` in the last row proves
  // that `open` was not called.
  vi.stubGlobal('window', { open: () => opened });
  vi.stubGlobal('location', { href: 'https://site.example/app/', assign });
  await device.openWindow(address);
  expect([assign.mock.calls.flat(), opened?.opener]).toEqual(outcome);
});
