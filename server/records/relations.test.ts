/*
 * Checks what deleting and relinking records does to the references between them, on one seeded
 * server that all tests share. The first two tests take their cases from every relation that is
 * kept as a column, and run each case in `outcomeOf`, which rolls it back so that the next one
 * finds the seed unchanged. The last two work through single examples and leave their changes in
 * the database.
 */
import { beforeAll, expect, it } from 'vitest';
import { entityOf, isRequired, mirrorOf } from '../../src/lib/entity';
import { testServer, type TestServer } from '../testing';
import { isColumn, storedEntities } from './fields';
import { insertRow, storedRow } from './stored';

let server: TestServer['server'];
beforeAll(() => {
  ({ server } = testServer({ seed: 'world' }));
});

/** Every relation to one record, with somebody who has such a one. */
const references = () =>
  storedEntities().flatMap(owner =>
    owner.relations
      .filter(({ field }) => isColumn(field))
      .map(relation => {
        // `> 0` passes over NULL and 0. Where nobody holds such a reference, `id` and `held` stay
        // undefined and the tests skip the relation.
        const row = server.database.get(`SELECT id, "${relation.key}" AS held FROM ${owner.table} WHERE "${relation.key}" > 0`);
        return { owner, relation, ...relation, id: row?.id, held: row?.held, name: `${owner.name}.${relation.key}` };
      }),
  );

/** What the work answers, or the message with which it is refused. All of it is taken back. */
function outcomeOf(work: () => unknown) {
  let outcome: unknown;
  const undo = new Error('done');
  try {
    server.database.transaction(() => {
      outcome = work();
      // Only a throw rolls the transaction back, so success throws too. The catch tells this very
      // object from a real refusal.
      throw undo;
    });
  } catch (problem) {
    return problem === undo ? outcome : (problem as Error).message;
  }
}

it('no deletion empties a reference that its record needs', () => {
  const needed = references().filter(({ field }) => isRequired(field, {}));
  // Asks all needed relations, not just the one at hand, since a deletion can spread to further
  // tables.
  const empty = () =>
    needed.filter(({ owner, key }) => server.database.get(`SELECT 1 FROM ${owner.table} WHERE "${key}" IS NULL`)).map(({ name }) => name);
  for (const { field, held, name } of needed.filter(one => one.held)) {
    const outcome = outcomeOf(() => (server.records(field.to).remove([held]), empty()));
    // Text means the deletion was refused, a list names the references it left empty.
    if (typeof outcome === 'string') expect(outcome, name).toContain('cannot be deleted');
    else expect(outcome, name).toEqual([]);
  }
});

it('nobody loses the partner of a one-to-one to another record', () => {
  for (const { owner, relation, key, field, id, held, name } of references()) {
    const far = mirrorOf(relation);
    if (!far || !held) continue;
    const outcome = outcomeOf(() => {
      // The rival copies the holder but starts without the partner, so that `store` has to claim
      // it.
      const rival = insertRow(server.database, owner, { ...storedRow(server.database, owner, id), id: undefined, [key]: null });
      server.records(owner.name).store({ [key]: held }, rival);
      return [storedRow(server.database, owner, id)![key], storedRow(server.database, entityOf(field.to), held)![far]];
    });
    // If record 5 holds 9 and a rival asks for 9 as well, a shared relation ends as [9, 5]: both
    // hold it, and 9 still names 5.
    expect(outcome, name).toEqual(field.shared ? [held, id] : expect.stringContaining('already'));
  }
});

it('a new part takes the place of the one before, also when it names its owner', () => {
  const patterns = server.records('Core.RecurringPattern');
  const { id, event_id, recurring_type } = patterns.list()[0]!;
  const event = server
    .records('Core.Event')
    .save({ recurring_pattern_id: 0, _recurring_pattern_id: { recurring_type, event_id } }, event_id);
  // Exactly one pattern is left for the event, the one sent along under reference 0.
  expect(patterns.list({ event_id }).map(pattern => pattern.id)).toEqual([event.recurring_pattern_id]);
  expect(patterns.first({ id })).toBeUndefined();
});

it('pages may share a content area, which goes on naming one of them', () => {
  const [pages, areas] = [server.records('Core.Page'), server.records('Core.ContentArea')];
  const { content_area_id: area } = pages.save({ name: 'Prices', slug: 'prices' });
  const { id } = pages.save({ name: 'Rent', slug: 'rent', content_area_id: area });
  expect(() => areas.remove([area])).toThrow('Prices cannot be deleted while pages use it, such as Prices.');
  // Deletes the page that the area names. The area stays, as the other page still owns it, and
  // names that one from then on.
  pages.remove([areas.get(area).page_id]);
  expect([areas.get(area).page_id, pages.get(id).content_area_id]).toEqual([id, area]);
});
