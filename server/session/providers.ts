import type { Database, Row } from '../database';
import { Problem } from '../problem';
import type { Server } from '../server';
import { findAccount, type Account } from './accounts';
import { findCode, keepCode, useCode } from './codes';
import { textOf } from './fields';
import { digest } from './secrets';

/** Who a provider says that somebody is. `email` only where the provider has made sure of it. */
export interface Profile {
  id: string;
  email?: string;
  /** From the stand-in: the account itself, and a digest of the password hash that it had then. */
  account?: { id: number; password: string };
}

interface Provider {
  /** As the pages' settings list it. */
  name: 'Google' | 'Facebook' | 'Linkedin';
  key(): string;
  tokenField: string;
  idField?: string;
  column?: 'facebook_id' | 'linkedin_id';
  /** Not for tokens that this server fetched itself, and so knows already. */
  ask?(token: string, key: string): Promise<Profile | undefined>;
}

/** The key that makes this server play the provider itself. */
export const standIn = 'stand-in';

export const providers = new Map<string, Provider>([
  ['google', { name: 'Google', key: () => process.env.GOOGLE_CLIENT_ID ?? standIn, tokenField: 'google_id_token', ask: askGoogle }],
  [
    'facebook',
    {
      name: 'Facebook',
      key: () => process.env.FACEBOOK_APP_ID ?? '',
      tokenField: 'facebook_access_token',
      idField: 'facebook_user_id',
      column: 'facebook_id',
      ask: askFacebook,
    },
  ],
  [
    'linkedin',
    {
      name: 'Linkedin',
      key: () => process.env.LINKEDIN_CLIENT_ID ?? '',
      tokenField: 'linkedin_oauth_token',
      idField: 'linkedin_member_id',
      column: 'linkedin_id',
    },
  ],
]);

/** Only the token counts. Ids and addresses that come with it are what anybody could send. */
export async function accountAtProvider({ database }: Server, name: string, sent: Row) {
  const provider = providers.get(name);
  if (!provider?.key()) throw new Problem(404, 'This way of logging in is not offered here.');
  const token = textOf(sent[provider.tokenField]);
  const profile = isAskedItself(provider) ? await provider.ask!(token, provider.key()) : knownProfile(database, name, token);
  if (!profile) throw unconfirmed(provider);
  const account = accountOf(database, provider, profile);
  if (!account) throw refusal(`There is no account here for this ${provider.name} login.`);
  return account;
}

/** Ends a token that this server vouched for. Called only once its owner is in: each step of a login brings it again. */
export function useUpToken(database: Database, name: string, sent: Row) {
  const provider = providers.get(name)!;
  const token = textOf(sent[provider.tokenField]);
  if (!isAskedItself(provider) && !useCode(database, 'provider', digest(name + token), token)) throw unconfirmed(provider);
}

/** The stand-in names the account, since an address can pass to somebody else. A new password ends what it has said. */
export const standInProfile = ({ id, password }: Account): Profile => ({
  id: `${standIn}-${id}`,
  account: { id, password: digest(password ?? '') },
});

/** Keeps whose a token is, and answers the fields with which its owner logs in. */
export function vouchFor(database: Database, name: string, token: string, profile: Profile) {
  const { tokenField, idField } = providers.get(name)!;
  keepCode(database, 'provider', digest(name + token), token, JSON.stringify(profile));
  return { [tokenField]: token, ...(idField && { [idField]: profile.id }) };
}

/** Nothing when the provider refuses. */
export async function askProvider(address: string, init?: RequestInit): Promise<Row | undefined> {
  const answer = await fetch(address, { ...init, signal: AbortSignal.timeout(10_000) }).catch(() => {
    throw refusal('The provider could not be reached. Please try again.');
  });
  return answer.ok ? ((await answer.json()) as Row) : undefined;
}

const isAskedItself = ({ ask, key }: Provider) => Boolean(ask) && key() !== standIn;

function accountOf(database: Database, { column }: Provider, { id, email = '', account: named }: Profile) {
  if (!named) return (column && findAccount(database, column, id)) ?? findAccount(database, 'email', email);
  const account = findAccount(database, 'id', named.id);
  return digest(account?.password ?? '') === named.password ? account : undefined;
}

function knownProfile(database: Database, name: string, token: string): Profile | undefined {
  const found = findCode(database, 'provider', digest(name + token), token);
  return found && JSON.parse(found.note);
}

// Here and at Facebook: a token that was made for another app is as good as none.
async function askGoogle(id_token: string, clientId: string) {
  const claims = await askProvider('https://oauth2.googleapis.com/tokeninfo', { method: 'POST', body: new URLSearchParams({ id_token }) });
  if (claims?.aud === clientId && String(claims.email_verified) === 'true') return { id: claims.sub, email: claims.email };
}

async function askFacebook(token: string, appId: string) {
  const ask = (path: string) => askProvider(`https://graph.facebook.com/${path}`, { headers: { authorization: `Bearer ${token}` } });
  const [app, person] = await Promise.all([ask('app'), ask('me?fields=id,email')]);
  if (app?.id === appId && person) return { id: person.id, email: person.email };
}

const refusal = (message: string) => new Problem(403, message, { type: 'AuthInvalidCredentialsException' });

const unconfirmed = ({ name }: Provider) => refusal(`${name} did not confirm your login. Please try again.`);
