/*
 * Builds the firm by handing one `World` to each seeder in turn. The order counts: `houses` starts
 * empty and `corporateManager` at 0, and the events need both, so places, staff and residents go
 * first.
 */
import { entityOf } from '../../../src/lib/entity';
import type { Seed } from '../../seed/seed';
import { Chance } from './chance';
import { seedEvents } from './events';
import { inAddress } from './names';
import { seedPages } from './pages';
import { seedPlaces } from './places';
import { seedPosts } from './posts';
import { seedResidents } from './residents';
import { seedStaff } from './staff';
import type { World } from './world';

// The logos and the signs on posts are made of Tabler's icons (MIT).
const drawings = import.meta.glob<string>('./pictures/*.svg', { query: '?raw', import: 'default', eager: true });

/** The firm Pelbrook: always the same people and places, with dates counted from today. */
export function seedWorld(seed: Seed) {
  const world: World = { seed, chance: new Chance(2027), picture: pictures(seed), person: people(seed), houses: [], corporateManager: 0 };
  seedPlaces(world);
  seedStaff(world);
  seedResidents(world);
  seedEvents(world);
  seedPosts(world);
  seedPages(seed);
}

function pictures(seed: Seed): World['picture'] {
  const made = new Map<string, number>();
  return name => {
    // Each drawing is stored on first use, and later calls return the same id.
    if (!made.has(name)) made.set(name, seed.image(`${name}.svg`, drawings[`./pictures/${name}.svg`]!));
    return made.get(name)!;
  };
}

function people(seed: Seed): World['person'] {
  const groups = seed.database.column(`SELECT id FROM ${entityOf('Core.Group').table} WHERE "default" = 1`);
  const namesakes = new Map<string, number>();
  return (values, account) => {
    const name = inAddress(`${values.firstname} ${values.lastname}`, '.');
    // The second Mei Chen becomes mei.chen2. An email among the values replaces the generated one,
    // but the name is counted all the same.
    const count = (namesakes.get(name) ?? 0) + 1;
    namesakes.set(name, count);
    return seed.login({ email: `${name}${count > 1 ? count : ''}@example.org`, ...values }, { groups, ...account }).member;
  };
}
