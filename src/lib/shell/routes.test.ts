/*
 * Checks how matchRoute reads a route by its pattern, and that splitAddress and joinAddress undo
 * each other.
 */
import { expect, test } from 'vitest';
import { joinAddress, matchRoute, splitAddress } from './routes';

// An empty object is a match without parts, undefined is no match. "100%" cannot be decoded and
// comes back as it stands; the dot in "a.b" fits only a dot.
test.each([
  ['', '', {}],
  ['', '?page=2', {}],
  ['', 'search', undefined],
  ['edit/:id', 'edit/5/', { id: '5' }],
  ['edit/:id', 'edit/5/more', undefined],
  ['edit/:id(/:tab)', 'edit/a%20b?x=1', { id: 'a b' }],
  ['edit/:id(/:tab)', 'edit/5/guardians', { id: '5', tab: 'guardians' }],
  [':userType/portfolio/:id', 'corporate/portfolio/100%', { userType: 'corporate', id: '100%' }],
  ['*rest', 'about/team', { rest: 'about/team' }],
  ['a.b', 'axb', undefined],
])('the pattern "%s" reads "%s"', (pattern, route, parts) => {
  expect(matchRoute(pattern, route)).toEqual(parts);
});

test.each(['tile', 'tile/edit/5', 'tile?next=a/b', 'tile/list?page=2'])('"%s" is taken apart and put together again', address => {
  const { slug, route } = splitAddress(address);
  expect([slug, joinAddress(slug, route)]).toEqual(['tile', address]);
});
