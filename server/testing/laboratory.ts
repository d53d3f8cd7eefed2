/*
 * Declares a small set of made-up entities, with the access rules and conditions that go with
 * them, and builds a server on which tests can try these out. The entities are defined once, when
 * the module loads; `laboratory` then passes the feature to `serverForTest` and fills the new
 * server through its seed. The conditions name the north house by the id 1, so they hold only as
 * long as the houses are inserted in that order.
 */
import { models } from '../../src/lib/data';
import {
  date,
  datetime,
  define,
  entity,
  entityOf,
  flag,
  image,
  json,
  many,
  number,
  one,
  secret,
  text,
  type EntityName,
} from '../../src/lib/entity';
import type { ServerFeature } from '../feature';
import { pointsAt } from '../records';
import { sql } from '../sql';
import { serverForTest } from '.';

// A feature that exists only in tests. It stays out of the types, so that no screen can name it.
const name = (entity: string) => `Lab.${entity}` as EntityName;

// Of the words under `access`, `inNorth`, `warden` and `fellowGuest` must match keys in the
// `scopes` of `lab` below.
define('Lab', {
  House: entity({
    display: 'name',
    fields: {
      name: text({ required: true }),
      door_code: secret(),
      logo: image(),
      pictures: many('Core.Image', { attached: true, far: false }),
      links: many(name('Link'), { owned: true }),
      lodgers: many(name('Lodger')),
      partys: many(name('Party')),
    },
    access: { read: ['inNorth'], write: { warden: 'all' } },
  }),
  Link: entity({
    fields: { name: text({ required: true }), url: text({ pattern: 'url' }), house_id: one(name('House')) },
    access: { read: ['inNorth'], write: { warden: 'all' } },
  }),
  Lodger: entity({
    display: 'member_name',
    fields: {
      member_name: text({ computed: true }),
      member_id: one('Core.Member', { owned: true, far: false }),
      password: secret({ transient: true }),
      room: text(),
      mood: text(),
      lease_end: date({ dayFirst: true }),
      house_id: one(name('House')),
      partys: many(name('Party'), { through: name('Ticket') }),
      tickets: many(name('Ticket')),
    },
    access: { read: ['self', 'warden', { fellowGuest: ['member_name'] }], write: { warden: 'all', self: ['mood'] } },
  }),
  Party: entity({
    fields: {
      name: text(),
      start: datetime({ dayFirst: 'alone' }),
      price: number(),
      is_open: flag({ initial: 1 }),
      plan: json(),
      guest_count: number({ computed: true }),
      houses: many(name('House')),
      lodgers: many(name('Lodger'), { through: name('Ticket') }),
    },
    access: { read: ['inNorth'], write: { warden: 'all' } },
  }),
  Ticket: entity({ fields: { party_id: one(name('Party')), lodger_id: one(name('Lodger')) }, access: { read: ['signedIn'] } }),
  Note: entity({ fields: { text: text() } }),
});

export { name as labEntity };
export const Lab: { [model: string]: any } = models('Lab' as 'Core'); // Untyped for the same reason.

export const quiz = { name: 'Quiz', start: '2026-01-01 10:00:00' };
export const link = { name: 'Rules', url: 'https://example.org/rules' };

/**
 * A party has no `house_id`, since it can belong to several houses, so it is found through its
 * relation. Any other entity that uses this needs that column, as Link and Lodger have.
 */
const inNorth = (entity: string) =>
  entity === 'House' ? 'id = 1' : entity === 'Party' ? pointsAt(entityOf(name('Party')), 'houses', [1]) : 'house_id = 1';

const lab: ServerFeature = {
  plugin: { name: 'Lab' },
  scopes: {
    inNorth: (_, { entityName }) => inNorth(entityName),
    warden: ({ email }, { entityName }) => (email.startsWith('warden') ? inNorth(entityName) : undefined),
    // The inner query finds the parties for which this member has a ticket, the outer one
    // everybody with a ticket for them, the member included.
    fellowGuest: ({ member }) => sql`id IN (SELECT lodger_id FROM plugin_lab_tickets WHERE party_id IN (
      SELECT party_id FROM plugin_lab_tickets JOIN plugin_lab_lodgers ON plugin_lab_lodgers.id = lodger_id WHERE member_id = ${member}))`,
  },
  entities: {
    [name('Party')]: { computed: { guest_count: 'SELECT count(*) FROM plugin_lab_tickets WHERE party_id = plugin_lab_partys.id' } },
    [name('Lodger')]: { filters: { last_room: (letter: string) => sql`room >= ${letter}` } },
  },
};

/** Two houses. Anna and Ben live in the north one, which has a warden; Cleo in the south one. The administrator is signed in. */
export function laboratory() {
  // Must be called while a test runs, because the server is closed when that test finishes.
  const site = serverForTest({ features: [lab] });
  const { seed } = site;
  // The first name becomes the address, so renaming the warden would take away the warden's
  // rights.
  const login = (firstname: string, lastname: string) =>
    seed.login({ firstname, lastname, email: `${firstname.toLowerCase()}@example.org` }).member;
  const members = {
    anna: login('Anna', 'Hill'),
    ben: login('Ben', 'de Groot'),
    cleo: login('Cleo', 'Mills'),
    warden: login('Warden', 'West'),
  };
  for (const house of ['North', 'South']) seed.insert(name('House'), { name: house });
  // With the letter B, `last_room` finds Ben's B2 but not A1.
  seed.insert(name('Lodger'), { member_id: members.anna, house_id: 1, room: 'A1', lease_end: '2030-12-31' });
  seed.insert(name('Lodger'), { member_id: members.ben, house_id: 1, room: 'B2', lease_end: '2029-01-31' });
  seed.insert(name('Lodger'), { member_id: members.cleo, house_id: 2 });
  site.as('admin@example.com');
  return Object.assign(site, { members });
}
