import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { Database } from '../database';
import { originOf } from '../http/address';
import { Problem } from '../problem';
import { closeSession, findSession, lifetimes, type Session } from './sessions';

const cookieName = 'veska_session';

export const sessionExpired = () => new Problem(401, 'Your session has expired. Please login again');

export const foreignMember = () => new Problem(403, 'This member does not belong to your login.');

/** The session that a request carries: the app's bearer token, else the portal's cookie. */
export function sessionOf(c: Context, database: Database): Session | undefined {
  const token = bearerOf(c);
  const cookie = cookieOf(c);
  const session = token ? findSession(database, 'access', token) : cookie ? findSession(database, 'cookie', cookie) : undefined;
  const claimed = c.req.header('x-member');
  if (!session && (token || claimed)) throw sessionExpired();
  if (session && claimed && claimed !== String(session.member)) throw foreignMember();
  if (!session?.mustChangePassword) return session;
  // The portal's sign-in leads on to the new password. The app has no such step, so it is told the way.
  if (token) throw new Problem(403, 'You must choose a new password first. Please log out and use "Forgotten Password".');
}

export function closeSessionOf(c: Context, database: Database) {
  const token = bearerOf(c);
  const cookie = isFromPortal(c) && getCookie(c, cookieName);
  if (token) closeSession(database, token);
  if (!cookie) return;
  closeSession(database, cookie);
  deleteCookie(c, cookieName, { path: '/' });
}

/** Only the portal's own pages get one: another site could otherwise sign a visitor in as somebody else. */
export function giveCookie(c: Context, cookie: string) {
  if (!isFromPortal(c)) return;
  const secure = originOf(c).startsWith('https:');
  setCookie(c, cookieName, cookie, { httpOnly: true, sameSite: 'Lax', secure, path: '/', maxAge: lifetimes.cookie / 1000 });
}

/** Browsers say where a request comes from; whoever says nothing is no browser, and carries nobody else's cookie. */
export function isCrossSite(c: Context) {
  const site = c.req.header('sec-fetch-site');
  if (site) return site !== 'same-origin' && site !== 'none';
  const origin = c.req.header('origin');
  return origin !== undefined && origin !== originOf(c);
}

const bearerOf = (c: Context) => c.req.header('authorization')?.match(/^Bearer (.+)$/i)?.[1];

/** A link on another site may lead to a page of ours. Nothing else that it sends acts in the visitor's name. */
function cookieOf(c: Context) {
  const isOpeningPage = c.req.method === 'GET' && c.req.header('sec-fetch-dest') === 'document';
  return isFromPortal(c) || isOpeningPage ? getCookie(c, cookieName) : undefined;
}

/** Whether a page of the portal is asking. The app shares its origin here, and must neither borrow the portal's session nor end it. */
function isFromPortal(c: Context) {
  const isFromApp = /^https?:\/\/[^/]+\/app(\/|\?|$)/.test(c.req.header('referer') ?? '');
  return !isFromApp && !isCrossSite(c);
}
