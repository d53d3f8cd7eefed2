import { randomUUID } from 'node:crypto';
import type { Database } from '../database';
import { days, minutes } from './durations';
import { digest, newSecret, signature } from './secrets';

export interface TokenPair {
  jwtToken: string;
  refreshToken: string;
}
export interface Session {
  id: number;
  user: number;
  member?: number | null;
  mustChangePassword?: number;
}

export const lifetimes = { accessToken: minutes(15), refreshToken: days(60), cookie: days(30) };

/** One row a login. The app holds its token pair, the portal its cookie; only their digests stand here. */
export const sessionTables = `
  CREATE TABLE IF NOT EXISTS sessions (
    id INTEGER PRIMARY KEY AUTOINCREMENT, user INTEGER NOT NULL,
    access TEXT UNIQUE, access_until INTEGER, refresh TEXT UNIQUE, refresh_until INTEGER, cookie TEXT UNIQUE, cookie_until INTEGER,
    push_token TEXT UNIQUE
  );
  CREATE INDEX IF NOT EXISTS sessions_user ON sessions (user);`;

export function openSession(database: Database, user: number): TokenPair & { cookie: string } {
  const cookie = newSecret();
  return database.transaction(() => {
    database.run('DELETE FROM sessions WHERE refresh_until < ?', [Date.now()]);
    const id = database.run('INSERT INTO sessions (user, cookie, cookie_until) VALUES (?, ?, ?)', [
      user,
      digest(cookie),
      Date.now() + lifetimes.cookie,
    ]);
    return { ...renewTokens(database, { id, user }), cookie };
  });
}

/** The new pair takes the place of the old one, which is why a refresh token works once. */
export function renewTokens(database: Database, { id, user }: Session): TokenPair {
  const now = Date.now();
  const pair = { jwtToken: accessToken(database, user, now), refreshToken: newSecret() };
  database.run('UPDATE sessions SET access = ?, access_until = ?, refresh = ?, refresh_until = ? WHERE id = ?', [
    digest(pair.jwtToken),
    now + lifetimes.accessToken,
    digest(pair.refreshToken),
    now + lifetimes.refreshToken,
    id,
  ]);
  return pair;
}

/** An account that was switched off or deleted has no session, whatever it still holds. */
export function findSession(database: Database, kind: 'access' | 'refresh' | 'cookie', secret: string) {
  return database.get(
    `SELECT sessions.id, user, member_id AS member, reset_password_next_login AS mustChangePassword
     FROM sessions JOIN plugin_core_users users ON users.id = user
     WHERE ${kind} = ? AND ${kind}_until > ? AND users.active`,
    [digest(secret), Date.now()],
  ) as Session | undefined;
}

/** Whether the member is signed in anywhere. */
export const hasSession = (database: Database, member: number) =>
  !!database.get(
    `SELECT 1 FROM sessions JOIN plugin_core_users users ON users.id = user
     WHERE member_id = ?1 AND users.active AND (refresh_until > ?2 OR cookie_until > ?2)`,
    [member, Date.now()],
  );

/** Ends the session that this secret belongs to: its access token, its refresh token or its cookie. */
export function closeSession(database: Database, secret: string) {
  database.run('DELETE FROM sessions WHERE access = ?1 OR refresh = ?1 OR cookie = ?1', [digest(secret)]);
}

export function closeSessionsOf(database: Database, user: number, except = 0) {
  database.run('DELETE FROM sessions WHERE user = ? AND id != ?', [user, except]);
}

function accessToken(database: Database, user: number, now: number) {
  const seconds = (time: number) => Math.floor(time / 1000);
  const claims = { sub: String(user), iat: seconds(now), exp: seconds(now + lifetimes.accessToken), jti: randomUUID() };
  const signed = [{ alg: 'HS256', typ: 'JWT' }, claims].map(part => Buffer.from(JSON.stringify(part)).toString('base64url')).join('.');
  return `${signed}.${signature(database, signed)}`;
}
