import type { ServerFeature } from '../feature';
import { cardTables, serveBookings } from './events/bookings';
import { serveCheckInForms } from './residents/check-in-forms';
import { serveCommunity } from './residents/community';
import { serveLogin } from './people/login';
import { serveHousingLink } from './places/lookups';
import { announcementTables, announceScheduled, countAsAnnounced, serveNotifications, welfareForm } from './notifications';
import { describe } from './person';
import { pageSettings, serveLanding } from './people/portal';
import { serveResidents } from './residents';
import { eventRules } from './events/rules';
import { peopleRules, roleRules } from './people/rules';
import { placeRules, servePlaces } from './places/rules';
import { postRules } from './posts/rules';
import { residentRules } from './residents/rules';
import { audiences, publicScopes, scopes } from './scopes';
import { seedWorld } from './seed';

/** One of the numbers that are set aside for fiction: nobody answers. */
const emergencyNumber = '0491 570 006';

export const corvanta: ServerFeature = {
  plugin: { name: 'Corvanta', description: 'Residents, events, posts and welfare', model_version: 1, app: 1 },
  tables: cardTables + announcementTables,
  describe,
  scopes,
  publicScopes,
  audiences,
  entities: { ...peopleRules, ...placeRules, ...residentRules, ...eventRules, ...postRules },
  everyEntity: roleRules,
  routes(server) {
    serveLogin(server);
    serveLanding(server);
    serveHousingLink(server);
    servePlaces(server);
    serveCheckInForms(server);
    serveResidents(server);
    serveCommunity(server);
    serveBookings(server);
    serveNotifications(server);
  },
  config: (_c, _server, _side, page) => ({ ...pageSettings(page), emergencyNumber }),
  outboxControls: welfareForm,
  everyMinute: announceScheduled,
  seed(seed) {
    seedWorld(seed);
    countAsAnnounced(seed.server);
  },
};
