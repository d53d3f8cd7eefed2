import type { Caller } from '../records';
import { sql } from '../sql';

/** SQL condition on the table of pages: active, and open to this person. A scheme that no feature knows lets nobody in. */
export function publishedPages({ person, server }: Caller) {
  const all = server.features.flatMap(feature => Object.entries(feature.audiences ?? {}));
  const theirs = all.filter(([, includes]) => person && (person.isAdministrator || includes(person))).map(([name]) => name);
  return sql`is_active = 1 AND coalesce(security_scheme, '') IN ${['', 'public', ...theirs]}`;
}
