import { dayOf } from '../../../src/lib/entity';
import { administers, loginOf, rolesOf } from '../../core/people/people';
import type { Database } from '../../database';
import { storedRow, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { dropCode, invitedMembers } from '../../session';
import { sql, tableOf } from '../../sql';

/** The logins that were switched off with a lease, and go on again with it. */
export const closedWithLeaseTable = 'CREATE TABLE IF NOT EXISTS closed_with_lease (login INTEGER PRIMARY KEY);';

/** Whether somebody still has a role here: a resident has one until the end of their lease. */
export const isExpected = (server: Server, member: number) =>
  rolesOf(server.system, member).some(
    ({ entity, id }) => entity.name !== 'Corvanta.Student' || storedRow(server.database, entity, id)!.lease_end >= dayOf(),
  );

/** Ends the access of residents with their lease: staff read that it is so, and cannot do it themselves. */
export function closeEndedLeases(server: Server) {
  const { database } = server;
  const ended = sql`SELECT member_id FROM ${tableOf('Corvanta.Student')} WHERE lease_end < ${dayOf()}`;
  // Only once: an administrator may let somebody in again. Some of these are so by their group alone, without a role.
  const open = sql`active = 1 AND member_id IN (${ended}) AND id NOT IN (SELECT login FROM closed_with_lease) AND NOT ${administers()}`;
  for (const { id, member_id } of database.all(sql`SELECT id, member_id FROM ${tableOf('Core.User')} WHERE ${open}`)) {
    if (isExpected(server, member_id)) continue;
    server.records('Core.User').save({ active: 0 }, id);
    rememberClosing(database, id);
  }
  // Whoever was invited back and did not come would still be let in by a new password.
  const stayedAway = sql`active IS NOT 1 AND member_id IN (${ended}) AND member_id IN ${invitedMembers}`;
  for (const member of database.column<number>(sql`SELECT member_id FROM ${tableOf('Core.User')} WHERE ${stayedAway}`))
    if (!isExpected(server, member)) dropCode(database, 'invitation', member);
}

/** Gives the access back once the lease is prolonged, or its resident has come to work here. */
export function reopenLogin({ server, database }: Caller, member: number) {
  const login = loginOf(server.system, member)?.id;
  const isClosed = login && database.get(sql`SELECT 1 FROM closed_with_lease WHERE login = ${login}`);
  if (!isClosed || !isExpected(server, member)) return;
  server.records('Core.User').save({ active: 1 }, login);
  forgetClosing(database, login);
}

/** Whoever is switched off or on by a person stays so, whatever has become of their lease. */
export const closedLoginRules: EntityRules = {
  afterSave({ id, values, before }, { database, server }) {
    if (before?.active && values.active === 0) forgetClosing(database, id);
    const isLetIn = before && !before.active && values.active;
    if (isLetIn && !isExpected(server, before.member_id)) rememberClosing(database, id);
  },
};

const rememberClosing = (database: Database, login: number) => database.run(sql`INSERT OR IGNORE INTO closed_with_lease VALUES (${login})`);

const forgetClosing = (database: Database, login: number) => database.run(sql`DELETE FROM closed_with_lease WHERE login = ${login}`);
