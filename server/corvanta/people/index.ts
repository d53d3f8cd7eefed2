/*
 * Bundles the rules, routes and page settings for people into one feature; serveLogin and
 * serveLanding each register their own routes.
 */
import type { ServerFeature } from '../../feature';
import { serveLogin } from './login';
import { pageSettings, serveLanding } from './portal';
import { peopleRules, roleRules } from './rules';

export const people: ServerFeature = {
  entities: peopleRules,
  everyEntity: roleRules,
  routes(server) {
    serveLogin(server);
    serveLanding(server);
  },
  config: () => pageSettings,
};
