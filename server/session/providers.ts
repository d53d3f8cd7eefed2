import type { Database, Row } from '../database';
import { Problem } from '../problem';
import type { Server } from '../server';
import { findAccount, type Account } from './accounts';
import { findCode, keepCode, useCode } from './codes';
import { textOf } from './fields';
import { digest, newSecret } from './secrets';

interface Provider {
  /** As the pages' settings list it. */
  name: 'Google' | 'Facebook' | 'Linkedin';
  /** "stand-in", for which the client comes to this server: it plays the provider. Without it there is no button. */
  key?: string;
  tokenField: string;
  idField?: string;
}

export function providers(): { [Name in 'google' | 'facebook' | 'linkedin']: Provider } {
  const { GOOGLE_CLIENT_ID = 'stand-in', FACEBOOK_APP_ID, LINKEDIN_CLIENT_ID } = process.env;
  return {
    google: { name: 'Google', key: GOOGLE_CLIENT_ID, tokenField: 'google_id_token' },
    facebook: { name: 'Facebook', key: FACEBOOK_APP_ID, tokenField: 'facebook_access_token', idField: 'facebook_user_id' },
    linkedin: { name: 'Linkedin', key: LINKEDIN_CLIENT_ID, tokenField: 'linkedin_oauth_token', idField: 'linkedin_member_id' },
  };
}

export function providerNamed(name: string) {
  const provider = (providers() as { [name: string]: Provider | undefined })[name];
  if (!provider?.key) throw new Problem(404, 'This way of logging in is not offered here.');
  return provider;
}

/** Only the token counts. Ids and addresses that come with it are what anybody could send. */
export function accountAtProvider({ database }: Server, name: string, sent: Row) {
  const provider = providerNamed(name);
  const token = textOf(sent[provider.tokenField]);
  const found = findCode(database, 'provider', digest(name + token), token);
  const [id, password] = found ? JSON.parse(found.note) : [];
  const account = findAccount(database, 'id', id);
  if (!account || digest(account.password ?? '') !== password) throw unconfirmed(provider);
  return account;
}

/** Ends a token. Called only once its owner is in: each step of a login brings it again. */
export function useUpToken(database: Database, name: string, sent: Row) {
  const provider = providerNamed(name);
  const token = textOf(sent[provider.tokenField]);
  if (!useCode(database, 'provider', digest(name + token), token)) throw unconfirmed(provider);
}

/**
 * Answers the fields with which the owner of this account logs in. The token stands for the account itself, since an address can pass to
 * somebody else, and ends with its password.
 */
export function vouchFor(database: Database, name: string, { id, password }: Account) {
  const { tokenField, idField } = providerNamed(name);
  const token = newSecret();
  keepCode(database, 'provider', digest(name + token), token, JSON.stringify([id, digest(password ?? '')]));
  return { [tokenField]: token, ...(idField && { [idField]: `stand-in-${id}` }) };
}

const unconfirmed = ({ name }: Provider) =>
  new Problem(403, `${name} did not confirm your login. Please try again.`, { type: 'AuthInvalidCredentialsException' });
