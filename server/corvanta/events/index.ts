/*
 * Gathers what the server needs for events: tables, rules, routes, the waiver's address and the
 * seeded pages. At the start it fills booked_then just for bookings that have no row there, so
 * prices noted earlier stay.
 */
import type { ServerFeature } from '../../feature';
import { sql } from '../../sql';
import { cardTables, serveBookings } from './bookings';
import { seedPublicPages, serveSplash, waiverUrl } from './public-pages';
import { bookedThenTable, noteBookings } from './reports';
import { eventRules } from './rules';

export const events: ServerFeature = {
  tables: cardTables + bookedThenTable,
  entities: eventRules,
  routes(server) {
    serveBookings(server);
    serveSplash(server);
  },
  config: () => ({ waiverUrl }),
  /** What an older version has sold. */
  start: ({ database }) => void noteBookings(database, sql`id NOT IN (SELECT booking FROM booked_then)`),
  seed: seedPublicPages,
};
