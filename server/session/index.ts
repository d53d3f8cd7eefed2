import type { ServerFeature } from '../feature';
import { attemptTables } from './attempts';
import { sessionOf } from './caller';
import { codeTables } from './codes';
import { sessionTables } from './sessions';

export { cookieName } from './caller';
export { hashPassword } from './passwords';
export { openSession } from './sessions';

/** Who is signed in, and every way to get there. */
export const sessions: ServerFeature = {
  tables: sessionTables + attemptTables + codeTables,
  identify(c, { database }) {
    const session = sessionOf(c, database);
    return session && { user: session.user };
  },
};
