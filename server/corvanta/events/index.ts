import type { ServerFeature } from '../../feature';
import { cardTables, serveBookings } from './bookings';
import { eventRules } from './rules';

export const events: ServerFeature = { tables: cardTables, entities: eventRules, routes: serveBookings };
