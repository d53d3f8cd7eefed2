/*
 * Starts test servers on definitions and checks what the schema step makes of them: new tables,
 * columns added to an existing database, relations that lists can expand and filter by, and
 * refusals at the start. Entities given to `define` stay known to the tests that run later, so
 * each test takes a feature name of its own.
 */
import { expect, it } from 'vitest';
import { models } from '../../src/lib/data';
import { define, entity, flag, text, type EntityName } from '../../src/lib/entity';
import { serverForTest, testServer } from '../testing';
import { storedEntities } from './fields';

it('an entity that is added has its record, resource and table, and a field that is added keeps the rows', async () => {
  define('Garden', { Bed: entity({ fields: { name: text(), is_watered: flag({ initial: 1 }) } }) });
  const first = serverForTest();
  first.as('admin@example.com');
  const { Bed } = models('Garden' as 'Core') as any; // Made in this test, so the types know nothing of it.
  await new Bed({ name: 'Herbs', is_watered: 0 }).save();
  expect(first.requests.at(-1)!.address).toBe('/feature/garden/gardenbed/api');

  // The database as an older version left it.
  first.server.database.script('ALTER TABLE plugin_garden_beds DROP COLUMN is_watered');
  const { server } = testServer({ database: first.server.database });
  // The row was saved with 0, so the 1 shows that the column was added anew and filled with the
  // field's initial value.
  expect(server.records('Garden.Bed' as EntityName).list()).toMatchObject([{ name: 'Herbs', is_watered: 1 }]);
});

it('every entity answers with its relations expanded and filtered by, whoever asks', async () => {
  const site = serverForTest({ seed: 'world' });
  for (const email of ['admin@example.com', 'resident@example.com', undefined]) {
    site.as(email);
    for (const { urls, relations, prefix, name } of storedEntities()) {
      const expand = relations
        .filter(({ field }) => field.kind === 'one' || field.owned)
        .map(({ expand }) => expand)
        .join('|');
      for (const query of [`expand=${expand}`, relations.map(({ filter }) => `${prefix}_${filter}=1`).join('&')]) {
        const { status } = await site.request('GET', `${urls.front}?page=1&per_page=2&${query}`);
        // A refusal is a fine answer for the resident and for the visitor without an email, but a
        // failing query, such as a 500, is not. The administrator must get 200.
        expect(email?.startsWith('admin') ? [200] : [200, 401, 403], `${name}?${query} for ${email}`).toContain(status);
      }
    }
  }
}, 120_000);

it.each([
  ['Shed', { access: { read: ['gardeners'] } }, {}, 'Shed.Tool asks for the unknown scope "gardeners"'],
  ['Barn', {}, { goesWith: ['cow_id'] }, 'The rules of Barn.Tool say that it goes with "cow_id"'],
])('a scope or a relation that nobody knows stops the start with its name: %s', (feature, more, rules, message) => {
  // Scopes are checked only for features that the server was given, so Shed's bad scope, still
  // defined, does not stop Barn's start first.
  define(feature, { Tool: entity({ fields: { name: text() }, ...more }) });
  expect(() => testServer({ features: [{ plugin: { name: feature }, entities: { [`${feature}.Tool`]: rules } }] })).toThrow(message);
});
