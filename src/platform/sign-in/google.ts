/*
 * Gets an ID token through Google's sign-in window. `googleIdToken` loads the script, then its
 * `auth2` part, starts that with the client id, signs out and only then signs in.
 */
import { libraryOf } from '../script';
import { SignInAbandoned } from './window';

interface GoogleAuth {
  signOut(): Promise<void>;
  signIn(): Promise<{ getAuthResponse(): { id_token: string } }>;
  /**
   * This makes the object a thenable, which `await` would try to unwrap.
   */
  then(ready: () => void, failed: (problem: unknown) => void): void;
}
interface Google {
  load(library: string, handlers: { callback(): void; onerror(problem: unknown): void }): void;
  auth2?: { init(options: { client_id: string }): GoogleAuth };
}

export const loadGooglePlatform = (script: string) => libraryOf<Google>('gapi', script);

export async function loadGoogleAuth(google: Google) {
  // `auth2` appears on the global object once it is loaded, so later calls skip this.
  if (!google.auth2) await new Promise<void>((callback, onerror) => google.load('auth2', { callback, onerror }));
  return google.auth2!;
}

export async function googleIdToken(clientId: string, script: string) {
  const auth = (await loadGoogleAuth(await loadGooglePlatform(script))).init({ client_id: clientId });
  // Awaited directly, it would resolve with itself for ever.
  await new Promise<void>((ready, failed) => auth.then(() => ready(), failed));
  // Otherwise the last person's Google account would be taken without a question.
  await auth.signOut();
  // Both codes mean that the person closed the window or refused, which callers can tell by
  // `SignInAbandoned`. Any other problem is passed on unchanged.
  const user = await auth.signIn().then(undefined, (problem: { error?: string }) => {
    throw problem.error === 'popup_closed_by_user' || problem.error === 'access_denied' ? new SignInAbandoned() : problem;
  });
  return user.getAuthResponse().id_token;
}
