/*
 * Signs a person in through Facebook's script and checks that profile and email were both allowed.
 * The script has to be loaded and `init` called before `authorizeFacebook`. The `grantedScopes` it
 * answers suit `checkFacebookPermissions`, which asks Facebook itself when nothing was reported.
 */
import { libraryOf } from '../script';
import { SignInAbandoned } from './window';

interface Authorisation {
  accessToken: string;
  userID: string;
  grantedScopes?: string | string[];
}
interface Permission {
  permission: string;
  status: string;
}
export interface Facebook {
  init(options: object): void;
  login(answered: (answer: { status: string; authResponse: Authorisation }) => void, options: object): void;
  api(path: string, answered: (answer: { data?: Permission[] }) => void): void;
}

const needed = ['public_profile', 'email'];

export const loadFacebookPlatform = (script: string) => libraryOf<Facebook>('FB', script);

export const loadFacebookAuth = (facebook: Facebook, appId: string) => facebook.init({ appId, cookie: true, xfbml: true, version: 'v3.2' });

/**
 * Any status but `connected` counts as abandoned. `return_scopes` is what brings `grantedScopes`,
 * and `rerequest` has Facebook ask again for a permission that was declined before.
 */
export function authorizeFacebook(facebook: Facebook) {
  return new Promise<Authorisation>((resolve, reject) =>
    facebook.login(({ status, authResponse }) => (status === 'connected' ? resolve(authResponse) : reject(new SignInAbandoned())), {
      scope: needed.join(','),
      return_scopes: true,
      auth_type: 'rerequest',
    }),
  );
}

/** Whether the person has allowed all that a login needs. */
export async function checkFacebookPermissions(facebook: Facebook, scopes: string | string[] = []) {
  // `''.split(',')` gives `['']`, of length 1. Unfiltered, an empty report would pass for a real
  // one, and Facebook would not be asked.
  const reported = (Array.isArray(scopes) ? scopes : scopes.split(',')).filter(Boolean);
  const given = reported.length ? reported : await grantedPermissions(facebook);
  return needed.every(permission => given.includes(permission));
}

/**
 * Facebook lists declined permissions too, hence the filter. An answer without `data` counts as
 * nothing granted.
 */
async function grantedPermissions(facebook: Facebook) {
  const { data = [] } = await new Promise<{ data?: Permission[] }>(resolve => facebook.api('/me/permissions', resolve));
  return data.filter(({ status }) => status === 'granted').map(({ permission }) => permission);
}
