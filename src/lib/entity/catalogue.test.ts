/*
 * Exercises the registry of entities that the fixture import fills as it loads, so that import has
 * to stay. The tests share this registry: the faulty Loan defined in the third one would make a
 * later `checkDefinitions` here throw too.
 */
import { expect, it } from 'vitest';
import '../data/testing/library';
import { checkDefinitions, define, entity, entityOf, farSideOf, filterEntityOf, one } from '.';

it('a search form has the display field and every relation, under the names that the server knows', () => {
  // Order counts here: text fields precede relations.
  expect(Object.keys(filterEntityOf(entityOf('Library.Author')).fields)).toEqual(['LibraryAuthor_name', 'LibraryAuthor_title_id']);
});

it('finds the other side of a relation', () => {
  // Without a counterpart the answer is undefined; several free candidates would throw.
  expect([farSideOf(entityOf('Library.Author'), 'books')?.key, farSideOf(entityOf('Library.Book'), 'shelfs')]).toEqual([
    'author_id',
    undefined,
  ]);
});

it('a relation to an unknown entity is found at the start, with the name that was probably meant', () => {
  // @ts-expect-error The compiler finds it first.
  define('Library', { Loan: entity({ fields: { author_id: one('Library.Autor') } }) });
  expect(checkDefinitions).toThrow('Library.Loan.author_id leads to the unknown entity "Library.Autor". Did you mean "Library.Author"?');
});

it('a name that is given twice is refused, and the first definition stays', () => {
  expect(() => define('Library', { Author: entity({ fields: {} }) })).toThrow('Library.Author is defined twice');
  // A replacement would have left no fields.
  expect(entityOf('Library.Author').fields).toHaveProperty('name');
});
