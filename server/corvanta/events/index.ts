import type { ServerFeature } from '../../feature';
import { cardTables, serveBookings } from './bookings';
import { seedPublicPages, serveSplash, waiverUrl } from './public-pages';
import { eventRules } from './rules';

export const events: ServerFeature = {
  tables: cardTables,
  entities: eventRules,
  routes(server) {
    serveBookings(server);
    serveSplash(server);
  },
  config: () => ({ waiverUrl }),
  seed: seedPublicPages,
};
