import { config } from '../config';
import { Aborted, connect, isUnanswered, patient, Refused, send } from '../data';
import { getLogger } from '../log';
import { alert, mayLeavePage } from '../views';
import { endSessionAtServer, logoutUser } from './logout';
import { isSignedIn, refreshMember, restoreUser, session } from './session';
import { forget, stored } from './storage';
import { hasToken, storeTokens, tokenExpired } from './tokens';

interface Headers {
  [name: string]: string;
}

// A second refresh would be refused, since the first one uses up the token.
let newTokenRequest: Promise<void> | undefined;
let isExpiryShown = false;

/** Restores whoever was signed in, and makes every request go out in their name. */
export function setupUser() {
  restoreUser();
  connect({ session: { origin, headers, recover } });
  if (config.isApp && isSignedIn()) refreshMember().catch(() => log().warn('The member could not be read; the stored one serves'));
}

/** The headers of a request that leaves now. */
export function sessionHeaders(): Headers {
  const { id } = session.member;
  const isTokenGood = config.isApp && stateOfToken() === 'good';
  return {
    ...(id ? { 'X-Member': String(id) } : {}),
    ...(isTokenGood ? { Authorization: `Bearer ${stored('jwtToken')}` } : {}),
    ...config.xhrHeaders,
  };
}

/** Buys a new token pair. Everybody who asks meanwhile waits for the same one. */
export function requestToken() {
  return (newTokenRequest ??= refreshInTurn().finally(() => {
    newTokenRequest = undefined;
  }));
}

function origin() {
  if (!config.isApp) return '';
  if (config.serverUrl) return config.serverUrl.replace(/\/$/, '');
  return session.domain && `https://${session.domain}`;
}

async function headers() {
  if (isExpiryShown && isSignedIn()) throw new Aborted();
  if (config.isApp && stateOfToken() === 'expired') {
    await requestToken().catch(problem => {
      log().warn('Request is aborted because the validation is failed');
      throw problem;
    });
  }
  return sessionHeaders();
}

/** Answers whether a request that was refused for its token can be sent again, now with a new one. */
async function recover(sent: Headers) {
  const present = sessionHeaders();
  if (!config.isApp || (!sent['X-Member'] && !sent.Authorization)) return false;
  // What the former person asked for must not be asked again as the next one.
  if (isExpiryShown || sent['X-Member'] !== present['X-Member']) throw new Aborted();
  if (sent.Authorization === present.Authorization) await requestToken();
  return true;
}

/** Renews the token pair, unless another tab that holds the same has done so: asking with a used one would log both out. */
async function refreshInTurn() {
  const { user } = session;
  const held = stored('refreshToken');
  const locks = globalThis.navigator?.locks;
  await (locks ? locks.request('VESKA.refreshToken', unlessRenewed) : unlessRenewed());

  async function unlessRenewed() {
    if (user !== session.user) throw new Aborted();
    const present = stored('refreshToken');
    if (!present || present === held) await refresh();
  }
}

async function refresh() {
  const { user } = session;
  const refresh_token = stored('refreshToken') ?? '';
  const asked = new URLSearchParams({ refresh_token });
  // Everything waits for it, also a call for help.
  const options = { anonymous: true, ...patient() };
  const pair = await send<{ token: string; refresh_token: string }>('POST', '/custom/core/core/generateToken', asked, options).catch(
    problem => {
      // A tunnel, a server that is down and the page of a proxy say nothing about the session.
      const isRefused = problem instanceof Refused && [400, 403, 404, 422].includes(problem.status) && !isUnanswered(problem);
      if (!isRefused && problem.status !== 401) throw problem;
    },
  );

  // Somebody has signed in or out meanwhile, here or in another tab: the tokens on the device are theirs.
  if (user !== session.user || (stored('refreshToken') ?? '') !== refresh_token) {
    if (pair) endSessionAtServer(pair.refresh_token).catch(() => log().warn('The logout did not reach the server'));
    throw new Aborted();
  }
  if (pair?.token) return storeTokens({ jwtToken: pair.token, refreshToken: pair.refresh_token });
  void expire();
  throw new Aborted();
}

async function expire() {
  forget(['jwtToken', 'refreshToken']);
  session.sync?.abort();
  isExpiryShown = true;
  await alert('Your session has expired. Please login again', { title: 'Session Expired' });
  // Whoever has signed in in another tab meanwhile stays, and so may a half-filled document: finished, it waits here for the next login.
  try {
    if (!hasToken() && (await mayLeavePage())) await logoutUser({ evenWhileSyncing: true });
  } finally {
    isExpiryShown = false;
  }
}

function stateOfToken() {
  if (!hasToken()) return 'none';
  try {
    return tokenExpired() ? 'expired' : 'good';
  } catch {
    log().error('Could not parse VESKA.jwtToken'); // Without the error, which would quote the token.
    return 'none';
  }
}

const log = () => getLogger('VESKA.Session');
