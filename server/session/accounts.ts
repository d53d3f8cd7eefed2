import type { Database, Row } from '../database';
import { Caller } from '../records';
import type { Server } from '../server';

/** A row of the users' table. `password` is its hash. */
export interface Account {
  id: number;
  email: string;
  member_id: number | null;
  password: string | null;
  active: number;
  accepted_eula: number;
  reset_password_next_login: number;
}

export function findAccount(database: Database, by: 'id' | 'email', value: string | number) {
  if (!value) return;
  return database.get(`SELECT * FROM plugin_core_users WHERE ${by} = ? COLLATE NOCASE ORDER BY id`, [value]) as Account | undefined;
}

export const memberOf = (database: Database, user: number) =>
  database.get('SELECT * FROM plugin_core_members WHERE user_id = ? ORDER BY id', [user]);

/** The account as a login answers it, and as a portal page carries it: what its owner may read, and the names of their groups. */
export function signedInUser(server: Server, user: number) {
  const person = server.describe({ user });
  const own = new Caller(server, person);
  const groups = server.records('Core.User').get(user, 'groups')._groups ?? [];
  return {
    ...own.records('Core.User').get(user),
    _member: own.records('Core.Member').first({ id: person.member, expand: 'image' }),
    _groups: groups.map(({ id, name }: Row) => ({ id, name })),
    isGod: person.isAdministrator,
  };
}
