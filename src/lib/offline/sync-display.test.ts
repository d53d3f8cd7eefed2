/*
 * Checks that a running transfer moves the sync bar within its step, and only when it is larger
 * than the limit set for its direction.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { configure } from '../config';
import { Emitter, vent } from '../data';
import type { OfflineCopy } from './offline-copy';
import { SyncDisplay } from './sync-display';

// One step done and half of the second make 1.5 of 4, so 37.50. A total of 1000 only equals the
// limit, which is not enough.
test.each([
  ['a large download', 'download', 2000, [[1, 4, '37.50']]],
  ['a small download', 'download', 1000, []],
  ['an upload, for which no size is set', 'upload', 2000, []],
] as const)('half of %s in the second of four steps', (_, direction, total, said) => {
  configure({ showXhrDownloadProgress: 1000 });
  const copy = Object.assign(new Emitter(), { state: { way: 'pull', unsent: {}, refused: [] } });
  const display = new SyncDisplay(copy as unknown as OfflineCopy);
  onTestFinished(() => display.destroy());
  copy.trigger('progress', 'pull', 1, 4);
  // Listening starts after the step was reported, so that its own event is not recorded.
  const heard = vi.fn();
  for (const way of ['pull', 'push'] as const) {
    vent.on(`trigger:app:sync:${way}:progress`, heard);
    onTestFinished(() => void vent.off(`trigger:app:sync:${way}:progress`));
  }
  vent.trigger('trigger:request:progress', { hasSpinner: false }, { direction, loaded: total / 2, total });
  expect(heard.mock.calls).toEqual(said);
});
