import type { ServerFeature } from '../../feature';
import { cardTables, serveBookings } from './bookings';
import { seedPublicPages, serveSplash, waiverUrl } from './public-pages';
import { bookedThenTable } from './reports';
import { eventRules } from './rules';

export const events: ServerFeature = {
  tables: cardTables + bookedThenTable,
  entities: eventRules,
  routes(server) {
    serveBookings(server);
    serveSplash(server);
  },
  config: () => ({ waiverUrl }),
  seed: seedPublicPages,
};
