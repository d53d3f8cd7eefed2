import type { ServerFeature } from '../../feature';
import { serveHousingLink } from './lookups';
import { placeRules, servePlaces } from './rules';

export const places: ServerFeature = {
  entities: placeRules,
  routes(server) {
    serveHousingLink(server);
    servePlaces(server);
  },
};
