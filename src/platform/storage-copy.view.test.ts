/*
 * Plays several starts of a phone whose localStorage lags behind its copy in the cache. The newer
 * copy has to win, even with the clock put back, a full storage must not keep a change out of the
 * copy, and a copy that cannot be renewed has to go. The steps build on each other, so their order
 * matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { keepCopyOfStorage } from './storage-copy';
import { deviceStorage } from './storages';

test('a phone starts with what was stored last, also where that had not reached its disk', async () => {
  // Writes past `deviceStorage`, so that setting up the disk makes no new copy.
  const startWith = (entries: object) => {
    localStorage.clear();
    Object.assign(localStorage, entries);
    return keepCopyOfStorage();
  };
  const copied = () => vi.waitFor(async () => expect(await (await caches.match('/VESKA.storage'))?.json()).toEqual({ ...localStorage }));

  await startWith({});
  deviceStorage.setItem('VESKA.user', 'Mia');
  deviceStorage.setItem('VESKA.refreshToken', 'first');
  await copied();
  await startWith({}); // Of its first minute, nothing had reached it.
  expect(deviceStorage.getItem('VESKA.user')).toBe('Mia');

  // Keeps the number of changes as it was here; the copy made after `second` has a higher one and
  // is taken over.
  const onDisk = { ...localStorage };
  deviceStorage.setItem('VESKA.refreshToken', 'second');
  await copied();
  await startWith(onDisk);
  expect({ ...localStorage }).toMatchObject({ 'VESKA.user': 'Mia', 'VESKA.refreshToken': 'second' });

  // Only `Date` is faked, so the timeout in `keepCopyOfStorage` still runs.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 }); // The phone's clock was ahead, and has been put right.
  onTestFinished(() => void vi.useRealTimers());
  deviceStorage.removeItem('VESKA.user');
  await copied();
  await startWith(onDisk);
  expect(deviceStorage.getItem('VESKA.user')).toBeNull();

  deviceStorage.setItem('VESKA.user', 'Mia');
  await copied();
  const isFull = new DOMException('The storage is full', 'QuotaExceededError');
  // `deviceStorage` now holds the value in memory only. The copy is made from its `toJSON`, and so
  // has `third` although localStorage refused it.
  const storing = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw isFull;
  });
  deviceStorage.setItem('VESKA.refreshToken', 'third');
  await vi.waitFor(async () =>
    expect(await (await caches.match('/VESKA.storage'))?.json()).toMatchObject({ 'VESKA.refreshToken': 'third' }),
  );
  storing.mockRestore();

  // The old copy still names Mia and would bring her back at the next start.
  vi.spyOn(Cache.prototype, 'put').mockRejectedValue(new DOMException('The phone is full', 'QuotaExceededError'));
  deviceStorage.removeItem('VESKA.user');
  await vi.waitFor(async () => expect(await caches.match('/VESKA.storage')).toBeUndefined());
});
