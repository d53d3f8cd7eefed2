import type { ServerFeature } from '../feature';
import { events } from './events';
import { countAsAnnounced, notifications } from './notifications';
import { people } from './people';
import { describe } from './person';
import { places } from './places';
import { posts } from './posts';
import { residents } from './residents';
import { audiences, publicScopes, scopes } from './scopes';
import { seedWorld } from './seed';
import { subjects } from './subjects';

/** What all subjects of the product share: who somebody is, what that lets them see, and the seeded firm. */
const firm: ServerFeature = {
  plugin: { name: 'Corvanta', description: 'Residents, events, posts and welfare', model_version: 1, app: 1 },
  subjects,
  describe,
  scopes,
  publicScopes,
  audiences,
  seed(seed) {
    seedWorld(seed);
    countAsAnnounced(seed.server);
  },
};

export const corvanta: readonly ServerFeature[] = [firm, people, places, residents, events, posts, notifications];
