/*
 * Signs a person in with LinkedIn's script and answers the member's id and token.
 * `authorizeLinkedin` listens for `auth`, waits until the platform is ready, opens the window and
 * settles with whichever comes first, the authorisation or the window's removal.
 */
import { libraryOf } from '../script';
import { SignInAbandoned } from './window';

interface Authorisation {
  member_id: string;
  oauth_token: string;
}
export interface Linkedin {
  init(options: { api_key: string }): void;
  Event: { on(source: Linkedin, name: 'systemReady' | 'auth', happened: () => void): void };
  UI: { Authorize(): { place(): void; onWindowRemove: { subscribe(removed: () => void): void } } };
  User: { isAuthorized(): boolean };
  ENV: { auth: Authorisation };
}

/** LinkedIn's script, once it is ready: it says so only once. */
let ready: Promise<void> | undefined;

export async function authorizeLinkedin(apiKey: string, script: string) {
  const linkedin = await libraryOf<Linkedin>('IN', script);
  // Before the start, which may already say that somebody is signed in there.
  const authorised = new Promise<Authorisation>(resolve => linkedin.Event.on(linkedin, 'auth', () => resolve(linkedin.ENV.auth)));
  // Later calls reuse the first promise, as a second wait for `systemReady` would not end. Their
  // `apiKey` is therefore not used.
  await (ready ??= initLinkedinPlatform(linkedin, apiKey));
  const control = linkedin.UI.Authorize();
  const abandoned = new Promise<never>((_, reject) => {
    // The window may also go after a sign-in that worked, so its removal rejects only while nobody
    // is authorised.
    control.onWindowRemove.subscribe(() => linkedin.User.isAuthorized() || reject(new SignInAbandoned()));
  });
  control.place();
  return Promise.race([authorised, abandoned]);
}

function initLinkedinPlatform(linkedin: Linkedin, api_key: string) {
  return new Promise<void>(resolve => {
    // Listens before `init`, which may report readiness at once.
    linkedin.Event.on(linkedin, 'systemReady', resolve);
    linkedin.init({ api_key });
  });
}
