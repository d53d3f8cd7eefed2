/*
 * Gives the session tests a server with one known resident and short names for what they do again
 * and again: log in, refresh, change a record, read the last letter. The resident is read once at
 * the start, so `user` keeps its first values after `changeUser`.
 */
import type { Row } from '../../database';
import { seedPassword, serverForTest } from '../../testing';

export const email = 'resident@example.com';
export const ownMember = '/feature/core/coremember/api';

/** A server, and the requests of somebody who stands at its door. */
export function siteForTest() {
  const site = serverForTest();
  const { server, request } = site;
  const user = server.records('Core.User').first({ email })!;
  return {
    ...site,
    user,
    // `sent` is spread last, so a test names just the fields that differ from a correct login.
    login: (sent: Row = {}, path = 'local', headers = {}) =>
      request('POST', `/feature/core/core/login/${path}`, { email, password: seedPassword, ...sent }, headers),
    refresh: (refresh_token: string) => request('POST', '/custom/core/core/generateToken', { refresh_token }),
    // Asks for the member list with the given headers alone, as a probe of whether a token or
    // cookie counts.
    statusWith: async (headers: { [name: string]: string }) => (await request('GET', ownMember, undefined, headers)).status,
    changeUser: (values: Row) => server.records('Core.User').save(values, user.id),
    changeMember: (values: Row) => server.records('Core.Member').save(values, user.member_id),
    changeSettings: (values: Row) => server.records('Core.Setting').save(values, server.settings().id),
    // Relies on the outbox listing the newest letter first.
    lastLetter: () => server.outbox.list()[0]!,
    // Takes the first link up to the next white space. A letter without one makes this throw.
    lastLink: () => new URL(/http\S+/.exec(server.outbox.list()[0]!.body)![0]),
  };
}

export const bearer = (token: string) => ({ authorization: `Bearer ${token}` });
