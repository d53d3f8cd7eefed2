/*
 * Checks the search address against a real form in the document, before and after a reset, and the
 * three ways in which an address is taken apart.
 */
import { expect, test } from 'vitest';
import { parseUrl, resetSearchUrl, searchUrl } from './urls';

test('a search takes the filled fields of its form over the parts of the address, and starts at the first page', () => {
  document.body.innerHTML = `
    <form id="Find" action="/people">
      <input id="FindName" name="name" value="Mia & Ava"><input id="FindActive" name="active" type="checkbox" value="1">
      <input id="Other" name="other" value="x">
    </form>`;
  // A function, since the form is read anew at each call.
  const address = () => searchUrl('Find', '/people/name:Noah/sort:name/page:3?old=1');
  // The typed name replaces the one in the address. The unticked box, the field with a foreign id,
  // the page and the old query are gone.
  expect(address()).toBe('/people/?name=Mia%20%26%20Ava&sort=name');
  expect([resetSearchUrl('Find'), address()]).toEqual(['/people', '/people/?sort=name']);
});

test.each([
  ['ssh://git@example.org:team/app.git', { protocol: 'ssh:', username: 'git', host: 'example.org', pathname: 'team/app.git' }],
  ['https://example.org/a', { protocol: 'https:', host: 'example.org', pathname: '/a' }],
  ['/events/4', { pathname: '/events/4', pathnameParts: ['events', '4'] }],
])('the parts of %s', (address, parts) => expect(parseUrl(address)).toMatchObject(parts));
