/*
 * Takes the session check through three states against a test server: nobody signed in, a live
 * session, and one deleted on the server. Counts of requests and pending timers show whether it
 * asked and whether it goes on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { setUser } from '../../lib/session/session';
import { alert } from '../../lib/views';
import { checkLoggedIn } from './session-check';

vi.mock('../../lib/views', async original => ({ ...(await original()), alert: vi.fn(async () => {}) }));
afterEach(() => void vi.useRealTimers());

test('the check asks only for somebody, goes on while the session lives, and says once that it has ended', async () => {
  const site = serverForTest();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await checkLoggedIn(60_000);
  expect([site.requests.length, vi.getTimerCount()]).toEqual([0, 1]);

  // Drops the round left pending by the first call, so that only one chain of checks runs from
  // here.
  vi.clearAllTimers();
  setUser({ id: site.as('admin@example.com')!.user });
  await checkLoggedIn(60_000);
  expect(alert).not.toHaveBeenCalled();

  site.server.database.run('DELETE FROM sessions'); // The page itself does not know, and goes on naming its member.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.poll(() => alert).toHaveBeenCalledExactlyOnceWith('Your session has expired, please refresh the page');
  // One request found the session alive and one found it gone; after the alert no further round is
  // set.
  expect([site.requests.length, vi.getTimerCount()]).toEqual([2, 0]);
});
