/*
 * Checks text, lookup and date helpers, mostly through one table of calls, and the building of a
 * tree from flat records.
 */
import { expect, test } from 'vitest';
import type { AnyRecord } from '../../data';
import { Library } from '../../data/testing/library';
import * as encodings from './encodings';
import * as lookup from './lookup';
import { fGetSuffix } from '../../dates';

const helper = { ...encodings, ...lookup, fGetSuffix };

// In the escaping row "<" has code 60 and becomes `&#x3c;`, while "ő" lies above 255 and stays.
test.each<[keyof typeof helper, unknown[], unknown]>([
  ['fGetSuffix', [21], 'st'],
  ['fGetSuffix', [112], 'th'],
  ['hexEscapeString', ['a<b ő'], 'a&#x3c;b&#x20;ő'],
  ['getPropertyByPath', [{ a: null }, 'a.b.c'], undefined],
  ['flattenObject', [{ a: { b: 1, c: null }, d: 2 }], { 'a.b': 1, 'a.c': null, d: 2 }],
])('%s of %j', (name, given, expected) => {
  expect((helper[name] as (...values: unknown[]) => unknown)(...given)).toEqual(expected);
});

test('records whose parent is missing become the last roots', () => {
  const [orphan, child, root] = [
    [1, 9],
    [2, 3],
    [3, 0],
  ].map(([id, author_id]): AnyRecord => new Library.Book({ id, author_id }));
  // Parent 9 is not in the list, so record 1 comes after the true root 3, although it was given
  // first.
  expect(lookup.flatListToHierarchy([orphan!, child!, root!], 'id', 'author_id')).toEqual([root, orphan]);
  expect(root!.get('_childs')).toEqual([child]);
});
