import type { Database } from '../database';

/** A row of the users' table. `password` is its hash. */
export interface Account {
  id: number;
  email: string;
  password: string | null;
  active: number;
  accepted_eula: number;
  reset_password_next_login: number;
}

export function findAccount(database: Database, by: 'id' | 'email' | 'facebook_id' | 'linkedin_id', value: string | number) {
  if (!value) return;
  return database.get(`SELECT * FROM plugin_core_users WHERE ${by} = ? COLLATE NOCASE ORDER BY id`, [value]) as Account | undefined;
}

export const memberOf = (database: Database, user: number) =>
  database.get('SELECT * FROM plugin_core_members WHERE user_id = ? ORDER BY id', [user]);
