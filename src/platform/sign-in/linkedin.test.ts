/*
 * Plays LinkedIn's global `IN` through two sign-ins: in the first `place` closes the window, in
 * the second it reports `auth`. The single `init` at the end shows that the platform is started
 * once for both.
 */
import { expect, test, vi } from 'vitest';
import { authorizeLinkedin, type Linkedin } from './linkedin';
import { SignInAbandoned } from './window';

test('a LinkedIn window that is closed half way ends the sign-in, and the next one goes through', async () => {
  const heard: { [name: string]: () => void } = {};
  let closeWindow = () => {};
  const auth = { member_id: 'm', oauth_token: 't' };
  // Looks `closeWindow` up when called, after `subscribe` has replaced it; passed directly, it
  // would stay the empty function.
  const place = vi.fn(() => closeWindow());
  const linkedin: Linkedin = {
    init: vi.fn(() => {
      expect(heard.auth).toBeDefined(); // Who is signed in there already is told at once.
      heard.systemReady!();
    }),
    Event: { on: (_, name, happened) => (heard[name] = happened) },
    UI: { Authorize: () => ({ place, onWindowRemove: { subscribe: removed => (closeWindow = removed) } }) },
    User: { isAuthorized: () => false },
    ENV: { auth },
  };
  // `libraryOf` finds this object, so the empty address is never loaded.
  vi.stubGlobal('IN', linkedin);
  await expect(authorizeLinkedin('key', '')).rejects.toBeInstanceOf(SignInAbandoned);
  place.mockImplementation(() => heard.auth!());
  expect(await authorizeLinkedin('key', '')).toBe(auth);
  expect(linkedin.init).toHaveBeenCalledExactlyOnceWith({ api_key: 'key' });
});
