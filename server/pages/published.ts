import type { Caller } from '../records';
import type { Server } from '../server';
import { sql } from '../sql';

/** The groups of people that a page may name as its `security_scheme`. */
export const audiencesOf = ({ features }: Server) => features.flatMap(feature => Object.entries(feature.audiences ?? {}));

/** SQL condition on the table of pages: active, and open to this person. A scheme that no feature knows lets nobody in. */
export function publishedPages({ person, server }: Caller) {
  const theirs = audiencesOf(server)
    .filter(([, includes]) => person && (person.isAdministrator || includes(person)))
    .map(([name]) => name);
  return sql`is_active = 1 AND coalesce(security_scheme, '') IN ${['', 'public', ...theirs]}`;
}
