/*
 * Joins the record rules for places with the routes for housing lookups and universities of a
 * property.
 */
import type { ServerFeature } from '../../feature';
import { serveHousingCategories, serveHousingLink } from './lookups';
import { placeRules, servePlaces } from './rules';

export const places: ServerFeature = {
  entities: placeRules,
  routes(server) {
    serveHousingLink(server);
    serveHousingCategories(server);
    servePlaces(server);
  },
};
