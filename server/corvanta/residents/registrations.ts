/*
 * Serves the requests with which staff switch a resident's access on or off, or clear an old
 * account that blocks an address. Each runs its checks and changes in one transaction, so a
 * `Problem` thrown on the way leaves nothing half done. What a caller may touch is decided per
 * resident by `residentInCare`.
 */
import type { Context } from 'hono';
import { administers, loginOf, rolesOf } from '../../core/people/people';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { erase, type Caller } from '../../records';
import type { Server } from '../../server';
import { dropCode } from '../../session';
import { sql, tableOf } from '../../sql';
import { idsOf } from '../conditions';
import { invite } from './invitations';
import { employeeOf } from '../person';
import { actions, refuseOutOfLease, refuseStarrez, residentInCare } from './rights';

export function serveRegistrations(server: Server) {
  const serve = (name: string, work: (c: Context, caller: Caller, sent: Record<string, unknown>) => void) =>
    server.app.post(`${actions}/${name}`, async c => {
      // Read before the transaction starts, because `work` runs without waiting for anything.
      const sent = await bodyOf(c);
      server.database.transaction(() => work(c, server.callerOf(c), sent));
      return c.json({ success: true });
    });

  serve('activate', (c, caller, { student_id }) => {
    const member = setActive(caller, student_id, 1);
    // Without a password of their own they could still not log in.
    if (!loginOf(caller, member)) invite(c, server, member);
  });
  // Also somebody who is not active yet, and could otherwise still become so by their invitation.
  serve('deactivate', (_, caller, { student_id }) => dropCode(caller.database, 'invitation', setActive(caller, student_id, 0)));
  serve('delete_existing_student', (_, caller, { email }) => clearAccount(caller, typeof email === 'string' ? email.trim() : ''));
}

/**
 * Refuses before it saves, and returns the member's id instead of the resident's, since logins and
 * invitations belong to the member.
 */
function setActive(caller: Caller, id: unknown, active: 0 | 1): number {
  const resident = residentInCare(caller, id);
  refuseStarrez(resident);
  refuseOutOfLease(resident);
  caller.records('Corvanta.Student').save({ _member_id: { id: resident.member_id, active } }, resident.id);
  return resident.member_id;
}

/** Frees an address that a former resident's account still holds. Anybody who is more than a resident here keeps theirs. */
function clearAccount(caller: Caller, email: string) {
  const { database } = caller;
  const own = employeeOf(caller);
  const members = database.column(sql`
    SELECT id FROM ${tableOf('Core.Member')} WHERE email = ${email} OR user_id IN ${idsOf('Core.User', sql`email = ${email}`)}`);
  // Follows the link between login and member in both directions, so an account is found whole
  // even if its two halves hold different addresses.
  const logins = database.column(sql`SELECT id FROM ${tableOf('Core.User')} WHERE email = ${email} OR member_id IN ${members}`);
  if (!email || (!members.length && !logins.length)) throw new Problem(404, 'Nothing is held for this email address.');

  // A left-over account has no roles, so it passes the checks on them below.
  const roles = members.flatMap(member => rolesOf(caller, member));
  const isAdministrator = database.get(sql`SELECT 1 FROM ${tableOf('Core.User')} WHERE id IN ${logins} AND ${administers()}`);
  const isMore = logins.includes(own.user) || roles.some(({ entity }) => entity.name !== 'Corvanta.Student') || isAdministrator;
  if (isMore) throw new Problem(403, 'This login has other roles too, so it cannot be cleared here.');
  // All residents are checked before the first is erased: one in another property's care stops the
  // whole request.
  for (const { id } of roles) refuseStarrez(residentInCare(caller, id));

  for (const id of logins) erase(caller.server.system, 'Core.User', id);
  for (const id of members) erase(caller.server.system, 'Core.Member', id);
}
