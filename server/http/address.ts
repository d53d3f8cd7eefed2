import { isIPv6, type Socket } from 'node:net';
import type { HttpBindings } from '@hono/node-server';
import type { Context, MiddlewareHandler } from 'hono';
import { cors } from 'hono/cors';
import type { Server } from '../server';

export const isLoopback = (host: string) => /^(localhost|\[?::1]?|127(\.\d+){3})$/i.test(host);

/**
 * Refuses every name but loopback's own. Anybody can point a name at this machine, and their pages would then count as ours.
 * A proxy may use the right name for requests from anywhere, who would then read the outbox.
 */
export const loopbackOnly: MiddlewareHandler = async (c, next) => {
  if (!isLoopback(new URL(c.req.url).hostname)) return c.text('This server answers only as localhost.', 421);
  const isPassedOn = c.req.header('x-forwarded-for') ?? c.req.header('forwarded');
  return isPassedOn ? c.text('Behind a proxy this server must be started with HOST: see its README.', 421) : next();
};

/** The origins in a list that a person has written: an address as browsers show it ends with a slash, and an origin does not. */
export const originsIn = (list = '') => (list.match(/[^\s,]+/g) ?? []).map(address => address.replace(/\/$/, ''));

/** Lets the pages of these origins read the responses. They sign in with tokens: the portal's cookie never counts for them. */
export const answerApps = (origins: readonly string[]) =>
  cors({ origin: [...origins], exposeHeaders: ['Date', 'Content-Disposition', 'VESKA-Rights', 'VESKA-Update'], maxAge: 7200 });

/**
 * The full address of a path, for a letter: at the site's URL, else where the request arrived. Never at the host that a request claims.
 * On loopback the server does not answer at the site's URL.
 */
export function linkTo(c: Context, server: Server, path: string) {
  const { site_url } = server.settings();
  return new URL(path, server.isExposed && /^https?:/i.test(site_url) && URL.canParse(site_url) ? site_url : ownAddress(c)).href;
}

/**
 * The origin under which the browser knows this server. Of https only the proxy knows that takes it off, and it says so in a header.
 * Anybody can send that, but then it changes only what they themselves are answered.
 */
export function originOf(c: Context) {
  const { protocol, host } = new URL(c.req.url);
  return `${/^https\b/i.test(c.req.header('x-forwarded-proto') ?? protocol) ? 'https' : 'http'}://${host}`;
}

/** The network address that a request comes from. In IPv6 one line has more addresses than could be counted, and they share the first half. */
export function senderOf(c: Context) {
  const address = socketOf(c).remoteAddress ?? '';
  if (!isIPv6(address) || address.includes('.')) return address;
  const [start = [], end = []] = address.split('::').map(part => part.split(':').filter(Boolean));
  return [...start, ...Array<string>(8 - start.length - end.length).fill('0'), ...end].slice(0, 4).join(':');
}

const socketOf = (c: Context): Partial<Socket> => (c.env as HttpBindings | undefined)?.incoming?.socket ?? {};

function ownAddress(c: Context) {
  const { localAddress = 'localhost', localPort = 80 } = socketOf(c);
  const host = localAddress.replace(/^::ffff:/, '');
  if (host === '127.0.0.1' || host === '::1') return `http://localhost:${localPort}`;
  return `http://${host.includes(':') ? `[${host}]` : host}:${localPort}`;
}
